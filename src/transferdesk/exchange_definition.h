/*
 * Carries the choices of one transfer as plain properties. The command sets the type, surveys and
 * coordinate system, and the dialog hands the same object to its pages. The properties share a few
 * private helpers, Read and Write for values and texts, HandOut and Take for objects, which settle
 * what happens on null. After the dialog ForgetSurveys lets go of the surveys, and the other
 * values stay for as long as the command keeps the definition.
 */
#pragma once

#include <map>
#include <string>

#include "com/errors.h"
#include "com/object.h"
#include "com/text.h"
#include "idl/fieldstore.h"
#include "idl/host_geometry.h"
#include "idl/survey_engine.h"
#include "idl/transfercore.h"
#include "idl/transferdesk.h"
#include "idl/unitbase.h"

namespace transferdesk {

// What this library's own parts know of a definition beyond what everybody sees.
struct IChosenFormat : IUnknown {
  using Base = IUnknown;
  // ShowWizard asks the first object for this interface, and an object that doesn't have it is
  // just left alone.
  static constexpr GUID iid = "{7B1F44D2-0C6E-4E39-A7D5-52E1C30B9F86}"_guid;
  // A reference to the member itself, so callers read and change it in place; it is good only as
  // long as the definition lives.
  virtual std::u16string& formatName() = 0;  // as the list of converters shows it
  // Commands keep the definition, and with a survey the whole dataset would stay open.
  virtual void ForgetSurveys() = 0;
};

// What one import or export needs, from the command through the pages into the run. It only keeps values.
class ExchangeDefinition final : public com::Object<ExchangeDefinition, IDataExchangeDef2, IChosenFormat,
                                                    com::ReportsErrors<IDataExchangeDef>> {
 public:
  HRESULT get_DataExchangeType(voskTransfercoreType* DataExchangeType) override {
    return Read(type_, DataExchangeType);
  }
  HRESULT put_DataExchangeType(voskTransfercoreType DataExchangeType) override;
  HRESULT get_Application(IUnknown** Application) override { return HandOut(application_, Application); }
  // Held until another application is set or the definition goes; ForgetSurveys doesn't release
  // it.
  HRESULT putref_Application(IUnknown* Application) override { return Take(Application, &application_); }
  HRESULT get_Survey(ISurvey** Survey) override { return HandOut(survey_, Survey); }
  // Can replace the survey but not clear it, since Take refuses null. Only ForgetSurveys clears
  // it.
  HRESULT putref_Survey(ISurvey* Survey) override { return Take(Survey, &survey_); }
  HRESULT get_SurveyCollection(IEnumSurvey** SurveyCollection) override {
    return HandOut(surveys_, SurveyCollection);
  }
  // The enumerator itself is kept, not a copy of its surveys, so whoever gets it shares its
  // position with the others.
  HRESULT putref_SurveyCollection(IEnumSurvey* SurveyCollection) override {
    return Take(SurveyCollection, &surveys_);
  }
  HRESULT get_SpatialReference(IHostSpatialReference** SpatialReference) override {
    return HandOut(reference_, SpatialReference);
  }
  HRESULT putref_SpatialReference(IHostSpatialReference* SpatialReference) override {
    return Take(SpatialReference, &reference_);
  }
  HRESULT get_Filename(BSTR* Filename) override { return Read(file_, Filename); }
  HRESULT put_Filename(BSTR Filename) override { return Write(Filename, &file_); }
  HRESULT get_SurveyConverter(ISurveyConverter** SurveyConverter) override {
    return HandOut(converter_, SurveyConverter);
  }
  HRESULT putref_SurveyConverter(ISurveyConverter* SurveyConverter) override {
    // Null is allowed here and clears the converter, after which the getter answers E_FAIL.
    converter_ = com::Ref(SurveyConverter);
    return S_OK;
  }
  HRESULT get_PrefixSeparator(BSTR* PrefixSeparator) override { return Read(separator_, PrefixSeparator); }
  HRESULT put_PrefixSeparator(BSTR PrefixSeparator) override { return Write(PrefixSeparator, &separator_); }
  HRESULT get_PointQuality(IStdDevSurveyCoordinate** PointQuality) override {
    return HandOut(quality_, PointQuality);
  }
  HRESULT putref_PointQuality(IStdDevSurveyCoordinate* PointQuality) override {
    return Take(PointQuality, &quality_);
  }
  HRESULT GetLogFile(BSTR* LogFile, VARIANT_BOOL* CreateLogFile) override;
  HRESULT SetLogFile(BSTR LogFile, VARIANT_BOOL CreateLogFile) override;
  HRESULT get_ExportedCoordType(voskSurveyExportedCoordType* ExportedCoordType) override {
    return Read(coordinates_, ExportedCoordType);
  }
  HRESULT put_ExportedCoordType(voskSurveyExportedCoordType ExportedCoordType) override;
  HRESULT SetUnit(voskSurveyUOMType Type, IUnitbase* Unitbase, int32_t Precision) override;
  HRESULT GetUnit(voskSurveyUOMType Type, IUnitbase** Unitbase, int32_t* Precision) override;
  HRESULT get_GeoTransformation(IHostGeoTransformation** GeoTransformation) override {
    return HandOut(transformation_, GeoTransformation);
  }
  HRESULT putref_GeoTransformation(IHostGeoTransformation* GeoTransformation) override {
    // Null is allowed here too: it takes back an earlier choice, as two systems on the same datum
    // need no transformation.
    transformation_ = com::Ref(GeoTransformation);
    return S_OK;
  }
  HRESULT get_ExportDataType(voskSurveyExportDataType* ExportDataType) override {
    return Read(data_, ExportDataType);
  }
  HRESULT put_ExportDataType(voskSurveyExportDataType ExportDataType) override;

  std::u16string& formatName() override { return formatName_; }
  void ForgetSurveys() override {
    // Both go, since either would hold on to the dataset. File, format, units and log settings
    // stay for the next showing.
    survey_.Reset();
    surveys_.Reset();
  }

 private:
  // For enumerations, which are copied out as they are. Texts go to the overload below, because a
  // BSTR has to be allocated for the caller.
  template <class T>
  static HRESULT Read(T value, T* out) {
    if (!out) return E_INVALIDARG;
    *out = value;
    return S_OK;
  }
  static HRESULT Read(const com::String& text, BSTR* out);  // an empty one is no null
  static HRESULT Write(BSTR text, com::String* place);
  // A null `out` is E_INVALIDARG, an object that was never set E_FAIL with null in `out`. Callers
  // can so tell a missing choice from a wrong call.
  template <class I>
  static HRESULT HandOut(const com::Ref<I>& object, I** out) {
    if (!out) return E_INVALIDARG;
    *out = nullptr;
    return object ? object.CopyTo(out) : E_FAIL;
  }
  // Null is refused, and the object set earlier stays. Setters that must be able to clear their
  // member don't use this.
  template <class I>
  static HRESULT Take(I* object, com::Ref<I>* place) {
    if (!object) return E_INVALIDARG;
    *place = com::Ref(object);
    return S_OK;
  }

  // SetUnit refuses a null unit, so each entry in units_ has one.
  struct Unit {
    com::Ref<IUnitbase> unit;
    int32_t precision = 0;
  };
  // NewDefinition sets it right after creation; until then a definition counts as an import.
  voskTransfercoreType type_ = voskSurveyDataImport;
  com::Ref<IUnknown> application_;
  com::Ref<ISurvey> survey_;
  com::Ref<IEnumSurvey> surveys_;
  com::Ref<IHostSpatialReference> reference_;
  com::Ref<IHostGeoTransformation> transformation_;
  com::Ref<ISurveyConverter> converter_;
  com::Ref<IStdDevSurveyCoordinate> quality_;
  com::String file_, separator_, log_;
  // True from the start, while log_ is empty until SetLogFile brings a name.
  VARIANT_BOOL createLog_ = VARIANT_TRUE;
  voskSurveyExportedCoordType coordinates_ = voskSurveyExportedCoordCurrent;
  // Has a known bit at any time: the default is one, and put_ExportDataType refuses values
  // without.
  voskSurveyExportDataType data_ = voskSurveyExportPointData;
  // Holds only the kinds that were set; GetUnit fails for the others.
  std::map<voskSurveyUOMType, Unit> units_;
  std::u16string formatName_;
};

}  // namespace transferdesk
