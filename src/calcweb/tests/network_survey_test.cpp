#include "calcweb/testing/network_test.h"

namespace calcweb {
namespace {

struct NetworkSurveyTest : NetworkTest {
  std::u16string Name() {
    Ref<ISurvey> found;
    String name;
    EXPECT_EQ(network->get_NetworkSurvey(found.Out()), S_OK);
    if (found) found->GetName(name.Out());
    return name.str();
  }
  Ref<IStream> Saved() {
    const Ref<IStream> stream = com::NewMemoryStream();
    EXPECT_EQ(stored->Save(stream, false), S_OK);
    EXPECT_EQ(stream->Seek(0, STREAM_SEEK_SET, nullptr), S_OK);
    return stream;
  }
  Ref<IPersistStream> stored = network.As<IPersistStream>();
};

TEST_F(NetworkSurveyTest, FollowsTheMap) {
  EXPECT_EQ(Name(), u"Roads");
  const auto bridges = NewSurvey(u"Bridges");
  ASSERT_EQ(network->putref_NetworkSurvey(bridges), S_OK);
  EXPECT_EQ(application->document().map()->DeleteLayer(layer), S_OK);
  EXPECT_EQ(Name(), u"");
  EXPECT_EQ(application->document().map()->AddLayer(layer, 0), S_OK);
  EXPECT_EQ(Name(), u"Roads");
}

TEST_F(NetworkSurveyTest, IsKeptInTheDocument) {
  NewSurvey(u"Bridges");
  const auto tunnels = NewSurvey(u"Tunnels");
  ASSERT_EQ(network->putref_NetworkSurvey(tunnels), S_OK);
  EXPECT_EQ(network->SetComputeDependent(voskSurveyComputationInfoIncomplete, VARIANT_TRUE), S_OK);
  EXPECT_EQ(network->SetComputeDependent(voskSurveyComputationInfoCorrect, VARIANT_FALSE), E_INVALIDARG);
  const Ref<IStream> document = Saved();
  ASSERT_EQ(application->document().New(), S_OK);
  EXPECT_EQ(Name(), u"");

  std::vector<std::byte> content;
  EXPECT_EQ(network->SetComputeDependent(voskSurveyComputationInfoIncomplete, VARIANT_FALSE), S_OK);
  EXPECT_EQ(com::ReadAll(Saved(), &content), S_OK);
  std::vector<int> expected = {1, 0};
  expected.resize(14, 0xFF);
  expected.resize(18, 0);
  for (const int number : {300, 300, 600, 600, 80, 80, 160}) {
    expected.insert(expected.end(), {number & 0xFF, number >> 8, 0, 0});
  }
  EXPECT_EQ(std::vector<int>(reinterpret_cast<uint8_t*>(content.data()),
                             reinterpret_cast<uint8_t*>(content.data()) + content.size()),
            expected);

  EXPECT_EQ(application->document().map()->AddLayer(layer, 0), S_OK);
  EXPECT_EQ(Name(), u"Roads");
  ASSERT_EQ(stored->Load(document), S_OK);
  EXPECT_EQ(Name(), u"Tunnels");
  VARIANT_BOOL computed = VARIANT_FALSE;
  EXPECT_EQ(network->ComputeDependent(voskSurveyComputationInfoIncomplete, &computed), S_OK);
  EXPECT_TRUE(computed);
}

}  // namespace
}  // namespace calcweb
