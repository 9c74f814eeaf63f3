#include "os/installer.h"
#include "setupaid/actions.h"
#include "ui/dialogs/dialog.h"

using setupaid::Variables;

int32_t DoIHaveWinInetAccess(SetupRecord*) { return 1; }

int32_t AttemptConnect(SetupRecord* record) {
  if (os::IsOnline()) return 0;
  Variables(record).Set(u"ERRORMESSAGE", u"Failed to connect to the Internet.");
  return 1;
}

int32_t AutoDisconnect(SetupRecord*) { return 0; }

void CanonicalizeUrl(SetupRecord* record) {
  Variables variables(record);
  const std::u16string plain = variables.Get(u"HTTP") + u"://" + variables.Get(u"HTTPSERVER") + u"/" +
                               variables.Get(u"HTTPBIN") + variables.Get(u"HTTPMETHOD") + u"?" +
                               variables.Parameter();
  setupaid::Debug(u"CanonicalizeURL (Before): URL: " + plain + u"\n");
  std::u16string url;
  for (const char16_t character : plain) {
    if (character == u' ') {
      url += u"%20";
    } else {
      url += character;
    }
  }
  const std::u16string after = u"CanonicalizeURL (After): URL: " + url + u"\n";
  setupaid::Debug(after);
  if (variables.Get(u"DEBUGINFO").find(u'B') != std::u16string::npos) {
    ui::MessageBox(0, after, u"Encoded URL");
  }
  variables.Set(u"URL", url);
}
