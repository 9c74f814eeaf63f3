// The map editor with a survey of computations: each places a point from the one before.
#pragma once

#include "calcweb/network_extension.h"
#include "common/editing/testing/survey_editor.h"
#include "linework/testing/cogo_dataset.h"

namespace calcweb {

using namespace package_testing;

struct NetworkTest : CogoDataset, editor_testing::RunningEditor {
  explicit NetworkTest(const Ref<IHostWorkspace>& in = NewWorkspace())
      : CogoDataset(26943, in), RunningEditor(WithOwnServer(dataset)) {
    network = Extension<IComputationNetworkAnalyst>(CLSID_Benchwise);
  }
  // The class of this program instead of the server's, to look into it.
  static const Ref<ISurveyDataset>& WithOwnServer(const Ref<ISurveyDataset>& dataset) {
    static const com::Library own = {.classes = {com::Class<NetworkExtension>(CLSID_Benchwise, u"")}};
    com::OfferClasses(own);
    return dataset;
  }
  NetworkExtension& benchwise() { return static_cast<NetworkExtension&>(*network); }

  // Not computed yet; without a length it is incomplete.
  Ref<ICOGODirDist> Place(const Ref<IKVPoint>& from, const Ref<IKVPoint>& to, double length = 100) {
    const auto computation = NewComputation<ICOGODirDist>(u"COGO_DirDist");
    EXPECT_EQ(computation->put_DirectionDistance(Measure(from, to, 100, length)), S_OK);
    EXPECT_EQ(computation.As<ISurveyObject>()->Store(), S_OK);
    return computation;
  }
  void Click(const CLSID& clsid) {
    const auto command = New<IHostCommand>(clsid);
    VARIANT_BOOL enabled = VARIANT_FALSE;
    ASSERT_EQ(command->OnCreate(application->Unknown()), S_OK);
    ASSERT_EQ(command->get_Enabled(&enabled), S_OK);
    ASSERT_TRUE(enabled);
    EXPECT_EQ(command->OnClick(), S_OK);
  }
  // "text [picture]", a line for each.
  std::string Lines() {
    std::string lines;
    for (const LogLine& line : benchwise().log().lines()) {
      lines += os::ToUtf8(line.text);
      if (line.picture) lines += " [" + std::to_string(line.picture) + "]";
      lines += '\n';
    }
    return lines;
  }

  Ref<IComputationNetworkAnalyst> network;
};

}  // namespace calcweb
