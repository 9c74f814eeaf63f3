/*
 * Turns the fixed tables of categories and formats into COM objects for callers, and a caller's
 * object back into its table entry. Categories and formats are looked up by their GUIDs, and each
 * request creates new objects, so a caller that changes one doesn't change the tables. The
 * instance has no data of its own: the default format is read with ChosenFormat and written with
 * ChooseFormat.
 */
#include "survey_editor/formats/format_environment.h"

#include "com/enumeration.h"
#include "common/identifiers.h"
#include "survey_editor/formats/predefined_formats.h"

namespace survey_editor {
namespace {

// Null when the format isn't one of ours.
const PredefinedFormat* FindPredefined(IUOMFormat* format, const FormatCategory** category) {
  com::Ref<IUOMFormatCategory> parent;
  com::Ref<IHostIdentifier> parentId, id;
  // The category is needed as well, because the ID of a format is unique only within it:
  // sexagesimal has the same ID for angles, directions and geographic coordinates.
  if (FAILED(format->get_FormatCategory(parent.Out())) || !parent) return nullptr;
  if (FAILED(parent->get_ID(parentId.Out())) || FAILED(format->get_FormatID(id.Out()))) return nullptr;
  *category = FindFormatCategory(common::GuidFromUID(parentId));
  // *category may be set although the result is null, so callers have to test the result.
  return *category ? FindFormat(**category, common::GuidFromUID(id)) : nullptr;
}

}  // namespace

HRESULT FormatEnvironment::get_FormatCategories(IEnumUOMFormatCategory** Categories) {
  if (!Categories) return E_POINTER;
  *Categories = nullptr;
  return com::Guard([&]() -> HRESULT {
    std::vector<com::Ref<IUOMFormatCategory>> categories;
    for (const FormatCategory& category : FormatCategories()) {
      // If one can't be created, the caller gets the error and no enumeration, not a shorter one.
      RETURN_IF_FAILED(CreateCategory(category, &categories.emplace_back()));
    }
    com::Ref<com::EnumerationOf<IEnumUOMFormatCategory, IUOMFormatCategory>> result;
    RETURN_IF_FAILED(com::Create(&result, std::move(categories)));
    return result.CopyTo(Categories);
  });
}

HRESULT FormatEnvironment::get_Formats(IHostIdentifier* CatID, VARIANT_BOOL ExcludeDefaultFormat,
                                       IEnumUOMFormat** UOMFormats) {
  if (!UOMFormats) return E_POINTER;
  *UOMFormats = nullptr;
  return com::Guard([&]() -> HRESULT {
    const FormatCategory* category = FindFormatCategory(common::GuidFromUID(CatID));
    if (!category) return E_INVALIDARG;
    // Comparing addresses below is enough, since ChosenFormat returns a reference into this same
    // category's vector.
    const PredefinedFormat* chosen = &ChosenFormat(*category);
    std::vector<com::Ref<IUOMFormat>> formats;
    for (const PredefinedFormat& format : category->formats) {
      // With feet chosen for lengths, for instance, metres and US survey feet remain, in the order
      // of the table.
      if (ExcludeDefaultFormat && &format == chosen) continue;
      RETURN_IF_FAILED(CreateFormat(*category, format, &formats.emplace_back()));
    }
    com::Ref<com::EnumerationOf<IEnumUOMFormat, IUOMFormat>> result;
    RETURN_IF_FAILED(com::Create(&result, std::move(formats)));
    return result.CopyTo(UOMFormats);
  });
}

HRESULT FormatEnvironment::get_Format(IHostIdentifier* CatID, IHostIdentifier* FmtID,
                                      IUOMFormat** UOMFormat) {
  if (!UOMFormat) return E_POINTER;
  *UOMFormat = nullptr;
  return com::Guard([&]() -> HRESULT {
    const FormatCategory* category = FindFormatCategory(common::GuidFromUID(CatID));
    const PredefinedFormat* format = category ? FindFormat(*category, common::GuidFromUID(FmtID)) : nullptr;
    com::Ref<IUOMFormat> result;
    // Covers an unknown category as well as a format that belongs to another one, such as gon
    // asked for under lengths.
    if (!format) return E_INVALIDARG;
    RETURN_IF_FAILED(CreateFormat(*category, *format, &result));
    return result.CopyTo(UOMFormat);
  });
}

HRESULT FormatEnvironment::GetDefaultFormat(IHostIdentifier* CatID, IUOMFormat** UOMFormat) {
  if (!UOMFormat) return E_POINTER;
  *UOMFormat = nullptr;
  return com::Guard([&]() -> HRESULT {
    const FormatCategory* category = FindFormatCategory(common::GuidFromUID(CatID));
    com::Ref<IUOMFormat> result;
    // The category is all that can be wrong here: ChosenFormat falls back to some format in any
    // case.
    if (!category) return E_INVALIDARG;
    RETURN_IF_FAILED(CreateFormat(*category, ChosenFormat(*category), &result));
    return result.CopyTo(UOMFormat);
  });
}

HRESULT FormatEnvironment::SetDefaultFormat(IUOMFormat* UOMFormat) {
  if (!UOMFormat) return E_INVALIDARG;
  return com::Guard([&]() -> HRESULT {
    const FormatCategory* category = nullptr;
    // Only the two IDs count. A clone with other decimals is still taken for the predefined
    // format, and what is stored is its ID, not its decimals.
    const PredefinedFormat* format = FindPredefined(UOMFormat, &category);
    return format ? ChooseFormat(*category, *format) : E_INVALIDARG;
  });
}

HRESULT FormatEnvironment::IsPredefinedFormat(IUOMFormat* UOMFormat, VARIANT_BOOL* IsPredefined) {
  if (!IsPredefined) return E_POINTER;
  *IsPredefined = VARIANT_FALSE;
  if (!UOMFormat) return E_INVALIDARG;
  return com::Guard([&] {
    const FormatCategory* category = nullptr;
    // Also by ID alone, so a format whose name or signs were changed still counts as predefined.
    if (FindPredefined(UOMFormat, &category)) *IsPredefined = VARIANT_TRUE;
  });
}

}  // namespace survey_editor
