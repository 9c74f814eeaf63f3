// What every converter keeps from one run to the next: the log, and what the wizard says about the file.
//
//   class AsciiConverter final
//       : public common::FieldFileConverter<AsciiConverter, IAsciiConverter, ISurveyImport, ISurveyExport> {
//       ... };
//
// Import and export share the spatial reference and the transformation.
#pragma once

#include <map>
#include <string>

#include "com/errors.h"
#include "idl/host_geometry.h"
#include "idl/survey_editor.h"
#include "idl/survey_engine.h"
#include "idl/transfercore.h"
#include "idl/unitbase.h"

namespace common {

// "No SurveyFormat found. Error: 0x80004005"
std::u16string WithResult(std::u16string_view message, HRESULT result);

class FieldFileLog {
 public:
  void Set(ILogFile* log) { log_ = com::Ref(log); }
  ILogFile* get() const { return log_; }
  // Without a log, or with a closed one, messages are lost.
  void Write(std::u16string_view message, voskSurveyLogFileMessageType type) const {
    if (log_) log_->WriteMessage(com::String(message).get(), type);
  }
  void Information(std::u16string_view message) const { Write(message, voskSurveyLFMInformation); }
  void Warning(std::u16string_view message) const { Write(message, voskSurveyLFMWarning); }
  void Error(std::u16string_view message) const { Write(message, voskSurveyLFMError); }
  // Failures that only the programmers can help with. Returns `result`.
  HRESULT Internal(std::u16string_view message, HRESULT result) const {
    Write(WithResult(message, result), voskSurveyLFMInternalError);
    return result;
  }

 private:
  com::Ref<ILogFile> log_;
};

// One set of members serves both settings interfaces, so what is put through one is read through
// the other. Null is refused for the spatial reference, the point quality and units, but accepted
// for the log and the transformation, where it clears the value. Getters of objects that were not
// set return E_FAIL.
template <class Self, class Marker, class... More>
class FieldFileConverter : public com::Object<Self, Marker, ISurveyConverter, ISurveyImportSettings,
                                              ISurveyExportSettings, com::ReportsErrors<Marker>, More...> {
 public:
  HRESULT get_SurveyFormat(ISurveyFormat** SurveyFormat) override {
    // E_FAIL until CreateFormat has succeeded.
    return SurveyFormat ? HandOut(format_.get(), SurveyFormat) : E_UNEXPECTED;
  }
  HRESULT get_LogFile(ILogFile** LogFile) override {
    return LogFile ? HandOut(log_.get(), LogFile) : E_INVALIDARG;
  }
  HRESULT putref_LogFile(ILogFile* LogFile) override {
    log_.Set(LogFile);
    return S_OK;
  }

  HRESULT putref_SpatialReference(IHostSpatialReference* SpatialReference) override {
    // A reference can be replaced but not taken back.
    if (!SpatialReference) return E_INVALIDARG;
    reference_ = com::Ref(SpatialReference);
    return S_OK;
  }
  HRESULT get_SpatialReference(IHostSpatialReference** SpatialReference) override {
    return SpatialReference ? HandOut(reference_.get(), SpatialReference) : E_POINTER;
  }
  HRESULT putref_GeoTransformation(IHostGeoTransformation* GeoTransformation) override {
    // Null means no transformation: the getter then clears its output and returns E_FAIL, which
    // CoordinateRows::Open ignores.
    transformation_ = com::Ref(GeoTransformation);
    return S_OK;
  }
  HRESULT get_GeoTransformation(IHostGeoTransformation** GeoTransformation) override {
    return GeoTransformation ? HandOut(transformation_.get(), GeoTransformation) : E_POINTER;
  }
  HRESULT get_PrefixSeparator(BSTR* PrefixSeparator) override {
    return PrefixSeparator ? separator_.CopyTo(PrefixSeparator) : E_INVALIDARG;
  }
  HRESULT put_PrefixSeparator(BSTR PrefixSeparator) override {
    separator_ = com::View(PrefixSeparator);
    return S_OK;
  }
  HRESULT get_PointQuality(IStdDevSurveyCoordinate** PointQuality) override {
    // One code covers a null pointer and a quality that was not set; the output isn't written in
    // either case.
    return PointQuality && quality_ ? quality_.CopyTo(PointQuality) : E_FAIL;
  }
  HRESULT put_PointQuality(IStdDevSurveyCoordinate* PointQuality) override {
    if (!PointQuality) return E_POINTER;
    quality_ = com::Ref(PointQuality);
    return S_OK;
  }

  // Formats that can't write every unit refuse some before this.
  HRESULT SetUnit(voskSurveyUOMType Type, IUnitbase* Unitbase, int32_t Precision) override {
    if (!Unitbase) return E_INVALIDARG;
    // Inserting into the map can throw, hence the guard. A second call for the same type replaces
    // unit and precision together.
    return com::Guard([&] { units_[Type] = {com::Ref(Unitbase), Precision}; });
  }
  HRESULT GetUnit(voskSurveyUOMType Type, IUnitbase** Unitbase, int32_t* Precision) override {
    if (!Unitbase || !Precision) return E_POINTER;
    *Unitbase = nullptr;
    *Precision = 0;
    // A lookup with [] would insert an empty unit for a type that was only asked about.
    // GetCoordinateUnit relies on the failure here to try its second type.
    const auto found = units_.find(Type);
    if (found == units_.end()) return E_FAIL;
    *Precision = found->second.precision;
    return found->second.unit.CopyTo(Unitbase);
  }

 protected:
  // For FinalConstruct.
  template <class Format>
  HRESULT CreateFormat() {
    // Made in a local first, so a failure leaves format_ as it was.
    com::Ref<Format> made;
    RETURN_IF_FAILED(com::Create(&made));
    format_ = made;
    return S_OK;
  }
  const com::Ref<ISurveyFormat>& format() const { return format_; }
  const FieldFileLog& log() const { return log_; }
  // Gives derived converters the interface pointer that helpers such as CoordinateRows::Open take.
  // It adds no reference, so it is good only as long as the converter lives.
  ISurveyImportSettings* importSettings() { return this; }
  ISurveyExportSettings* exportSettings() { return this; }

 private:
  struct Unit {
    com::Ref<IUnitbase> unit;
    int32_t precision = 0;
  };
  // Shared by the getters of objects. `out` must not be null, which they check before, each with
  // its own code. It is cleared first, so that a caller finds null beside E_FAIL.
  template <class I>
  static HRESULT HandOut(I* object, I** out) {
    *out = nullptr;
    // The temporary reference lends CopyTo to a raw pointer.
    return object ? com::Ref(object).CopyTo(out) : E_FAIL;
  }

  com::Ref<ISurveyFormat> format_;
  FieldFileLog log_;
  com::Ref<IHostSpatialReference> reference_;
  com::Ref<IHostGeoTransformation> transformation_;
  com::Ref<IStdDevSurveyCoordinate> quality_;
  com::String separator_;
  // At most one entry for a type; a missing entry means that nobody chose a unit.
  std::map<voskSurveyUOMType, Unit> units_;
};

}  // namespace common
