/*
 * Tests the application object without a window: how documents keep layers and the data of
 * extensions, and how the editor groups changes into operations that can be undone. The first
 * fixture registers a layer class and the extension Listener, whose calls are written into one
 * string in the order they arrive. EditorTest builds on it with a new workspace and a table of two
 * fields; its tests count rows and read the caption of the next undo. Operations need an open
 * session, so StartEditing comes before them.
 */
#include "host/application/map_application.h"

#include <gtest/gtest.h>

#include "com/answer.h"
#include "com/enumeration.h"
#include "com/events.h"
#include "com/testing/host.h"
#include "host/testing/test_map.h"
#include "idl/host_fields.h"
#include "idl/host_workspace.h"
#include "os/files.h"

namespace host {
namespace {

using com::testing::CaseFolder;
using testing::Identifier;
using testing::TestLayer;

constexpr CLSID kExtension = "{10000000-0000-0000-0000-000000000030}"_guid;

std::u16string calls;  // of the test's classes, in their order

// Listens to the document and keeps a number in it.
class Listener final : public com::Object<Listener, IHostExtension, IHostDocumentEvents, IPersistStream> {
 public:
  HRESULT get_Name(BSTR* Name) override { return com::CopyText(u"Listener", Name); }
  // Looks for the editor before anything else and fails without it, so the editor has to be there
  // when the extensions are started. The link to the document is set up last.
  HRESULT Startup(VARIANT* InitializationData) override {
    const auto application = com::Variant(*InitializationData).Object<IHostApplication>();
    com::Ref<IHostExtension> editor;
    RETURN_IF_FAILED(application->FindExtension(Identifier(CLSID_HostEditor), editor.Out()));
    if (!editor.As<IHostEditor>()) return E_FAIL;
    RETURN_IF_FAILED(application->get_Document(document_.Out()));
    return com::AdviseWeakly(document_, Unknown(), IHostDocumentEvents::iid, &cookie_);
  }
  HRESULT Shutdown() override {
    document_.Reset();
    calls += u"shutdown ";
    return S_OK;
  }
  HRESULT ActiveViewChanged() override {
    calls += u"view ";
    return S_OK;
  }
  HRESULT MapsChanged() override { return S_OK; }
  HRESULT OnContextMenu(int32_t, int32_t, VARIANT_BOOL*) override { return S_OK; }
  HRESULT NewDocument() override {
    calls += u"new ";
    return S_OK;
  }
  HRESULT OpenDocument() override {
    // Puts the loaded number into the text, so that 3 gives "open3" and shows that Load ran
    // before. One digit is all that this allows: 0 to 9.
    calls += u"open" + std::u16string(1, u'0' + number) + u" ";
    return S_OK;
  }
  HRESULT BeforeCloseDocument(VARIANT_BOOL* Cancel) override {
    *Cancel = cancels ? VARIANT_TRUE : VARIANT_FALSE;
    return S_OK;
  }
  HRESULT CloseDocument() override {
    calls += u"close ";
    return S_OK;
  }

  HRESULT GetClassID(CLSID* clsid) override { return com::Answer(kExtension, clsid); }
  // Reports no change of its own, so the document's dirty state in the tests comes from its
  // layers.
  HRESULT IsDirty() override { return S_FALSE; }
  HRESULT Load(IStream* stream) override { return com::ReadValue(stream, &number); }
  HRESULT Save(IStream* stream, bool) override { return com::WriteValue(stream, number); }
  HRESULT GetSizeMax(uint64_t* size) override { return com::Answer(2, size); }

  // Static, because the application creates the extension and the tests hold no pointer to it.
  // Both values outlast a test: cancels must be set back, or a later New would be refused.
  static inline char16_t number = 0;
  static inline bool cancels = false;

