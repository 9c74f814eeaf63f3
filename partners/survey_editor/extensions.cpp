/*
 * Runs the extensions registered in a component category and passes their saved data between them
 * and the map document. Start creates and starts them, then has records_ deliver what it holds;
 * Stop shuts them down and lets them go. Load and Save go through records_ too, which finds the
 * owner of a record by its class ID with Member.
 */
#include "survey_editor/extensions.h"

#include "com/answer.h"
#include "com/variant.h"
#include "common/categories.h"
#include "common/identifiers.h"

namespace survey_editor {

void Extensions::Start() {
  common::CategoryEnumerator classes(CATID_SurveyEditorExtensions);
  com::Ref<IHostExtension> extension;
  for (CLSID clsid; classes.Next(&extension, &clsid);) members_.push_back({clsid, extension});
  // A second loop, so that members_ is complete before the first Startup: an extension that calls
  // FindExtension while it starts also finds those that come after it.
  for (const common::Member& member : members_) {
    com::Variant editor(editor_);
    member.object.As<IHostExtension>()->Startup(&editor);
  }
  records_.Deliver([this](const CLSID& clsid) { return Member(clsid).As<IPersistStream>(); });
}

// Every extension is shut down before the first is released, as they may still use each other.
void Extensions::Stop() {
  for (const common::Member& member : members_) member.object.As<IHostExtension>()->Shutdown();
  members_.clear();
  records_.Forget();
}

com::Ref<IUnknown> Extensions::Member(const CLSID& clsid) const {
  for (const common::Member& member : members_) {
    if (member.clsid == clsid) return member.object;
  }
  return nullptr;
}

HRESULT Extensions::get_ExtensionCount(int32_t* Count) { return com::Answer(members_.size(), Count); }

HRESULT Extensions::get_Extension(int32_t Index, IHostExtension** Extension) {
  if (!Extension) return E_POINTER;
  *Extension = nullptr;
  // Indexes count from 0: with three extensions, 0 to 2 are good and 3 is refused.
  if (Index < 0 || Index >= std::ssize(members_)) return E_INVALIDARG;
  return members_[Index].object.As<IHostExtension>().CopyTo(Extension);
}

HRESULT Extensions::FindExtension(IHostIdentifier* UID, IHostExtension** Extension) {
  if (!Extension) return E_POINTER;
  *Extension = nullptr;
  return com::Guard([&] { return Member(common::GuidFromUID(UID)).As<IHostExtension>().CopyTo(Extension); });
}

HRESULT Extensions::Load(IStream* stream) {
  return records_.Read(stream, [this](const CLSID& clsid) { return Member(clsid).As<IPersistStream>(); });
}

HRESULT Extensions::Save(IStream* stream, bool clearDirty) {
  std::vector<common::MemberRecords::Record> records;
  // Nothing goes to the stream unless the records of the members could be collected.
  RETURN_IF_FAILED(records_.Save(members_, clearDirty, &records));
  return common::MemberRecords::Write(stream, records);
}

}  // namespace survey_editor
