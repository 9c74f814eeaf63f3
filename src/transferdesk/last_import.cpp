/*
 * Keeps the settings of an import in one registry value and builds a new definition from them
 * later. RememberImport has Write put the fields into a memory stream; LastImport has Read fill a
 * fresh definition from it, or gives null. Write and Read must go through the same fields in the
 * same order, since each read takes up where the one before it stopped. The survey and the
 * converter are stored by name and looked up again, so a stored import counts only while both can
 * be found. TakeImport hands the result over to the wizard's definition and makes its format
 * current.
 */
#include "transferdesk/last_import.h"

#include "com/module.h"
#include "com/persist.h"
#include "common/categories.h"
#include "common/registry_values.h"
#include "idl/fieldstore.h"
#include "idl/host_geometry.h"
#include "idl/survey_engine.h"
#include "idl/transfercore.h"
#include "os/files.h"
#include "transferdesk/coordinate_systems.h"
#include "transferdesk/exchange_definition.h"
#include "transferdesk/last_format.h"

namespace transferdesk {
namespace {

// Read refuses a value with another number. Raise it whenever a field is added, dropped or moved,
// or old bytes would be taken for the wrong fields.
constexpr int32_t kVersion = 2;
constexpr char16_t kValue[] = u"Last Import";
constexpr auto kLastForm = com::TextForm::kCharacters;

os::RegistryKey Settings() {
  return os::RegistryKey(HKEY_CURRENT_USER, u"Software\\Vosk\\Kelvar\\DataExchange\\Importer");
}

struct QualityTerm {
  HRESULT (IStdDevSurveyCoordinate::*get)(VARIANT*);
  HRESULT (IStdDevSurveyCoordinate::*put)(VARIANT);
};
// The order here is the order in the stream, for Write as well as Read; moving a row changes the
// layout and so needs a new kVersion.
constexpr QualityTerm kQuality[] = {
    {&IStdDevSurveyCoordinate::get_M0, &IStdDevSurveyCoordinate::put_M0},
    {&IStdDevSurveyCoordinate::get_Qxx, &IStdDevSurveyCoordinate::put_Qxx},
    {&IStdDevSurveyCoordinate::get_Qxy, &IStdDevSurveyCoordinate::put_Qxy},
    {&IStdDevSurveyCoordinate::get_Qxz, &IStdDevSurveyCoordinate::put_Qxz},
    {&IStdDevSurveyCoordinate::get_Qyy, &IStdDevSurveyCoordinate::put_Qyy},
    {&IStdDevSurveyCoordinate::get_Qyz, &IStdDevSurveyCoordinate::put_Qyz},
    {&IStdDevSurveyCoordinate::get_Qzz, &IStdDevSurveyCoordinate::put_Qzz},
};

// The same for whoever opens the survey, whenever.
std::u16string AddressOf(ISurvey* survey) {
  // The results aren't checked: a part that can't be got stays empty but keeps its line. A survey
  // "Traverse" without a dataset gives the path, an empty line and "Traverse", which differs from
  // one of that name inside a dataset.
  com::Ref<IHostWorkspace> workspace;
  com::Ref<ISurveyDataset> dataset;
  com::String path, owner, name;
  survey->GetWorkspace(workspace.Out());
  survey->get_SurveyDataset(dataset.Out());
  survey->GetName(name.Out());
  if (workspace) workspace->get_PathName(path.Out());
  if (dataset) dataset->GetName(owner.Out());
  return path.str() + u'\n' + owner.str() + u'\n' + name.str();
}

// Where the wizard has a collection of surveys, that alone decides, and no match means null. Its
// single survey is asked only when get_SurveyCollection fails.
com::Ref<ISurvey> FindSurvey(IDataExchangeDef* wizard, const std::u16string& place) {
  com::Ref<IEnumSurvey> offered;
  com::Ref<ISurvey> survey;
  if (SUCCEEDED(wizard->get_SurveyCollection(offered.Out()))) {
    offered->Reset();
    while (offered->Next(survey.Out()) == S_OK && survey) {
      if (AddressOf(survey) == place) return survey;
    }
    return nullptr;
  }
  return SUCCEEDED(wizard->get_Survey(survey.Out())) && AddressOf(survey) == place ? survey : nullptr;
}

// The first class with exactly this name wins. Null when there is none, or when its converter
// can't be had.
com::Ref<ISurveyConverter> FindConverter(std::u16string_view name) {
  common::CategoryEnumerator classes(CATID_SurveyImportConverters);
  com::Ref<ISurveyConverter> converter;
  for (com::Ref<ISurveyConverterName> one; classes.Next(&one);) {
    com::String text;
    if (SUCCEEDED(one->get_Name(text.Out())) && text == name) {
      one->get_SurveyConverter(converter.Out());
      break;
    }
  }
  return converter;
}

// Survey, file, spatial reference and converter are required, and failing to get one ends the
// writing. Transformation, separator and quality may be missing; they are then written as a false
// flag or an empty text.
HRESULT Write(IDataExchangeDef* done, IStream* stream) {
  com::Ref<ISurveyConverter> converter;
  com::Ref<ISurvey> survey;
  com::Ref<IHostSpatialReference> reference;
  com::Ref<IHostGeoTransformation> transformation;
  com::Ref<IStdDevSurveyCoordinate> quality;
  com::String file, separator;
  const auto format = com::Query<IChosenFormat>(done);
  if (!format) return E_FAIL;
  RETURN_IF_FAILED(done->get_Survey(survey.Out()));
  RETURN_IF_FAILED(done->get_Filename(file.Out()));
  RETURN_IF_FAILED(done->get_SpatialReference(reference.Out()));
  done->get_GeoTransformation(transformation.Out());
  done->get_PrefixSeparator(separator.Out());
  done->get_PointQuality(quality.Out());
  // A reference equal to that of the survey isn't stored. Read then takes the one the survey has
  // at that time. A transformation is stored only along with a reference of its own.
  const bool own = !SameReference(reference, ReferenceOf(survey));
  const bool shifted = static_cast<bool>(transformation), rated = static_cast<bool>(quality);
  RETURN_IF_FAILED(com::WriteValue(stream, kVersion));
  RETURN_IF_FAILED(com::WriteText(stream, file, kLastForm));
  RETURN_IF_FAILED(com::WriteText(stream, format->format().name, kLastForm));
  RETURN_IF_FAILED(com::WriteText(stream, AddressOf(survey), kLastForm));
  RETURN_IF_FAILED(done->get_SurveyConverter(converter.Out()));
  RETURN_IF_FAILED(WriteFormat(converter, stream));
  RETURN_IF_FAILED(com::WriteValue(stream, own));
  if (own) {
    RETURN_IF_FAILED(com::WriteObject(stream, reference));
    RETURN_IF_FAILED(com::WriteValue(stream, shifted));
    if (shifted) RETURN_IF_FAILED(com::WriteObject(stream, transformation));
  }
  RETURN_IF_FAILED(com::WriteText(stream, separator, kLastForm));
  RETURN_IF_FAILED(com::WriteValue(stream, rated));
  for (const QualityTerm& term : kQuality) {
    // A term that can't be got is written all the same, so that with quality there are always
    // seven values and the later ones keep their places.
    com::Variant value;
    if (!rated) break;
    (quality.get()->*term.get)(value.Out());
    RETURN_IF_FAILED(com::WriteVariant(stream, value, kLastForm));
  }
  return S_OK;
}

// Can fail with `last` partly filled, so the caller has to drop it then, as LastImport does.
HRESULT Read(IStream* stream, IDataExchangeDef* wizard, IDataExchangeDef* last) {
  int32_t version = 0;
  com::String file, converter, place, separator;
  bool own = false, shifted = false, rated = false;
  com::Ref<IHostGeoTransformation> transformation;
  RETURN_IF_FAILED(com::ReadValue(stream, &version));
  if (version != kVersion) return E_FAIL;
  RETURN_IF_FAILED(com::ReadText(stream, &file, kLastForm));
  RETURN_IF_FAILED(com::ReadText(stream, &converter, kLastForm));
  RETURN_IF_FAILED(com::ReadText(stream, &place, kLastForm));
  const auto survey = FindSurvey(wizard, place.str());
  if (!survey || !os::FileExists(os::Path(file.view()))) return E_FAIL;
  const auto found = FindConverter(converter);
  const auto format = com::Query<IChosenFormat>(last);
  if (!found || !format) return E_FAIL;
  // Write takes the converter's name from here, so an import that is repeated can be remembered
  // again.
  format->format().name = converter.str();
  RETURN_IF_FAILED(ReadFormat(stream, found, &format->format()));
  com::Ref<IHostSpatialReference> reference = ReferenceOf(survey);
  RETURN_IF_FAILED(com::ReadValue(stream, &own));
  if (own) {
    RETURN_IF_FAILED(com::ReadObject(stream, &reference));
    RETURN_IF_FAILED(com::ReadValue(stream, &shifted));
    if (shifted) RETURN_IF_FAILED(com::ReadObject(stream, &transformation));
  }
  RETURN_IF_FAILED(com::ReadText(stream, &separator, kLastForm));
  RETURN_IF_FAILED(com::ReadValue(stream, &rated));
  if (rated) {
    com::Ref<IStdDevSurveyCoordinate> quality;
    RETURN_IF_FAILED(com::CreateObject(CLSID_SurveyCoordinate, &quality));
    for (const QualityTerm& term : kQuality) {
      com::Variant value;
      RETURN_IF_FAILED(com::ReadVariant(stream, value.Out(), kLastForm));
      // Only a double is set. A term stored as anything else has been read from the stream but
      // stays as the new object has it.
      if (value.vt == VT_R8) (quality.get()->*term.put)(value);
    }
    RETURN_IF_FAILED(last->putref_PointQuality(quality));
  }
  RETURN_IF_FAILED(last->putref_SurveyConverter(found));
  RETURN_IF_FAILED(last->putref_Survey(survey));
  RETURN_IF_FAILED(last->put_Filename(file.get()));
  RETURN_IF_FAILED(last->put_PrefixSeparator(separator.get()));
  RETURN_IF_FAILED(last->putref_SpatialReference(reference));
  return last->putref_GeoTransformation(transformation);
}

}  // namespace

void RememberImport(IDataExchangeDef* done) {
  // The registry is touched only after all of Write has succeeded; a failure halfway leaves the
  // import remembered before. The caller isn't told.
  const com::Ref<IStream> stream = com::NewMemoryStream();
  if (SUCCEEDED(com::Guard([&] { return Write(done, stream); })))
    common::RegWriteStream(Settings(), kValue, stream);
}

com::Ref<IDataExchangeDef> LastImport(IDataExchangeDef* wizard) {
  com::Ref<IStream> stream;
  com::Ref<IDataExchangeDef> last;
  if (!common::RegReadStream(Settings(), kValue, &stream) ||
      FAILED(com::CreateObject(CLSID_DataExchangeDef, &last)) ||
      FAILED(com::Guard([&] { return Read(stream, wizard, last); }))) {
    return nullptr;
  }
  return last;
}

void TakeImport(IDataExchangeDef* from, IDataExchangeDef* to) {
  com::Ref<ISurvey> survey;
  com::Ref<ISurveyConverter> converter;
  com::Ref<IHostSpatialReference> reference;
  com::Ref<IHostGeoTransformation> transformation;
  com::Ref<IStdDevSurveyCoordinate> quality;
  com::String file, separator;
  // What `from` lacks arrives as null or empty and replaces what `to` had, so nothing of an
  // earlier choice is left over.
  from->get_Survey(survey.Out());
  from->get_SurveyConverter(converter.Out());
  from->get_SpatialReference(reference.Out());
  from->get_GeoTransformation(transformation.Out());
  from->get_PointQuality(quality.Out());
  from->get_Filename(file.Out());
  from->get_PrefixSeparator(separator.Out());
  to->putref_Survey(survey);
  to->putref_SurveyConverter(converter);
  to->putref_SpatialReference(reference);
  to->putref_GeoTransformation(transformation);
  to->putref_PointQuality(quality);
  to->put_Filename(file.get());
  to->put_PrefixSeparator(separator.get());
  const auto format = com::Query<IChosenFormat>(from), target = com::Query<IChosenFormat>(to);
  if (!format || !target) return;
  target->format() = format->format();
  // Comes last and only here, because it changes the current template and handler for all
  // converters. LastImport just notes them in the definition, so showing the offer changes
  // nothing.
  UseFormat(format->format(), converter);
}

}  // namespace transferdesk