 private:
  com::Ref<IHostDocument> document_;
  uint32_t cookie_ = 0;
};

struct MapApplicationTest : ::testing::Test {
  MapApplicationTest() {
    static const com::Library library = {
        .classes = {com::Class<TestLayer>(testing::kTestLayer, u""),
                    com::Class<Listener>(kExtension, u"").In({CATID_HostMapExtensions})}};
    testing::Serve(library);
    calls.clear();
    EXPECT_EQ(application->Start(nullptr), S_OK);
  }
  ~MapApplicationTest() override { application->End(); }

  com::Ref<TestLayer> AddLayer(const char16_t* name, int32_t number) {
    const auto layer = com::Make<TestLayer>();
    layer->name = name;
    layer->number = number;
    // 99 is past the end of the list; the layer lands behind those already there, as the order in
    // Layers shows.
    EXPECT_EQ(document().map()->AddLayer(layer, 99), S_OK);
    return layer;
  }
  std::u16string Layers() {
    std::u16string names;
    int32_t count = 0;
    document().map()->get_LayerCount(&count);
    for (int32_t i = 0; i < count; ++i) {
      com::Ref<IHostLayer> layer;
      com::String name;
      VARIANT_BOOL valid = VARIANT_FALSE;
      document().map()->get_Layer(i, layer.Out());
      layer->get_Name(name.Out());
      layer->get_Valid(&valid);
      names += name.str() + (valid ? u" " : u"(broken) ");
    }
    return names;
  }
  MapDocument& document() { return application->document(); }

  com::Ref<MapApplication> application = com::Make<MapApplication>();
};

TEST_F(MapApplicationTest, DocumentsKeepLayersAndWhatExtensionsSave) {
  // Start itself makes a new document, which the extension hears as close, view, new.
  EXPECT_EQ(calls, u"close view new ");
  EXPECT_FALSE(document().IsDirty());
  AddLayer(u"Streets", 7);
  EXPECT_TRUE(document().IsDirty());
  Listener::number = 3;
  const os::Path file = CaseFolder() / u"town.map";
  ASSERT_EQ(document().Save(file), S_OK);
  EXPECT_FALSE(document().IsDirty());

  calls.clear();
  ASSERT_EQ(document().New(), S_OK);
  EXPECT_EQ(Layers(), u"");
  Listener::number = 0;
  ASSERT_EQ(document().Open(file), S_OK);
  EXPECT_EQ(Layers(), u"Streets ");
  EXPECT_EQ(calls, u"close view new close view open3 ");  // the extension has its data before "opened"
  Listener::cancels = true;
  // S_FALSE stands for a refusal, not an error, and the old layers must still be there.
  EXPECT_EQ(document().New(), S_FALSE);
  Listener::cancels = false;
  EXPECT_EQ(Layers(), u"Streets ");
}

TEST_F(MapApplicationTest, WhatCannotBeReadIsShownAsBrokenAndSavedAgain) {
  AddLayer(u"Streets", 7);
  AddLayer(u"Houses", 8);
  const os::Path file = CaseFolder() / u"town.map";
  ASSERT_EQ(document().Save(file), S_OK);
  std::string content;
  ASSERT_TRUE(os::ReadFile(file, &content).ok());
  // The class of the first layer, as a later version or a missing server would leave it.
  const std::string clsid(reinterpret_cast<const char*>(&testing::kTestLayer), sizeof(CLSID));
  // Flips one bit in the first place where the class id occurs, which leaves an id that nobody has
  // registered. The file keeps its length, so Houses behind it can still be read.
  content[content.find(clsid)] ^= 1;
  ASSERT_TRUE(os::WriteFile(file, content).ok());
  ASSERT_EQ(document().Open(file), S_OK);
  EXPECT_EQ(Layers(), u"Streets(broken) Houses ");

  const os::Path again = CaseFolder() / u"again.map";
  ASSERT_EQ(document().Save(again), S_OK);
  std::string saved;
  ASSERT_TRUE(os::ReadFile(again, &saved).ok());
  // Byte for byte: the unreadable layer is written back with its altered class id and its data.
  EXPECT_EQ(saved, content);

  ASSERT_TRUE(os::WriteFile(file, "Bring the tripod").ok());
  EXPECT_TRUE(FAILED(document().Open(file)));
  // A failed Open leaves the earlier document in place.
  EXPECT_EQ(Layers(), u"Streets(broken) Houses ");
}

// ---- editing

struct EditorTest : MapApplicationTest {
  EditorTest() {
    com::Ref<IHostWorkspaceFactory> factory;
    EXPECT_EQ(com::CreateObject(CLSID_HostLocalWorkspaceFactory, &factory), S_OK);
    EXPECT_EQ(
        factory->Create(com::String((CaseFolder() / u"town.gdb").text()).get(), nullptr, workspace.Out()),
        S_OK);
    com::Ref<IHostFields> fields;
    com::Ref<IHostField> id, name;
    com::Ref<IHostObjectClass> created;
    EXPECT_EQ(com::CreateObject(CLSID_HostFields, &fields), S_OK);
    EXPECT_EQ(com::CreateObject(CLSID_HostField, &id), S_OK);
    const auto edit = id.As<IHostFieldEdit>();
    EXPECT_EQ(edit->put_Name(com::String(u"ID").get()), S_OK);
    EXPECT_EQ(edit->put_Type(hostFieldOID), S_OK);
    EXPECT_EQ(com::CreateObject(CLSID_HostField, &name), S_OK);
    EXPECT_EQ(name.As<IHostFieldEdit>()->put_Name(com::String(u"Name").get()), S_OK);
    EXPECT_EQ(name.As<IHostFieldEdit>()->put_Type(hostFieldString), S_OK);
    EXPECT_EQ(fields.As<IHostFieldsEdit>()->AddField(id), S_OK);
    EXPECT_EQ(fields.As<IHostFieldsEdit>()->AddField(name), S_OK);
    const auto features = workspace.As<IHostFeatureWorkspace>();
    EXPECT_EQ(
        features->CreateTable(com::String(u"Trees").get(), fields, nullptr, nullptr, nullptr, created.Out()),
        S_OK);
    table = created.As<IHostTable>();
    EXPECT_TRUE(table);
  }

