/*
 * Keeps one unit for lengths and one for angles in the registry of the machine, written and read
 * back as objects.
 */
#include "jobport/last_units.h"

#include "com/module.h"
#include "common/registry_values.h"

namespace jobport {
namespace {

os::RegistryKey SettingsKey() {
  return os::RegistryKey(HKEY_LOCAL_MACHINE,
                         u"Software\\Vosk\\Kelvar\\DataExchange\\Geodimeter\\ImportSettings");
}

// Types other than angles share the distance value.
std::u16string_view ValueName(voskSurveyUOMType type) {
  return type == voskSurveyUOMAngle ? u"Previous Angle Unit" : u"Previous Distance Unit";
}

}  // namespace

com::Ref<IUnitbase> LastUnit(voskSurveyUOMType type) {
  com::Ref<IUnitbase> unit;
  const bool known = SettingsKey().Binary(ValueName(type)) &&
                     SUCCEEDED(com::CreateObject(CLSID_Unitbase, &unit)) &&
                     common::RegReadObject(SettingsKey(), ValueName(type), unit);
  // Reading can fail after the object was made, so the pointer alone doesn't tell whether it holds
  // a unit.
  return known ? unit : nullptr;
}

void RememberUnit(voskSurveyUOMType type, IUnitbase* unit) {
  common::RegWriteObject(SettingsKey(), ValueName(type), unit);
}

}  // namespace jobport
