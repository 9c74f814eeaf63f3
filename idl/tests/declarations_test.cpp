#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <map>
#include <sstream>

#include "com/text.h"
#include "idl/gridworks.h"
#include "idl/kitlib.h"
#include "idl/transferlib.h"
#include "os/registry.h"

namespace {

// Interfaces that the system knows by two names are aliases in C++, so an identifier stands in one place.
TEST(Declarations, IdentifiersAreUnique) {
  const auto folder = std::filesystem::path(TEST_DATA).parent_path().parent_path();
  std::map<std::string, std::string> seen;
  for (const auto& file : std::filesystem::directory_iterator(folder)) {
    if (file.path().extension() != ".h") continue;
    std::ostringstream text;
    text << std::ifstream(file.path()).rdbuf();
    const std::string content = text.str();
    for (std::size_t end = content.find("}\"_guid"); end != std::string::npos;
         end = content.find("}\"_guid", end + 1)) {
      const std::string guid = content.substr(end - 36, 36);
      const std::string place = file.path().filename().string() + ":" + std::to_string(end);
      const auto [found, isNew] = seen.emplace(guid, place);
      EXPECT_TRUE(isNew) << guid << " in " << found->second << " and " << place;
    }
  }
  EXPECT_GT(seen.size(), 400u);
}

// Streams, tables and other programs hold these numbers.
TEST(Declarations, StoredNumbers) {
  static_assert(sizeof(voskSurveyObjectType) == 4 && sizeof(VARIANT_BOOL) == 2);
  EXPECT_EQ(voskSurveyAllRoles, -1);
  EXPECT_EQ(voskSurveyRoleDomainMax, 32767);
  EXPECT_EQ(voskSurveySRLengthUSSurveyFoot, 23);
  EXPECT_EQ(voskSurveySRCustom, 1000);
  EXPECT_EQ(voskSurveySFCount, 17);
  EXPECT_EQ(static_cast<uint32_t>(E_SDB_RELATIONS), 0x80040211u);
  EXPECT_EQ(static_cast<uint32_t>(E_SCOMP_INCOMPLETE), 0x80040400u);
  EXPECT_EQ(voskSurveyCOGOTraverseResults, 11);
  EXPECT_EQ(DISPID_IUltraGrid_GetTextExtent, 72);
}

// What programs create and ask for comes with its library's header.
static_assert(IUnitbaseDef::iid != GUID_NULL && IComputationNetworkAnalyst::iid != GUID_NULL &&
              CLSID_SurveyLayerProjectsPP != GUID_NULL && IPivoraFeatureOpCodeDef::iid != GUID_NULL &&
              IGeodimeterUnitDefinition::iid != GUID_NULL && CLSID_WordportName != GUID_NULL);

TEST(Declarations, ObjectLibrariesAreRegistered) {
  const os::RegistryKey libraries(HKEY_CLASSES_ROOT, u"TypeLib");
  for (const GUID& libid : {LIBID_voskSurveyExtLib, LIBID_voskSurveyDataExLib, LIBID_voskSurveyPkgsLib}) {
    const os::RegistryKey record = libraries / com::GuidText(libid) / u"1.0";
    EXPECT_TRUE(record.Text().value_or(u"").starts_with(u"Vosk Benchwise "));
  }
}

}  // namespace
