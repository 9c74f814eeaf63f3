// The survey extensions of a dataset or of one of its surveys. A survey initialises its own and stores them
// in SDB_ExtensionData:
//
//   int32   number of extensions, and for each
//   text    its class id, as com::TextForm::kCharacters
//   ...     what it saved, without a length
//
// Without the class of an extension nobody can tell where its data ends, so all that follows stays unread.
#pragma once

#include <string>
#include <vector>

#include "com/ref.h"
#include "idl/fieldstore.h"

struct IStream;

class ExtensionList {
 public:
  HRESULT Load(IStream* stored, ISurveyHelper* helper);
  HRESULT Save(IStream* stream);
  // Whether stored data is still unread; saving would lose it.
  bool incomplete() const { return incomplete_; }

  // Creates an extension that isn't here yet. One whose class is missing is passed over. `helper` null: it
  // isn't initialised.
  HRESULT Add(std::u16string_view classText, ISurveyHelper* helper);
  void Shutdown();

  HRESULT Count(int32_t* count) const;
  HRESULT At(int32_t index, ISurveyExtension** extension) const;
  ISurveyExtension* Find(const CLSID& clsid) const;  // lent, null when it isn't here

 private:
  struct Entry {
    CLSID clsid;
    com::Ref<ISurveyExtension> extension;
  };
  std::vector<Entry> entries_;
  bool incomplete_ = false;
};

// A class id in braces or a ProgID; zero when it names no class.
CLSID ClassOfText(std::u16string_view text);
