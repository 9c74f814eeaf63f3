#include "host/application/map_application.h"

#include "os/process.h"

namespace host {

MapApplication::MapApplication() : Application(u"Corvane") {}
MapApplication::~MapApplication() = default;

HRESULT MapApplication::Start(Shell* shell) {
  (void)os::SetProcessName(u"Corvane.exe");
  parts().shell = shell;
  RETURN_IF_FAILED(com::Create(&document_, &parts()));
  RETURN_IF_FAILED(com::Create(&editor_, static_cast<IHostApplication*>(this), document_.get(),
                               parts().settings / u"Editor extensions"));
  document_->SaveWith([this] { return Participants(); });
  document_->OnMapChanged([this] { editor_->MapChanged(); });
  return com::Guard([&] {
    std::u16string failures;
    auto report = [&](const std::u16string& failure) { failures += u"\n\u2013 " + failure; };
    editor_->StartExtensions(report);
    parts().extensions.Start(CATID_HostMapExtensions, Unknown(), report);
    parts().OpenCommands(CATID_HostMapBars);
    parts().bars->SetView(shell);
    document_->New();
    if (!failures.empty()) parts().Report(u"Some extensions can't be used:\n" + failures);
  });
}

void MapApplication::End() {
  if (!document_) return;
  if (editor_ && editor_->editing()) editor_->StopEditing(VARIANT_FALSE);
  parts().CloseCommands();
  document_->Close();
  parts().extensions.Shutdown();
  if (editor_) editor_->Shutdown();
  editor_.Reset();
  document_.Reset();
  parts().shell = nullptr;
}

com::Ref<IHostExtension> MapApplication::ExtensionOf(const CLSID& clsid) {
  if (clsid == CLSID_HostEditor) return editor_;
  return parts().extensions.Find(clsid);
}

HRESULT MapApplication::get_Display(IHostScreenDisplay** Display) {
  if (!Display) return E_POINTER;
  *Display = nullptr;
  const auto view = document_ ? document_->map().As<IHostMapView>() : nullptr;
  return view ? view->get_ScreenDisplay(Display) : S_OK;
}

std::vector<MapDocument::Participant> MapApplication::Participants() {
  std::vector<MapDocument::Participant> participants;
  for (const ExtensionList::Member& member : parts().extensions.members())
    participants.push_back({RecordKind::kExtension, member.clsid, member.extension});
  for (const ExtensionList::Member& member : editor_->extensions().members())
    participants.push_back({RecordKind::kEditorExtension, member.clsid, member.extension});
  return participants;
}

}  // namespace host
