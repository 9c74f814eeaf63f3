/*
 * Counts out names for new survey points and finds a coordinate for a point that lacks one in a
 * survey. Start splits a template into current_, NameFor moves it on by increment_ and keeps the
 * result in given_, and OnCreate, called by the watched point class, clears given_ once a point
 * bears that name. NextPointName and NextPoint both go through NameFor. ManageSurveyPoint follows
 * management_ and falls back on asking the user. Startup must come first for the editor's target
 * survey to be known; Save and Load carry the settings and the number reached.
 */
#include "markcraft/naming/point_naming.h"

#include "com/answer.h"
#include "com/persist.h"
#include "common/objects/database_failure.h"
#include "common/objects/survey_objects.h"
#include "common/points/point_classes.h"
#include "idl/markwork.h"
#include "markcraft/naming/missing_coordinate.h"

namespace markcraft {

namespace {

// Save writes it first, and Load refuses a greater one.
constexpr int16_t kVersion = 1;

}  // namespace

// ---- life

HRESULT PointNaming::get_Name(BSTR* Name) { return com::CopyText(u"SurveyEditor_PointPkgExtension", Name); }

// A second Startup first drops the former editor and its connection, so that editorCookie_ doesn't
// have to stand for two. The argument has to hold an ISurveyEditor.
HRESULT PointNaming::Startup(VARIANT* InitializationData) {
  if (!InitializationData) return E_INVALIDARG;
  Shutdown();
  editor_ = com::Variant(*InitializationData).Object<ISurveyEditor>();
  if (!editor_) return E_FAIL;
  com::AdviseWeakly(editor_, Unknown(), ISurveyEditorEvents::iid, &editorCookie_);
  return S_OK;
}

// Can run twice or without a Startup, because a connection is ended only while its object is held.
// Unadvise needs editor_ and the cookie, so the reference goes after it.
HRESULT PointNaming::Shutdown() {
  LetGo();
  if (editor_) com::Unadvise(editor_, ISurveyEditorEvents::iid, &editorCookie_);
  editor_.Reset();
  return S_OK;
}

// A closed document's dataset isn't kept open.
HRESULT PointNaming::TargetSurveyChanged() {
  com::Ref<ISurvey> target;
  if (!editor_ || FAILED(editor_->get_TargetSurvey(target.Out())) || !target) LetGo();
  return S_OK;
}

// Forgets survey_ along with the class, which makes the next Watch connect anew even for the same
// survey. given_ is kept, so an unused name can still be repeated.
void PointNaming::LetGo() {
  if (points_) com::Unadvise(points_, ISurveyClassEvents::iid, &pointsCookie_);
  points_.Reset();
  survey_.Reset();
}

// Makes OnCreate hear of the points in the survey's dataset. Another survey whose dataset yields
// the same point class only replaces survey_, and the connection stays. The class is found before
// the old one is let go, so a failed lookup leaves the former watch as it was.
HRESULT PointNaming::Watch(ISurvey* survey) {
  if (com::SameObject(survey, survey_)) return S_OK;
  com::Ref<ISurveyDataset> dataset;
  if (FAILED(survey->get_SurveyDataset(dataset.Out()))) return E_FAIL;
  const com::Ref<ISurveyClass> points = common::FindPointClass(dataset);
  if (!points) return E_FAIL;
  if (!com::SameObject(points, points_)) {
    LetGo();
    points_ = points;
    com::AdviseWeakly(points_, Unknown(), ISurveyClassEvents::iid, &pointsCookie_);
  }
  // Set last, since LetGo above empties it.
  survey_ = survey;
  return S_OK;
}

// ---- names

void PointNaming::Start(std::u16string_view name) {
  // The number goes back to the template's as well, so a caller that wants another one sets it
  // afterwards.
  template_ = name;
  current_ = common::NumberedName::Split(name);
}

HRESULT PointNaming::get_PointNameTemplate(BSTR* PointNameTemplate) {
  return com::CopyText(template_, PointNameTemplate);
}
HRESULT PointNaming::put_PointNameTemplate(BSTR PointNameTemplate) {
  return com::Guard([&] {
    Start(com::View(PointNameTemplate));
    // An unused name made from the old template mustn't be repeated, as NextPointName with
    // CheckUnusedPrev would otherwise do.
    given_.clear();
    dirty_ = true;
  });
}
HRESULT PointNaming::get_PointNameIncrement(double* PointNameIncrement) {
  return com::Answer(increment_, PointNameIncrement);
}
HRESULT PointNaming::put_PointNameIncrement(double PointNameIncrement) {
  increment_ = PointNameIncrement;
  given_.clear();
  dirty_ = true;
  return S_OK;
}
// Shows where the count stands without moving it. Right after Start with SP0 that is SP0, though
// the next name handed out is SP1 if the increment is 1.
HRESULT PointNaming::get_CurrentPointName(BSTR* CurrentPointName) {
  return com::CopyText(current_.Text(), CurrentPointName);
}
HRESULT PointNaming::put_Prefix(BSTR Prefix) {
  current_.prefix = com::View(Prefix);
  return S_OK;
}
HRESULT PointNaming::get_Prefix(BSTR* Prefix) { return com::CopyText(current_.prefix, Prefix); }
// Sets the number to count on from, not the next one: 12 and an increment of 1 make 13 the next.
HRESULT PointNaming::put_NumericalPart(double NumericalPart) {
  current_.number = NumericalPart;
  return S_OK;
}
HRESULT PointNaming::get_NumericalPart(double* NumericalPart) {
  return com::Answer(current_.number, NumericalPart);
}
HRESULT PointNaming::put_Postfix(BSTR Postfix) {
  current_.postfix = com::View(Postfix);
  return S_OK;
}
HRESULT PointNaming::get_Postfix(BSTR* Postfix) { return com::CopyText(current_.postfix, Postfix); }

// With repeat, an unused last name is returned again and nothing is counted. Otherwise the survey
// passed in, or else the editor's target survey, is watched and current_ moves on. From SP0 with
// increment 1, a first call gives SP1, a second with repeat gives SP1 again while no point bears
// it, and one without repeat gives SP2.
HRESULT PointNaming::NameFor(ISurvey* survey, bool repeat, std::u16string* name) {
  dirty_ = true;
  if (!repeat || given_.empty()) {
    com::Ref<ISurvey> target(survey);
    if (!target && editor_) editor_->get_TargetSurvey(target.Out());
    if (!target) return E_FAIL;
    // Comes before the count: a survey without a point class fails here and uses up no number, and
    // the event that clears given_ can only arrive once the class is watched.
    RETURN_IF_FAILED(Watch(target));
    current_ = current_.Next(increment_);
    given_ = current_.Text();
  }
  *name = given_;
  return S_OK;
}

HRESULT PointNaming::NextPointName(VARIANT_BOOL CheckUnusedPrev, ISurvey* TargetSurvey, BSTR* PointName) {
  if (!PointName) return E_POINTER;
  // Repeating needs a survey named by the caller. The fallback on the editor's target survey
  // serves plain counting only.
  if (CheckUnusedPrev && !TargetSurvey) return E_INVALIDARG;
  return com::Guard([&]() -> HRESULT {
    std::u16string name;
    RETURN_IF_FAILED(NameFor(TargetSurvey, CheckUnusedPrev != VARIANT_FALSE, &name));
    return com::CopyText(name, PointName);
  });
}

HRESULT PointNaming::NextPoint(VARIANT_BOOL CheckUnusedPrev, ISurvey* TargetSurvey,
                               ISurveyPoint** SurveyPoint) {
  if (!SurveyPoint) return E_POINTER;
  *SurveyPoint = nullptr;
  if (!TargetSurvey) return E_INVALIDARG;
  return com::Guard([&]() -> HRESULT {
    com::Ref<ISurveyDataset> dataset;
    com::Ref<ISurveyPoint> point;
    std::u16string name;
    RETURN_IF_FAILED(TargetSurvey->get_SurveyDataset(dataset.Out()));
    // Looked up before a name is taken, so that a dataset without a point class costs no number.
    const auto points = common::FindPointClass(dataset).As<ISurveyPointClass>();
    if (!points) return E_UNEXPECTED;
    RETURN_IF_FAILED(NameFor(TargetSurvey, CheckUnusedPrev != VARIANT_FALSE, &name));
    // If this or a later step fails, the number stays counted, but given_ still holds the name and
    // a call with CheckUnusedPrev gets it again.
    RETURN_IF_FAILED(points->NewSurveyPoint(TargetSurvey, point.Out()));
    const auto named = point.As<IKVPoint>();
    if (!named) return E_UNEXPECTED;
    RETURN_IF_FAILED(named->put_Name(com::String(name).get()));
    return point.CopyTo(SurveyPoint);
  });
}

// A name that a point has got is used up.
HRESULT PointNaming::OnCreate(ISurveyObject* Object) {
  const auto point = com::Query<IKVPoint>(Object);
  if (!point) return E_UNEXPECTED;
  com::String name;
  RETURN_IF_FAILED(point->get_Name(name.Out()));
  // A point with another name leaves given_ for repeating.
  if (name == given_) given_.clear();
  return S_OK;
}

// ---- settings

HRESULT PointNaming::get_AutoComplete(VARIANT_BOOL* AutoComplete) {
  return com::Answer(autoComplete_, AutoComplete);
}
HRESULT PointNaming::put_AutoComplete(VARIANT_BOOL AutoComplete) {
  // Setting the same value again doesn't make the object dirty, and an earlier change isn't
  // forgotten.
  dirty_ = dirty_ || autoComplete_ != AutoComplete;
  autoComplete_ = AutoComplete;
  return S_OK;
}
HRESULT PointNaming::get_CoolFlash(VARIANT_BOOL* CoolFlash) { return com::Answer(coolFlash_, CoolFlash); }
HRESULT PointNaming::put_CoolFlash(VARIANT_BOOL CoolFlash) {
  dirty_ = dirty_ || coolFlash_ != CoolFlash;
  coolFlash_ = CoolFlash;
  return S_OK;
}
HRESULT PointNaming::get_PointManagementType(voskSurveyPointManagementType* PointManagementType) {
  return com::Answer(management_, PointManagementType);
}
HRESULT PointNaming::put_PointManagementType(voskSurveyPointManagementType PointManagementType) {
  dirty_ = dirty_ || management_ != PointManagementType;
  management_ = PointManagementType;
  return S_OK;
}

// NamingPage looks the extension up by this same CLSID.
HRESULT PointNaming::GetClassID(CLSID* clsid) {
  return com::Answer(CLSID_MarkcraftSurveyEditorExtension, clsid);
}

// The order and sizes here must match Load. The prefix and postfix aren't written by themselves:
// Load gets them by splitting the template.
HRESULT PointNaming::Save(IStream* stream, bool clearDirty) {
  if (!stream) return E_INVALIDARG;
  RETURN_IF_FAILED(com::WriteValue(stream, kVersion));
  RETURN_IF_FAILED(com::WriteValue(stream, increment_));
  RETURN_IF_FAILED(com::WriteValue(stream, autoComplete_));
  RETURN_IF_FAILED(com::WriteValue(stream, coolFlash_));
  // Fixed at 4 bytes, whatever size the enum has; GetSizeMax counts on that.
  RETURN_IF_FAILED(com::WriteValue(stream, static_cast<int32_t>(management_)));
  RETURN_IF_FAILED(com::WriteText(stream, template_, com::TextForm::kCharacters));
  RETURN_IF_FAILED(com::WriteValue(stream, current_.number));
  if (clearDirty) dirty_ = false;
  return S_OK;
}

// Reads everything into locals first, so a stream that ends early leaves the object as it was.
HRESULT PointNaming::Load(IStream* stream) {
  if (!stream) return E_INVALIDARG;
  int16_t version = 0;
  double increment = 0, number = 0;
  VARIANT_BOOL autoComplete = VARIANT_FALSE, coolFlash = VARIANT_FALSE;
  int32_t management = 0;
  com::String name;
  RETURN_IF_FAILED(com::ReadValue(stream, &version));
  if (version > kVersion) return E_FAIL;
  RETURN_IF_FAILED(com::ReadValue(stream, &increment));
  RETURN_IF_FAILED(com::ReadValue(stream, &autoComplete));
  RETURN_IF_FAILED(com::ReadValue(stream, &coolFlash));
  RETURN_IF_FAILED(com::ReadValue(stream, &management));
  RETURN_IF_FAILED(com::ReadText(stream, &name, com::TextForm::kCharacters));
  RETURN_IF_FAILED(com::ReadValue(stream, &number));
  return com::Guard([&] {
    Start(name);
    // Has to follow Start, which sets the template's own number. With SP0 and a stored 12 the
    // count stands at 12, and an increment of 1 makes SP13 the next name.
    current_.number = number;
    increment_ = increment;
    autoComplete_ = autoComplete;
    coolFlash_ = coolFlash;
    management_ = static_cast<voskSurveyPointManagementType>(management);
    dirty_ = false;
  });
}

// The 26 bytes are the fixed fields: 2 for the version, 8 for the increment, 2 for each of the two
// flags, 4 for the management and 8 for the number. The rest is for the text: 4, and unless it is
// empty 2 per character and 2 more. The template SP0 makes 26 + 4 + 6 + 2 = 38.
HRESULT PointNaming::GetSizeMax(uint64_t* size) {
  return com::Answer(uint64_t{26} + 4 + (template_.empty() ? 0 : 2 * template_.size() + 2), size);
}

// ---- coordinates for points

// The point needs one of its own in the survey, which the computation that is being edited hasn't made.
HRESULT PointNaming::ManageSurveyPoint(ISurveyPoint* SurveyPoint, ISurvey* TargetSurvey,
                                       IComputation* ExcludedComputation, ICoordinate** NewCoordinate) {
  if (!NewCoordinate || !SurveyPoint) return E_POINTER;
  *NewCoordinate = nullptr;
  const auto point = com::Query<IKVPoint>(SurveyPoint);
  if (!point) return E_UNEXPECTED;
  com::Ref<IKVCoordinate> current;
  VARIANT_BOOL fixed = VARIANT_FALSE;
  const HRESULT read = point->GetCurrentCoordinate(TargetSurvey, current.Out(), &fixed);
  // Such a failure goes back to the caller before any copy or question. After another one, an
  // empty current counts as no coordinate.
  if (common::MayBeReadLater(read)) return read;
  if (current) {
    // Success without a new coordinate tells the caller that the point needs none.
    if (!ExcludedComputation) return S_OK;
    const common::SurveyObjectIDs excluded =
        common::GetSurveyObjectIDs(com::Query<ISurveyObject>(ExcludedComputation));
    int32_t id = -1, classId = -1;
    // Only a coordinate made by the excluded computation itself counts as missing. Both IDs must
    // match, since computation 5 of another class is a different one. A coordinate whose
    // computation can't be read counts as the point's own.
    const auto computed = current.As<ICoordinate>();
    if (!computed || FAILED(computed->ComputationID(&id, &classId)) || id != excluded.id ||
        classId != excluded.classId)
      return S_OK;
  }
  return com::Guard([&]() -> HRESULT {
    // By now current can only be the excluded computation's own result, so isResult is true just
    // when there is one.
    const MissingCoordinate missing{
        .point = SurveyPoint, .survey = TargetSurvey, .editor = editor_, .isResult = current != nullptr};
    com::Ref<ICoordinate> made;
    com::Ref<ISurvey> owner;
    HRESULT result = E_FAIL;
    switch (management_) {
      // result stays E_FAIL, which leads to the question below.
      case voskSurveyNoAutomation:
        break;
      case voskSurveyCopyFromGISCoordinate:
        result = missing.CopyPosition(&made);
        break;
      case voskSurveyCopyFromOwnerSurvey:
        if (SUCCEEDED(SurveyPoint->get_Survey(owner.Out()))) result = missing.CopyFrom(owner, &made);
        break;
      // Load takes the stored number as it is, so a value outside these cases can arrive here. It
      // fails without asking.
      default:
        return E_FAIL;
    }
    // A copy that fails or finds nothing isn't the end: the user is asked, just as without
    // automation, and then only the result of Ask counts.
    if (FAILED(result) || !made) result = missing.Ask(&made);
    return FAILED(result) ? result : made.CopyTo(NewCoordinate);
  });
}

}  // namespace markcraft
