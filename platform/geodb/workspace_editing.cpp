// Edit sessions, transactions and versions of a workspace. The work is done by Session; here the extensions
// are told, buffered rows are written in time, and live row objects learn that their values may have changed.
#include "com/errors.h"
#include "geodb/result.h"
#include "geodb/workspace.h"

namespace geodb {
namespace {

constexpr std::u16string_view kVersion = u"DEFAULT";  // there is only one

}  // namespace

template <class... Parameters, class... Values>
void Workspace::Tell(HRESULT (IHostWorkspaceExtensionSchema::*event)(Parameters...), Values... values) {
  const std::vector<Extension> extensions = extensions_;
  for (const Extension& extension : extensions) {
    if (const auto schema = extension.object.As<IHostWorkspaceExtensionSchema>())
      (schema.get()->*event)(values...);
  }
}

// ---- transactions

HRESULT Workspace::InTransaction(VARIANT_BOOL* InTransaction) {
  return PutBool(database().InTransaction(), InTransaction);
}

HRESULT Workspace::StartTransaction() {
  return Run([&] {
    state_->WriteBuffered();
    database().StartTransaction();
  });
}

// Buffered rows wait as they do without a transaction.
HRESULT Workspace::StartEditTransaction() {
  return Run([&] { database().StartEditTransaction(); });
}

HRESULT Workspace::EndEditTransaction() {
  if (!database().InEditTransaction()) return S_OK;
  const HRESULT result = CommitTransaction();
  if (SUCCEEDED(result)) return S_OK;
  const com::ExpectedFailure keepTheReason;
  AbortTransaction();
  return result;
}

HRESULT Workspace::CommitTransaction() {
  return Run([&] {
    if (!database().InEditTransaction()) state_->WriteBuffered();
    database().CommitTransaction();
  });
}

HRESULT Workspace::AbortTransaction() {
  return Run([&] {
    const bool edited = database().session().open();
    state_->DropBuffered(true);
    database().AbortTransaction();
    state_->RowsChanged();
    if (edited && !database().session().open()) {  // the session began inside the transaction
      Tell(&IHostWorkspaceExtensionSchema::EditingStopped, VARIANT_FALSE);
    } else {
      Tell(&IHostWorkspaceExtensionSchema::OperationAborted);
    }
  });
}

// ---- edit sessions

void Workspace::TellSave() {
  const std::vector<Extension> extensions = extensions_;
  for (const Extension& extension : extensions) {
    if (const auto events = extension.object.As<IHostSaveEvents>()) events->BeforeSave();
  }
}

// Nothing else that goes wrong there keeps the edits from being saved. What is mended belongs to the last
// step: an undo of that alone would only bring the conflict back.
HRESULT Workspace::CheckEdits() {
  return Run([&]() -> HRESULT {
    const std::vector<Extension> extensions = extensions_;
    HRESULT result = S_OK;
    checking_ = true;
    for (const Extension& extension : extensions) {
      const auto check = extension.object.As<IHostEditCheck>();
      if (check && result == S_OK && check->CheckEdits() == HOST_E_EDITS_CONFLICT)
        result = HOST_E_EDITS_CONFLICT;
    }
    checking_ = false;
    return result;
  });
}

HRESULT Workspace::IsBeingEdited(VARIANT_BOOL* IsBeingEdited) {
  return PutBool(database().session().open(), IsBeingEdited);
}

HRESULT Workspace::StartEditing(VARIANT_BOOL WithUndoRedo) {
  return Run([&] {
    state_->WriteBuffered();
    database().session().Start(WithUndoRedo != 0);
    Tell(&IHostWorkspaceExtensionSchema::EditingStarted, WithUndoRedo);
  });
}

HRESULT Workspace::StopEditing(VARIANT_BOOL Save) {
  return Run([&]() -> HRESULT {
    Session& session = database().session();
    if (!session.open()) return E_FAIL;
    if (const HRESULT stored = EndEditTransaction(); Save) RETURN_IF_FAILED(stored);
    if (session.inOperation()) {
      const HRESULT ended = Save ? StopEditOperation() : AbortEditOperation();
      if (FAILED(ended) && session.inOperation()) {  // it would keep all others from being saved
        const com::ExpectedFailure keepTheReason;
        AbortEditOperation();
      }
      // Who saves tries again while others are busy, and would take what is left for all.
      if (Save && ended == HOST_E_VERSION_BUSY) return E_FAIL;
      if (Save) RETURN_IF_FAILED(ended);
    }
    if (Save) {
      session.FinishAbort();
      state_->WriteBuffered();
      if (session.reconciled()) RETURN_IF_FAILED(CheckEdits());
      // A save that is refused anyway would lose what can be redone.
      if (database().kind() == FileKind::kShared && !session.OthersHaveSaved()) TellSave();
      session.Save();
    } else {
      state_->DropBuffered(false);
      session.Discard();
      state_->RowsChanged();
    }
    Tell(&IHostWorkspaceExtensionSchema::EditingStopped, Save ? VARIANT_TRUE : VARIANT_FALSE);
    database().Settle();  // after the extensions, which write into the file, too
    return S_OK;
  });
}

HRESULT Workspace::StartEditOperation() {
  RETURN_IF_FAILED(EndEditTransaction());
  return Run([&] {
    state_->WriteBuffered();
    database().session().StartOperation();
    Tell(&IHostWorkspaceExtensionSchema::OperationStarted);
  });
}

HRESULT Workspace::StopEditOperation() {
  RETURN_IF_FAILED(EndEditTransaction());
  return Run([&]() -> HRESULT {
    state_->WriteBuffered();
    const bool changed = database().session().StopOperation();
    if (changed && checking_) database().session().JoinLast();
    Tell(&IHostWorkspaceExtensionSchema::OperationStopped);
    return changed ? S_OK : S_FALSE;
  });
}

void Workspace::TellAborted() {
  state_->RowsChanged();
  Tell(&IHostWorkspaceExtensionSchema::OperationAborted);
}

// Whoever gives an operation up doesn't ask whether that worked, so it's over in any case. What was put into
// objects goes now, also when the rows can only be taken back later.
HRESULT Workspace::AbortEditOperation() {
  EndEditTransaction();
  return Run([&]() -> HRESULT {
    Session& session = database().session();
    state_->DropBuffered(false);
    HRESULT result = S_OK;
    try {
      session.AbortOperation();
    } catch (const std::exception&) {
      if (!session.hasAborted()) throw;  // there was none
      result = Run([&] { session.AbortOperation(); });
    }
    const com::ExpectedFailure keepTheReason;
    TellAborted();
    return result;
  });
}

HRESULT Workspace::UndoEditOperation() {
  RETURN_IF_FAILED(EndEditTransaction());
  return Run([&] {
    state_->WriteBuffered();
    database().session().Undo();
    state_->RowsChanged();
    Tell(&IHostWorkspaceExtensionSchema::OperationUndone);
  });
}

HRESULT Workspace::RedoEditOperation() {
  RETURN_IF_FAILED(EndEditTransaction());
  return Run([&] {
    state_->WriteBuffered();
    database().session().Redo();
    state_->RowsChanged();
    Tell(&IHostWorkspaceExtensionSchema::OperationRedone);
  });
}

HRESULT Workspace::HasEdits(VARIANT_BOOL* HasEdits) {
  return Run([&] {
    state_->WriteBuffered();
    return PutBool(database().session().HasEdits(), HasEdits);
  });
}
HRESULT Workspace::HasUndos(VARIANT_BOOL* HasUndos) {
  return PutBool(database().session().canUndo(), HasUndos);
}
HRESULT Workspace::HasRedos(VARIANT_BOOL* HasRedos) {
  return PutBool(database().session().canRedo(), HasRedos);
}
HRESULT Workspace::IsInEditOperation(VARIANT_BOOL* InOperation) {
  return PutBool(database().session().inOperation(), InOperation);
}

HRESULT Workspace::get_UndoCount(int32_t* Count) {
  if (!Count) return E_POINTER;
  *Count = static_cast<int32_t>(database().session().undoCount());
  return S_OK;
}

// ---- versions

HRESULT Workspace::get_DefaultVersionName(BSTR* Name) { return com::CopyText(kVersion, Name); }
HRESULT Workspace::get_IsDefault(VARIANT_BOOL* IsDefault) { return PutBool(true, IsDefault); }
HRESULT Workspace::get_ParentName(BSTR* Name) { return com::CopyText(u"", Name); }
HRESULT Workspace::get_VersionName(BSTR* Name) { return com::CopyText(kVersion, Name); }
HRESULT Workspace::put_VersionName(BSTR Name) { return E_NOTIMPL; }
HRESULT Workspace::get_Description(BSTR* Description) {
  return com::CopyText(u"Everybody's version", Description);
}

HRESULT Workspace::Reconcile(BSTR VersionName, VARIANT_BOOL* Conflicts) {
  if (!Conflicts) return E_POINTER;
  *Conflicts = VARIANT_FALSE;
  if (com::View(VersionName) != kVersion) return E_INVALIDARG;
  return Run([&] {
    const bool conflicts = database().session().Reconcile();
    state_->RowsChanged();
    com::SetErrorInfo(nullptr);  // why a save was refused before is no reason for what fails next
    return PutBool(conflicts, Conflicts);
  });
}

HRESULT Workspace::get_HasVersionedTables(VARIANT_BOOL* Has) {
  return Run([&] {
    bool has = false;
    for (const auto& [name, features] : database().catalogue().Names()) {
      const Table table = database().catalogue().Find(name);
      has = has || (table && table->registered);  // another process may have dropped it just now
    }
    return PutBool(has, Has);
  });
}

HRESULT Workspace::IsRegisteredAsVersioned(IHostName* TableName, VARIANT_BOOL* IsRegistered) {
  const com::Ref<IHostDatasetName> name = com::Query<IHostDatasetName>(TableName);
  if (!name) return E_INVALIDARG;
  return Run([&]() -> HRESULT {
    com::String text;
    com::Ref<DataTable> table;
    RETURN_IF_FAILED(name->get_Name(text.Out()));
    RETURN_IF_FAILED(OpenData(text.get(), &table));
    return PutBool(table->info().registered, IsRegistered);
  });
}

}  // namespace geodb
