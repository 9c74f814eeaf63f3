// The editor's extension that names new points and finds coordinates for points that lack one.
//
// Stored with the map document: i16 version 1, f64 increment, i16 complete points automatically, i16 animated
// flash, i32 kind of point management, text start name, f64 number reached.
#pragma once

#include "com/events.h"
#include "com/object.h"
#include "com/stream.h"
#include "common/points/numbered_name.h"
#include "common/tool_forms/editor_listener.h"
#include "idl/fieldstore.h"
#include "idl/host_application.h"
#include "idl/markcraft.h"
#include "idl/survey_editor.h"

namespace markcraft {

// One COM object in three roles: the extension that callers use, the sink for events of the editor
// and of the watched point class, and the IPersistStream that keeps the settings.
class PointNaming final : public com::Object<PointNaming, IMarkcraftSurveyEditorExtension2, IHostExtension,
                                             ISurveyClassEvents, common::EditorListener, IPersistStream> {
 public:
  // ---- names
  HRESULT get_PointNameTemplate(BSTR* PointNameTemplate) override;
  // Starts the count anew and drops an unused name.
  HRESULT put_PointNameTemplate(BSTR PointNameTemplate) override;
  HRESULT get_PointNameIncrement(double* PointNameIncrement) override;
  HRESULT put_PointNameIncrement(double PointNameIncrement) override;
  HRESULT get_CurrentPointName(BSTR* CurrentPointName) override;
  // CheckUnusedPrev asks for the last name again if no point has got it, and then needs a
  // TargetSurvey.
  HRESULT NextPointName(VARIANT_BOOL CheckUnusedPrev, ISurvey* TargetSurvey, BSTR* PointName) override;
  // Needs a TargetSurvey in either case, since the point is created in it.
  HRESULT NextPoint(VARIANT_BOOL CheckUnusedPrev, ISurvey* TargetSurvey, ISurveyPoint** SurveyPoint) override;
  // Changes the current name only; the template stays.
  HRESULT put_Prefix(BSTR Prefix) override;
  HRESULT get_Prefix(BSTR* Prefix) override;
  HRESULT put_NumericalPart(double NumericalPart) override;
  HRESULT get_NumericalPart(double* NumericalPart) override;
  HRESULT put_Postfix(BSTR Postfix) override;
  HRESULT get_Postfix(BSTR* Postfix) override;

  // ---- settings
  HRESULT get_AutoComplete(VARIANT_BOOL* AutoComplete) override;
  HRESULT put_AutoComplete(VARIANT_BOOL AutoComplete) override;
  HRESULT get_CoolFlash(VARIANT_BOOL* CoolFlash) override;
  HRESULT put_CoolFlash(VARIANT_BOOL CoolFlash) override;
  HRESULT get_PointManagementType(voskSurveyPointManagementType* PointManagementType) override;
  HRESULT put_PointManagementType(voskSurveyPointManagementType PointManagementType) override;

  // S_OK with a null NewCoordinate can mean that the point already has a coordinate of its own
  // there.
  HRESULT ManageSurveyPoint(ISurveyPoint* SurveyPoint, ISurvey* TargetSurvey,
                            IComputation* ExcludedComputation, ICoordinate** NewCoordinate) override;

  HRESULT get_Name(BSTR* Name) override;
  HRESULT Startup(VARIANT* InitializationData) override;
  HRESULT Shutdown() override;
  // An object released without a Shutdown still ends its connections here.
  void FinalRelease() { Shutdown(); }

  HRESULT OnCreate(ISurveyObject* Object) override;
  // A point may get its name by a later change, which uses the name up just as well.
  HRESULT OnChange(ISurveyObject* Object) override { return OnCreate(Object); }
  // Deleting a point doesn't give its name back.
  HRESULT OnDelete(ISurveyObject*) override { return S_OK; }
  HRESULT TargetSurveyChanged() override;

  HRESULT GetClassID(CLSID* clsid) override;
  HRESULT IsDirty() override { return dirty_ ? S_OK : S_FALSE; }
  HRESULT Load(IStream* stream) override;
  HRESULT Save(IStream* stream, bool clearDirty) override;
  // An upper bound for what Save writes, so a field added there has to be added here too.
  HRESULT GetSizeMax(uint64_t* size) override;

 private:
  // The one place where the count moves on.
  HRESULT NameFor(ISurvey* survey, bool repeat, std::u16string* name);
  // The survey mustn't be null.
  HRESULT Watch(ISurvey* survey);
  void LetGo();
  void Start(std::u16string_view name);

  // Counting doesn't change it.
  std::u16string template_ = u"SP0";
  // Where the count stands. It moves on before a name is given out, not after.
  common::NumberedName current_ = common::NumberedName::Split(u"SP0");
  double increment_ = 1;
  std::u16string given_;  // the last name, until a point has it
  VARIANT_BOOL autoComplete_ = VARIANT_FALSE;
  VARIANT_BOOL coolFlash_ = VARIANT_TRUE;
  voskSurveyPointManagementType management_ = voskSurveyNoAutomation;
  // Also set by asking for a name, as the number reached is stored.
  bool dirty_ = false;

  com::Ref<ISurveyEditor> editor_;
  uint32_t editorCookie_ = 0;
  com::Ref<ISurvey> survey_;  // whose points are watched
  com::Ref<ISurveyClass> points_;
  // Needed together with points_ to end the connection.
  uint32_t pointsCookie_ = 0;
};

}  // namespace markcraft
