/*
 * Runs a group of member extensions inside the host as if they were one. Startup takes the
 * application, subscribes to the document's events, collects the registered members in members_
 * and then starts each with this object as its argument. Lookups by index, name or class read that
 * map, and so do the stream methods, which gather the members' data through records_. Load needs
 * the members to be there already, because it finds the owner of a record by class. Shutdown takes
 * everything down again, and also drops what records_ holds.
 */
#include "layerhost/survey_extension.h"

#include "com/answer.h"
#include "com/events.h"
#include "com/module.h"
#include "com/variant.h"
#include "common/categories.h"
#include "common/identifiers.h"
#include "layerhost/categories.h"
#include "layerhost/resource_ids.h"
#include "os/resources.h"

namespace layerhost {
namespace {

constexpr int16_t kWithoutLengths = 1, kWithLengths = 2;

}  // namespace

HRESULT SurveyExtension::FinalConstruct() {
  return common::LoadCategories(kProduct, kCategories, &categories_);
}

HRESULT SurveyExtension::get_Name(BSTR* Name) { return com::CopyText(u"Benchwise_CorvaneExtension", Name); }

// Fails with E_FAIL unless the VARIANT holds an object that is a host application. The old
// application is dropped first, so after a failed call get_Application has none to give.
HRESULT SurveyExtension::Startup(VARIANT* InitializationData) {
  if (!InitializationData) return E_POINTER;
  const VARTYPE type = InitializationData->vt;
  application_.Reset();
  if (type == VT_UNKNOWN || type == VT_DISPATCH) {
    // punkVal serves for VT_DISPATCH too: both pointers share the union, and IDispatch derives
    // from IUnknown.
    application_ = com::Query<IHostApplication>(InitializationData->punkVal);
  }
  if (!application_) return E_FAIL;
  return com::Guard([&] {
    com::Ref<IHostDocument> document;
    // The cookie stays nonzero while subscribed, so a second Startup doesn't subscribe twice.
    // Without a document the members are started all the same.
    if (SUCCEEDED(application_->get_Document(document.Out())) && document && documentCookie_ == 0) {
      com::AdviseWeakly(document, Unknown(), IHostDocumentEvents::iid, &documentCookie_);
    }
    if (categories_) categories_->Refresh();
    members_.clear();
    // All are held before the first one starts, since they ask for each other then.
    common::CategoryEnumerator classes(CATID_MxExtensions);
    Member member;
    while (classes.Next(&member.extension, &member.clsid)) {
      // The key decides both the order of starting and the index that get_Extension takes. emplace
      // leaves an existing entry alone, so a class that is listed twice is held once.
      members_.emplace(com::GuidText(member.clsid), member);
    }
    for (const auto& [text, started] : members_) {
      // Members get this extension, not the application, and so can reach each other through
      // FindExtension and the host through get_Application. The VARIANT is made anew for each, so
      // what one member does to it can't reach the next.
      com::Variant self(Unknown());
      started.extension->Startup(&self);
    }
  });
}

// The document is reached through application_, so unsubscribing has to come before the Reset.
// While the members shut down they can still find each other, since the map is cleared after the
// loop, but get_Application already answers E_FAIL.
HRESULT SurveyExtension::Shutdown() {
  com::Ref<IHostDocument> document;
  if (application_ && SUCCEEDED(application_->get_Document(document.Out())) && document) {
    com::Unadvise(document, IHostDocumentEvents::iid, &documentCookie_);
  }
  application_.Reset();
  for (const auto& [text, member] : members_) member.extension->Shutdown();
  members_.clear();
  records_.Forget();
  if (categories_) categories_->RemoveAllCategories();
  categories_.Reset();
  return S_OK;
}

// ---- members

const SurveyExtension::Member* SurveyExtension::MemberAt(int32_t index) const {
  // With three members, 2 gives the last one, while 3 and -1 give null. A map has no random
  // access, so std::next walks there step by step. The pointer holds until members_ changes.
  if (index < 0 || static_cast<std::size_t>(index) >= members_.size()) return nullptr;
  return &std::next(members_.begin(), index)->second;
}

const SurveyExtension::Member* SurveyExtension::FindMember(const CLSID& clsid) const {
  // The key must be made by the same GuidText as in Startup, or nothing is found.
  const auto found = members_.find(com::GuidText(clsid));
  return found == members_.end() ? nullptr : &found->second;
}

HRESULT SurveyExtension::get_ExtensionCount(int32_t* Count) { return com::Answer(members_.size(), Count); }

HRESULT SurveyExtension::get_Extension(int32_t Index, IHostExtension** Extension) {
  if (!Extension) return E_POINTER;
  const Member* member = MemberAt(Index);
  return member ? member->extension.CopyTo(Extension) : E_INVALIDARG;
}

HRESULT SurveyExtension::get_ExtensionCLSID(int32_t Index, IHostIdentifier** Identifier) {
  if (!Identifier) return E_POINTER;
  const Member* member = MemberAt(Index);
  com::Ref<IHostIdentifier> identifier;
  if (!member) return E_INVALIDARG;
  if (FAILED(common::CreateUID(member->clsid, &identifier))) return E_FAIL;
  return identifier.CopyTo(Identifier);
}

// Text is compared with the names the members report, and the first match in map order wins. An
// object is taken as an identifier and looked up by class: GUID_NULL gives E_INVALIDARG, a class
// that isn't among the members E_FAIL.
HRESULT SurveyExtension::FindExtension(VARIANT NameOrID, IHostExtension** Extension) {
  if (!Extension) return E_POINTER;
  *Extension = nullptr;
  return com::Guard([&]() -> HRESULT {
    if (NameOrID.vt == VT_BSTR) {
      for (const auto& [text, member] : members_) {
        com::String name;
        member.extension->get_Name(name.Out());
        if (name == com::View(NameOrID.bstrVal)) return member.extension.CopyTo(Extension);
      }
      return E_FAIL;
    }
    if (NameOrID.vt != VT_DISPATCH && NameOrID.vt != VT_UNKNOWN) return E_FAIL;
    const GUID clsid = common::GuidFromUID(com::Query<IHostIdentifier>(NameOrID.punkVal));
    if (clsid == GUID_NULL) return E_INVALIDARG;
    const Member* member = FindMember(clsid);
    return member ? member->extension.CopyTo(Extension) : E_FAIL;
  });
}

HRESULT SurveyExtension::get_Application(IHostApplication** Application) {
  if (!Application) return E_POINTER;
  return application_ ? application_.CopyTo(Application) : E_FAIL;
}

// ---- on and off

HRESULT SurveyExtension::get_ProductName(BSTR* Name) { return com::CopyText(os::Text(IDS_PRODUCT), Name); }
HRESULT SurveyExtension::get_Description(BSTR* Description) {
  return com::CopyText(os::Text(IDS_PRODUCT_DESCRIPTION), Description);
}
HRESULT SurveyExtension::get_State(HostExtensionState* State) { return com::Answer(state_, State); }
HRESULT SurveyExtension::put_State(HostExtensionState State) {
  // Just these two states can be set. The value is kept and reported; it neither stops members nor
  // goes into the document.
  if (State != hostExtensionEnabled && State != hostExtensionDisabled) return E_INVALIDARG;
  state_ = State;
  return S_OK;
}

// ---- in the map document

HRESULT SurveyExtension::GetClassID(CLSID* clsid) { return com::Answer(CLSID_CorvaneSurveyExtension, clsid); }

std::vector<common::Member> SurveyExtension::Members() const {
  std::vector<common::Member> members;
  for (const auto& [text, member] : members_) members.push_back({member.clsid, member.extension});
  return members;
}

HRESULT SurveyExtension::IsDirty() {
  // As IPersistStream has it, S_OK means there are changes and S_FALSE that there are none.
  return com::Guard([&] { return common::MemberRecords::IsDirty(Members()) ? S_OK : S_FALSE; });
}

HRESULT SurveyExtension::Save(IStream* stream, bool clearDirty) {
  if (!stream) return E_POINTER;
  return com::Guard([&]() -> HRESULT {
    std::vector<common::MemberRecords::Record> records;
    // The records are gathered before the first byte is written: the version depends on whether
    // there are any, and a failure here leaves the stream untouched.
    RETURN_IF_FAILED(records_.Save(Members(), clearDirty, &records));
    RETURN_IF_FAILED(com::WriteValue(stream, records.empty() ? kWithoutLengths : kWithLengths));
    return common::MemberRecords::Write(stream, records);
  });
}

HRESULT SurveyExtension::Load(IStream* stream) {
  if (!stream) return E_POINTER;
  return com::Guard([&]() -> HRESULT {
    int16_t version = 0;
    // What an earlier document left must go even if this stream turns out empty or unreadable.
    records_.Forget();
    RETURN_IF_FAILED(com::ReadValue(stream, &version));
    if (version > kWithLengths) return E_FAIL;
    // A stream that ends after the version, with fewer than four bytes left, counts as a document
    // without records, not as an error.
    if (com::BytesLeft(stream) < sizeof(int32_t)) return S_OK;
    const auto find = [&](const CLSID& clsid) {
      const Member* member = FindMember(clsid);
      return member ? member->extension.As<IPersistStream>() : com::Ref<IPersistStream>();
    };
    if (version == kWithLengths) return records_.Read(stream, find);
    int32_t count = 0;
    RETURN_IF_FAILED(com::ReadValue(stream, &count));
    // The count alone isn't trusted: the loop also ends when fewer than the 16 bytes of a class id
    // are left.
    for (int32_t i = 0; i < count && com::BytesLeft(stream) >= sizeof(CLSID); ++i) {
      CLSID clsid;
      RETURN_IF_FAILED(com::ReadValue(stream, &clsid));
      const com::Ref<IPersistStream> member = find(clsid);
      if (!member) return S_OK;  // nobody knows where the next record begins
      RETURN_IF_FAILED(member->Load(stream));
    }
    return S_OK;
  });
}

HRESULT SurveyExtension::GetSizeMax(uint64_t* size) {
  if (!size) return E_POINTER;
  // Two bytes for the version, then whatever the records may need.
  return com::Guard([&] { *size = sizeof(int16_t) + records_.SizeMax(Members()); });
}

}  // namespace layerhost
