#include "exchange_merger/given_setups.h"

#include "common/packages/find_class.h"
#include "common/values/values.h"
#include "idl/exchange_merger.h"
#include "idl/stationwork.h"
#include "os/numbers.h"

namespace exchange {
namespace {

constexpr int32_t kStation = 1;  // the role of points that were measured from
constexpr std::size_t kLongestRemark = 48, kLongestSetupRemark = 255;

HRESULT PutRemark(MergeRun* run, std::u16string_view text, std::size_t longest, ITacmoObjectInfo* info) {
  if (text.empty()) return S_OK;
  if (text.size() > longest) {
    run->Warn(u"The remark \"" + std::u16string(text) + u"\" is cut to " + os::Digits(longest) +
              u" characters.");
  }
  return info->put_Comment(com::String(text.substr(0, longest)).get());
}

HRESULT MakeSetup(MergeRun* run, ICompositeMeasurementClass* setups, const com::Ref<IDXDataObject>& given,
                  GivenSetup* setup) {
  com::Ref<ICompositeMeasurement> made;
  com::String remark;
  RETURN_IF_FAILED(setups->NewCompositeMeasurement(run->survey, made.Out()));
  const auto info = made.As<ITacmoObjectInfo>();
  RETURN_IF_FAILED(made.As<IInstrumentSetup>()->Assign(given.As<IInstrumentSetup>()));
  RETURN_IF_FAILED(info->put_Date(ReadDate(given, voskSurveyTacmoSetupDate)));
  RETURN_IF_FAILED(given.As<ITacmoObjectInfo>()->get_Comment(remark.Out()));
  setup->made = made;
  setup->readings.height = ReadHeight(made);
  return PutRemark(run, remark, kLongestSetupRemark, info);
}

HRESULT MakeSight(MergeRun* run, ISimpleMeasurementClass* sights, const com::Ref<IDXDataObject>& given,
                  GivenSight* sight) {
  com::Ref<ISimpleMeasurement> made;
  com::Variant remark;
  RETURN_IF_FAILED(sights->NewSimpleMeasurement(run->survey, made.Out()));
  const auto info = made.As<ITacmoObjectInfo>();
  RETURN_IF_FAILED(made.As<IPolarMeasurement>()->Assign(given.As<IPolarMeasurement>()));
  RETURN_IF_FAILED(made.As<ITacmoMeasurementOffset>()->Assign(given.As<ITacmoMeasurementOffset>()));
  for (int32_t field = voskSurveyTacmoMeasurementInclinationCross; field < voskSurveyTacmoMeasurementOffsetUp;
       ++field) {
    com::Variant value;
    RETURN_IF_FAILED(given->get_Value(field, value.Out()));
    if (!common::IsMissing(value)) RETURN_IF_FAILED(made->put_Value(field, value));
  }
  RETURN_IF_FAILED(info->put_Date(ReadDate(given, voskSurveyTacmoMeasurementDate)));
  RETURN_IF_FAILED(given->get_Value(voskSurveyTacmoMeasurementComment, remark.Out()));
  sight->made = made;
  return PutRemark(run, remark.Text(), kLongestRemark, info);
}

// Codes may say after the file's own records which setup it was.
HRESULT ReadParents(IDXDataObject* given, const std::unordered_map<IDXDataObject*, GivenSetup*>& setups,
                    GivenSight* sight) {
  RETURN_IF_FAILED(ForEachParent(given, [&](const com::Ref<IDXDataObject>& parent, int32_t role) {
    if (const auto setup = setups.find(parent); setup != setups.end()) {
      sight->setup = setup->second;
    } else if (role == kStation) {
      sight->station = parent;
    } else if (!sight->target) {
      sight->target = parent;
    }
  }));
  if (sight->setup) sight->station = sight->setup->station;
  return S_OK;
}

}  // namespace

HRESULT GivenSetups::Read(MergeRun* run, PointMerge* points) {
  const auto setupClass =
      common::FindPackageClass<voskSurveySOCompositeMeasurement, CLSID_TacmoSetupClass>(run->dataset)
          .As<ICompositeMeasurementClass>();
  const auto sightClass =
      common::FindPackageClass<voskSurveySOSimpleMeasurement, CLSID_TacmoMeasurementClass>(run->dataset)
          .As<ISimpleMeasurementClass>();
  std::unordered_map<IDXDataObject*, GivenSetup*> known;
  std::vector<std::u16string> alone, remarked;  // targets without a setup, and of remarks alone
  RETURN_IF_FAILED(ForEachObject<IKVTacmoSetupDataSet>(
      run->container, voskSurveyCompositeMeasurementObject,
      [&](IDXDataObjectSet*, const com::Ref<IDXDataObject>& object) -> HRESULT {
        GivenSetup& setup = setups.emplace_back();
        known.emplace(object, &setup);
        RETURN_IF_FAILED(ForEachParent(object, [&](const com::Ref<IDXDataObject>& parent, int32_t role) {
          if (role == kStation) setup.station = parent;
        }));
        return setupClass ? MakeSetup(run, setupClass, object, &setup) : S_OK;
      }));
  RETURN_IF_FAILED(ForEachObject<IKVTacmoMeasurementDataSet>(
      run->container, voskSurveyMeasurementObject,
      [&](IDXDataObjectSet*, const com::Ref<IDXDataObject>& object) -> HRESULT {
        GivenSight sight;
        int32_t target = kLost;
        RETURN_IF_FAILED(ReadParents(object, known, &sight));
        if (ReadSight(object, kLost).values == SightReadings().values) {  // a rod height or a remark alone
          com::Variant remark;
          RETURN_IF_FAILED(object->get_Value(voskSurveyTacmoMeasurementComment, remark.Out()));
          if (!remark.Text().empty()) remarked.push_back(NameOf(sight.target));
          return S_OK;
        }
        if (sightClass) RETURN_IF_FAILED(MakeSight(run, sightClass, object, &sight));
        RETURN_IF_FAILED(points->FindId(sight.target, &target));
        sights.push_back(sight);
        if (sight.setup && target != kLost) {
          sight.setup->sights.push_back(&sights.back());
          sight.setup->readings.sights.push_back(ReadSight(sight.made, target));
        }
        if (!sight.setup) alone.push_back(NameOf(sight.target));
        return run->GoOn();
      }));
  for (std::size_t i = 0; i + 1 < setups.size(); ++i) {
    // Entered again before the first sight, perhaps with another height.
    if (setups[i].sights.empty() && setups[i].station.get() == setups[i + 1].station.get())
      setups[i].made.Reset();
  }
  if (!setupClass && !setups.empty()) run->Refuse(u"This survey dataset has no total-station setups.");
  if (!sightClass && !sights.empty()) run->Refuse(u"This survey dataset has no total-station measurements.");
  if (!alone.empty()) {
    run->Warn(u"The file names no station for measurements to " + ListNames(alone) +
              u". They belong to no setup, so nothing can be computed from them.");
  }
  if (!remarked.empty()) {
    run->log.Information(u"Survey points have no remarks. Those of " + ListNames(remarked) +
                         u" are left out.");
  }
  return S_OK;
}

}  // namespace exchange
