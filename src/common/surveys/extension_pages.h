// What packages add to the sheets of surveys: their extensions as objects, and their pages.
#pragma once

#include <vector>

#include "com/ref.h"
#include "idl/fieldstore.h"
#include "idl/sheetbox.h"

namespace common {

using SurveyExtensions = std::vector<com::Ref<IUnknown>>;

// The extensions of a survey.
SurveyExtensions ExtensionsOf(ISurveyExtensionManager* manager);
// New ones of the same classes, for a survey that is yet to be created: those of the dataset keep what was
// edited last.
SurveyExtensions NewExtensions(ISurveyExtensionManager* manager);

// Pages that belong to no package in particular come first, then those of each package in their order. A page
// that tells what it applies to shows only when there is such an extension.
HRESULT AppendExtensionPages(IPropertyDlg* sheet, const SurveyExtensions& extensions, bool readOnly);

// The survey's own extensions take over what pages have edited in others.
void CopyExtensions(const SurveyExtensions& edited, ISurvey* survey);

// The extensions that a survey's sheet shows. The survey may get others meanwhile: it reads them anew when
// somebody else has changed them, and when it couldn't be stored.
class ShownExtensions {
 public:
  explicit ShownExtensions(com::Ref<ISurvey> survey);
  const SurveyExtensions& all() const { return all_; }
  // Since the sheet opened or `Keep`. Fails (`com::Failure`) when others have changed the same extension
  // since: pages store all that they show.
  void TakeOverChanges();
  void Keep();    // they are stored
  void GiveUp();  // they can't be: what pages have written since must not look as if it were

 private:
  com::Ref<ISurvey> survey_;
  SurveyExtensions all_;
  std::vector<std::vector<std::byte>> stored_;
};

}  // namespace common
