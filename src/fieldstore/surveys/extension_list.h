// The survey extensions of a dataset or of one of its surveys. A survey initialises its own and stores them
// in SDB_ExtensionData:
//
//   int32   number of extensions, and for each
//   text    its class id, as com::TextForm::kCharacters
//   ...     what it saved, without a length
//
// Without the class of an extension nobody can tell where its data ends. From there on everything is kept as
// it is, and stored behind the others.
#pragma once

#include <string>
#include <vector>

#include "com/ref.h"
#include "idl/fieldstore.h"

struct IStream;

namespace fieldstore {

class ExtensionList {
 public:
  HRESULT Load(IStream* stored, ISurveyHelper* helper);
  HRESULT Save(IStream* stream);
  // Not while data of an extension that is here stands among what couldn't be read: its new data would hide
  // that.
  bool CanBeSaved() const;

  // Creates an extension that isn't here yet. One whose class is missing is passed over, and with `toSave`
  // one that can't be saved: it would keep the others from it. `helper` null: it isn't initialised.
  HRESULT Add(std::u16string_view classText, ISurveyHelper* helper, bool toSave);
  void Shutdown();

  HRESULT Count(int32_t* count) const;
  HRESULT At(int32_t index, ISurveyExtension** extension) const;
  ISurveyExtension* Find(const CLSID& clsid) const;  // lent, null when it isn't here

 private:
  struct Entry {
    CLSID clsid;
    com::Ref<ISurveyExtension> extension;
  };
  static bool LoadEntry(IStream* stored, Entry* entry);

  std::vector<Entry> entries_;
  std::vector<std::byte> unread_;
  int32_t unreadCount_ = 0;
};

// A class id in braces or a ProgID; zero when it names no class.
CLSID ClassOfText(std::u16string_view text);

}  // namespace fieldstore
