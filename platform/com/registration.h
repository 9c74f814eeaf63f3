// What a registered library leaves in HKEY_CLASSES_ROOT:
//
//   Fieldstore.SurveyName.1             Fieldstore.SurveyName
//     CLSID                             {4DB92A4D-...}
//   Fieldstore.SurveyName               Fieldstore.SurveyName
//     CLSID, CurVer                     {4DB92A4D-...}, Fieldstore.SurveyName.1
//   CLSID\{4DB92A4D-...}                Fieldstore.SurveyName
//     ProgID, VersionIndependentProgID
//     InprocServer32                    the library's file; ThreadingModel = Apartment
//     TypeLib                           {C3904595-...}
//     Implemented Categories\{...}
//     Control, Insertable, Programmable, ToolboxBitmap32, MiscStatus, Version     controls
//   TypeLib\{C3904595-...}\1.0          Vosk Benchwise Fieldstore
//     0\linux, HELPDIR                  the library's file, its folder
#pragma once

#include "com/result.h"
#include "com/text.h"
#include "os/registry.h"

namespace com {

inline os::RegistryKey ClassKey(const CLSID& clsid) {
  return os::RegistryKey(HKEY_CLASSES_ROOT, u"CLSID") / GuidText(clsid);
}

}  // namespace com
