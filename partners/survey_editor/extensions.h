// What other servers add to the editor: started with it, found by their class, kept with the map document.
#pragma once

#include <vector>

#include "com/object.h"
#include "common/member_records.h"
#include "idl/host_application.h"
#include "idl/survey_editor.h"

namespace survey_editor {

class Extensions final : public com::Face<ISurveyEditorExtensionManager> {
 public:
  explicit Extensions(IUnknown* editor) : Face(editor), editor_(editor) {}

  void Start();
  void Stop();

  HRESULT get_ExtensionCount(int32_t* Count) override;
  HRESULT get_Extension(int32_t Index, IHostExtension** Extension) override;
  HRESULT FindExtension(IHostIdentifier* UID, IHostExtension** Extension) override;  // null: it isn't there

  bool IsDirty() const { return common::MemberRecords::IsDirty(members_); }
  HRESULT Load(IStream* stream);
  HRESULT Save(IStream* stream, bool clearDirty);
  uint64_t SizeMax() const { return records_.SizeMax(members_); }
  void ForgetDocument() { records_.Forget(); }

 private:
  com::Ref<IUnknown> Member(const CLSID& clsid) const;

  IUnknown* editor_;
  std::vector<common::Member> members_;
  common::MemberRecords records_;
};

}  // namespace survey_editor