  int Rows() {
    // Starts at -1, so that a failed call can't pass for an empty table.
    int32_t count = -1;
    EXPECT_EQ(table->RowCount(nullptr, &count), S_OK);
    return count;
  }
  void AddRow() {
    com::Ref<IHostRow> row;
    ASSERT_EQ(table->CreateRow(row.Out()), S_OK);
    ASSERT_EQ(row->Store(), S_OK);
  }
  std::u16string ToUndo() {
    com::Ref<IHostOperation> next;
    com::String text;
    // Leaves next null when there is nothing to undo, which gives an empty text.
    document().operations().get_UndoOperation(next.Out());
    if (next) next->get_MenuString(text.Out());
    return text.str();
  }
  HostEditor& editor() { return application->editor(); }

  com::Ref<IHostWorkspace> workspace;
  com::Ref<IHostTable> table;
  // Stands for a second owner of operations besides the plain StartOperation; Start and Stop get
  // the same object.
  com::Ref<com::EnumerationOf<IHostEnumLayer, IHostLayer>> sketch =
      com::Make<com::EnumerationOf<IHostEnumLayer, IHostLayer>>(
          std::vector<com::Ref<IHostLayer>>());  // any object
};

TEST_F(EditorTest, AnOperationOfTwoOwnersIsUndoneInOneStep) {
  EXPECT_EQ(editor().StartOperation(), E_UNEXPECTED);
  ASSERT_EQ(editor().StartEditing(workspace), S_OK);
  EXPECT_EQ(editor().Start(sketch), S_OK);
  EXPECT_EQ(editor().StartOperation(), S_OK);
  AddRow();
  AddRow();
  EXPECT_EQ(editor().Stop(sketch, com::String(u"Plant trees").get()), S_OK);
  // The sketch has stopped, but StartOperation is still open, so there is no step yet.
  // StopOperation closes the last owner, brings no caption, and the one given to Stop is used.
  EXPECT_EQ(ToUndo(), u"");
  EXPECT_EQ(editor().StopOperation(nullptr), S_OK);
  EXPECT_EQ(ToUndo(), u"Plant trees");
  EXPECT_EQ(document().operations().Undo(), S_OK);
  EXPECT_EQ(Rows(), 0);
  EXPECT_EQ(ToUndo(), u"");
  EXPECT_EQ(document().operations().Redo(), S_OK);
  EXPECT_EQ(Rows(), 2);

  EXPECT_EQ(editor().Start(sketch), S_OK);
  EXPECT_EQ(editor().StartOperation(), S_OK);
  AddRow();
  EXPECT_EQ(editor().AbortOperation(), S_OK);
  // The abort has ended the operation for both owners: the other one gets S_FALSE and its caption
  // is dropped.
  EXPECT_EQ(editor().Stop(sketch, com::String(u"Plant more").get()), S_FALSE);
  EXPECT_EQ(Rows(), 2);
  EXPECT_EQ(ToUndo(), u"Plant trees");
  EXPECT_EQ(editor().StopEditing(VARIANT_FALSE), S_OK);
  // Ending without saving takes back the step that was already done, from 2 rows to 0, and empties
  // the undo list.
  EXPECT_EQ(Rows(), 0);
  EXPECT_EQ(ToUndo(), u"");
}

// Stores that fail take their own transaction back. What was stored before must still go with the operation.
TEST_F(EditorTest, OperationsOutlastAFailedStore) {
  ASSERT_EQ(editor().StartEditing(workspace), S_OK);
  const auto transactions = workspace.As<IHostWorkspaceEditOperation>();
  EXPECT_EQ(editor().StartOperation(), S_OK);
  AddRow();
  ASSERT_EQ(transactions->StartTransaction(), S_OK);
  AddRow();
  ASSERT_EQ(transactions->AbortTransaction(), S_OK);
  // Two rows were stored; the inner transaction took back the second, and AbortOperation then
  // takes the first. The last StartOperation shows that none was left open.
  EXPECT_EQ(Rows(), 1);
  EXPECT_EQ(editor().AbortOperation(), S_OK);
  EXPECT_EQ(Rows(), 0);
  EXPECT_EQ(editor().StartOperation(), S_OK);
}

// Commands of the servers open operations on the workspace itself.
TEST_F(EditorTest, OperationsOfOthersAreUndoneToo) {
  ASSERT_EQ(editor().StartEditing(workspace), S_OK);
  const auto edit = workspace.As<IHostWorkspaceEdit>();
  for (int i = 0; i < 2; ++i) {
    ASSERT_EQ(edit->StartEditOperation(), S_OK);
    AddRow();
    ASSERT_EQ(edit->StopEditOperation(), S_OK);
  }
  // These operations bring no caption, so a general one is shown.
  EXPECT_EQ(ToUndo(), u"Edit survey data");
  ASSERT_EQ(edit->StartEditOperation(), S_OK);
  EXPECT_EQ(edit->StopEditOperation(), S_FALSE);  // nothing changed: no step
  ASSERT_EQ(edit->UndoEditOperation(), S_OK);     // past the list
  // Undone at the workspace, 2 rows become 1, and the document's list must have noticed: one more
  // undo gives 0, the next finds nothing.
  EXPECT_EQ(Rows(), 1);
  EXPECT_EQ(document().operations().Undo(), S_OK);
  EXPECT_EQ(Rows(), 0);
  EXPECT_EQ(document().operations().Undo(), S_FALSE);
  EXPECT_EQ(document().operations().Redo(), S_OK);
  // Saving keeps the session open but ends what can be undone, so the row that Redo brought back
  // survives StopEditing without saving.
  EXPECT_EQ(editor().SaveEdits(), S_OK);
  EXPECT_TRUE(editor().editing());
  EXPECT_EQ(ToUndo(), u"");
  EXPECT_EQ(editor().StopEditing(VARIANT_FALSE), S_OK);
  EXPECT_EQ(Rows(), 1);
}

}  // namespace
}  // namespace host
