#include "host/application/application.h"

#include <iostream>

#include "com/result.h"
#include "host/application/failure.h"
#include "os/text.h"

namespace host {

ApplicationParts::ApplicationParts(IUnknown* application, std::u16string_view product)
    : settings(os::RegistryKey(HKEY_CURRENT_USER, u"Software\\Vosk") / product),
      extensions(settings / u"Extensions"),
      pool(application),
      bars(com::Make<CommandBars>(&pool)) {}

void ApplicationParts::OpenCommands(const CATID& category) {
  pool.Open();
  bars->Load(category);
}

void ApplicationParts::CloseCommands() {
  tool.Deactivate();
  tool.Put(nullptr);
  bars->Close();
  pool.Close();
}

HRESULT ApplicationParts::PutTool(IHostFrameworkFacet* item) {
  const HRESULT result = tool.Put(item);
  if (shell) shell->ToolChanged();
  return result;
}

HRESULT ApplicationParts::Run(IHostFrameworkFacet* item) {
  com::Ref<IHostCommand> command;
  RETURN_IF_FAILED(item->get_Command(command.Out()));
  if (!command) return E_INVALIDARG;
  if (shell) shell->ShowMessage({});  // what the last one told, which an undo may have taken back
  const HRESULT result =
      command.As<IHostTool>() ? PutTool(item) : com::Guard([&] { return command->OnClick(); });
  if (FAILED(result) && shell) {
    std::u16string caption = TextOf(command, &IHostCommand::get_Caption);
    std::erase(caption, u'&');
    caption = caption.substr(0, caption.find(u'\t'));  // its key stands behind
    if (caption.ends_with(u"...")) caption.resize(caption.size() - 3);
    shell->ShowMessage(caption + u": " + FailureText(result));
  }
  return result;
}

void ApplicationParts::Report(std::u16string_view text) {
  if (shell) {
    shell->Report(text);
  } else {
    std::cerr << os::ToUtf8(text) << '\n';
  }
}

}  // namespace host
