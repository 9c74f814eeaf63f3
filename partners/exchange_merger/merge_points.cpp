#include "exchange_merger/merge_points.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "com/module.h"
#include "common/editing/edit_bracket.h"
#include "common/map/ground_measure.h"
#include "common/objects/survey_search.h"
#include "common/packages/find_class.h"
#include "common/packages/point_prefix.h"
#include "common/points/points_in_bounds.h"
#include "common/values/coordinate_mean.h"
#include "exchange_merger/sets/set_fields.h"
#include "os/numbers.h"
#include "os/text.h"

namespace exchange {
namespace {

constexpr std::size_t kBatch = 5000;  // objects that are in memory at a time

std::u16string Quoted(std::u16string_view name) { return u'"' + std::u16string(name) + u'"'; }

// The coordinates that the point has, changes included; the new ones excepted.
std::vector<com::Ref<IKVCoordinate>> CoordinatesOf(ISurveyPoint* point,
                                                   const std::vector<com::Ref<ICoordinate>>& except) {
  std::vector<com::Ref<IKVCoordinate>> found;
  com::Ref<IEnumSurveyObject> objects;
  const auto relations = com::Query<IRelsEdit>(point);
  if (!relations ||
      FAILED(relations->get_ModRelObjects(voskSurveySOCoordinate, voskSurveyAllRoles, objects.Out())) ||
      !objects) {
    return found;
  }
  for (com::Ref<ISurveyObject> next; objects->Next(next.Out()) == S_OK && next;) {
    int32_t id = -1;
    next->get_ID(&id);
    const bool isNew = std::ranges::any_of(except, [id](const com::Ref<ICoordinate>& coordinate) {
      int32_t other = -1;
      return SUCCEEDED(coordinate->get_ID(&other)) && other == id;
    });
    if (const auto coordinate = next.As<IKVCoordinate>(); coordinate && !isNew) found.push_back(coordinate);
  }
  return found;
}

// Files round: "553236.784" and "553236.7837" are the stored 553236.783685 again, and degrees have up to nine
// decimals. What they leave out says nothing new.
bool IsRounded(const std::optional<double>& given, const std::optional<double>& stored) {
  if (!given || !stored) return !given;
  if (*given == *stored) return true;
  return std::ranges::any_of(std::array{1e3, 1e4, 1e5, 1e6, 1e7, 1e8, 1e9}, [&](double scale) {
    const double digits = *given * scale;
    const double tiny = std::max(1e-3, std::fabs(digits) * 1e-15);
    return std::fabs(digits - std::round(digits)) < tiny && std::fabs(digits - *stored * scale) < 0.5 + tiny;
  });
}

// A height of 0 beside a position is what many files have for none.
bool IsRounded(ISurveyCoordinate* given, const common::CoordinateValues& stored) {
  common::CoordinateValues values;
  if (FAILED(common::ReadCoordinate(given, &values))) return false;
  if (values.m0 && (values.m0 != stored.m0 || values.cofactors != stored.cofactors)) return false;
  if (values.easting && values.height == 0 && stored.height) values.height.reset();
  return IsRounded(values.easting, stored.easting) && IsRounded(values.northing, stored.northing) &&
         IsRounded(values.height, stored.height);
}

// Whether a new coordinate joins those in which the point lies. It would replace one that is left out of the
// mean, and does nothing beside a fixed one.
bool LiesInMean(IKVPoint* point, ISurvey* survey) {
  com::Ref<IKVCoordinate> current;
  VARIANT_BOOL isFixed = VARIANT_FALSE;
  voskSurveyKVCoordinateType kind = voskSurveyKVCoordinateComputed;
  com::Variant included;
  if (FAILED(point->GetCurrentCoordinate(survey, current.Out(), &isFixed)) || !current || isFixed ||
      FAILED(current->get_SubType(&kind))) {
    return false;
  }
  if (kind == voskSurveyKVCoordinateMean) return true;
  const auto object = current.As<ISurveyObject>();
  return object && SUCCEEDED(object->get_Value(voskSurveyKVCoordinateIncludeInMean, included.Out())) &&
         included.vt == VT_I2 && included.iVal == VARIANT_TRUE;
}

// What the point lacks, such as the heights of a levelling, moves nothing and is all that is kept of the new
// coordinate: its other values are rounded.
bool Completes(common::CoordinateValues* known, ICoordinate* coordinate) {
  common::CoordinateValues given;
  const auto values = com::Query<ISurveyCoordinate>(coordinate);
  if (!values || FAILED(common::ReadCoordinate(values, &given))) return false;
  if (given.height == 0) given.height.reset();
  const com::Variant missing = com::Variant::Null();
  if (known->easting && !known->height && given.height) {
    if (!IsRounded(given.easting, known->easting) || !IsRounded(given.northing, known->northing))
      return false;
    known->height = given.height;
    return SUCCEEDED(coordinate->SetPosition(missing, missing, com::Variant(*given.height)));
  }
  if (!known->height || known->easting || !given.easting || !given.northing ||
      !IsRounded(given.height, known->height)) {
    return false;
  }
  known->easting = given.easting;
  known->northing = given.northing;
  return SUCCEEDED(
      coordinate->SetPosition(com::Variant(*given.easting), com::Variant(*given.northing), missing));
}

// Farther than when one point is measured again.
bool LieApart(const std::vector<com::Ref<ICoordinate>>& coordinates) {
  constexpr double kMetres = 1;
  common::GroundMeasure ground;
  common::CoordinateValues first, other;
  com::Ref<IHostSpatialReference> reference;
  const auto start = coordinates.front().As<ISurveyCoordinate>();
  if (!start || FAILED(start->get_SpatialReference(reference.Out())) ||
      FAILED(common::ReadCoordinate(start, &first)))
    return false;
  common::GetGroundMeasure(reference, &ground);
  return std::ranges::any_of(coordinates, [&](const com::Ref<ICoordinate>& coordinate) {
    return SUCCEEDED(common::ReadCoordinate(coordinate.As<ISurveyCoordinate>(), &other)) && first.easting &&
           first.northing && other.easting && other.northing &&
           ground.Distance(*first.easting, *first.northing, *other.easting, *other.northing) > kMetres;
  });
}

// `known`: where the point lies. What has completed it was stored without that.
bool HasEqual(const std::vector<com::Ref<IKVCoordinate>>& coordinates, ICoordinate* wanted,
              const common::CoordinateValues& known) {
  const auto other = com::Query<ISurveyCoordinate>(wanted);
  common::CoordinateValues stored;
  return std::ranges::any_of(coordinates, [&](const com::Ref<IKVCoordinate>& coordinate) {
    voskSurveyKVCoordinateType kind = voskSurveyKVCoordinateMean;
    bool equal = false;
    if (FAILED(coordinate->get_SubType(&kind)) || kind == voskSurveyKVCoordinateMean) return false;
    if (SUCCEEDED(common::CompareSurveyCoordinates(other, coordinate.get(), &equal)) && equal) return true;
    if (FAILED(common::ReadCoordinate(coordinate, &stored))) return false;
    if (!stored.easting) {
      stored.easting = known.easting;
      stored.northing = known.northing;
    }
    if (!stored.height) stored.height = known.height;
    return IsRounded(other, stored);
  });
}

bool HasShape(ISurveyObject* point) {
  const auto drawn = com::Query<IGraphicsObject>(point);
  com::Ref<IHostGeometry> shape;
  return drawn && SUCCEEDED(drawn->get_Geometry(shape.Out())) && shape;
}

}  // namespace

// ---- names

// Surveys may share a prefix: the target's own counts first, and deleted ones, which stay while others use
// their points, have none.
std::unordered_map<std::u16string, int32_t> PointMerge::PrefixesOfSurveys() const {
  std::unordered_map<std::u16string, int32_t> prefixes;
  std::vector<com::Ref<ISurvey>> surveys = common::SurveysOf(run_.dataset);
  surveys.insert(surveys.begin(), com::Ref<ISurvey>(run_.survey.get()));
  for (const com::Ref<ISurvey>& survey : surveys) {
    com::String prefix;
    int32_t id = 0;
    if (SUCCEEDED(common::GetPointPrefix(survey, &prefix)) && SUCCEEDED(survey->get_ID(&id)))
      prefixes.emplace(prefix.str(), id);
  }
  return prefixes;
}

HRESULT PointMerge::ReadNamesWithBlanks() {
  com::Ref<ISurveyObjectFilter> filter;
  com::Ref<IEnumSurveyObject> found;
  withBlanks_.emplace();
  RETURN_IF_FAILED(com::CreateObject(CLSID_SurveyObjectFilter, &filter));
  RETURN_IF_FAILED(filter->put_SubFields(com::String(u"Name").get()));
  RETURN_IF_FAILED(filter->put_WhereClause(com::String(u"Name LIKE ' %' OR Name LIKE '% '").get()));
  RETURN_IF_FAILED(filter->AddSurvey(run_.survey));
  RETURN_IF_FAILED(points_->Search(filter, VARIANT_TRUE, found.Out()));
  for (com::Ref<ISurveyObject> next; found && found->Next(next.Out()) == S_OK && next;) {
    com::String name;
    if (const auto point = next.As<IKVPoint>(); point && SUCCEEDED(point->get_Name(name.Out())))
      withBlanks_->insert(name.str());
  }
  return S_OK;
}

HRESULT PointMerge::ReadNames() {
  com::String separator;
  std::unordered_map<std::u16string, int32_t> prefixes;
  com::Ref<ISurveyClass> pointClass, coordinateClass;
  if (FAILED(
          common::FindPackageClass(run_.dataset, voskSurveySOSurveyPoint, CLSID_KVPointClass, &pointClass)) ||
      FAILED(common::FindPackageClass(run_.dataset, voskSurveySOCoordinate, CLSID_KVCoordinateClass,
                                      &coordinateClass))) {
    run_.Refuse(u"This survey dataset has no survey points.");
    return E_FAIL;
  }
  points_ = pointClass.As<ISurveyPointClass>();
  coordinates_ = coordinateClass.As<ICoordinateClass>();
  if (!points_ || !coordinates_) return E_UNEXPECTED;
  RETURN_IF_FAILED(run_.survey->get_ID(&targetId_));
  run_.settings->get_PrefixSeparator(separator.Out());
  if (!separator.empty()) prefixes = PrefixesOfSurveys();
  names_ = std::make_unique<PointNames>(targetId_, separator.str(), std::move(prefixes));

  com::Borrowed<IDXDataObjectSet> first;
  std::size_t empty = 0;
  RETURN_IF_FAILED(ForEachObject<IKVPointDataSet>(
      run_.container, voskSurveyPointObject, [&](IDXDataObjectSet* set, IDXDataObject* object) -> HRESULT {
        com::Variant name;
        RETURN_IF_FAILED(object->get_Value(kPointName, name.Out()));
        // Blanks around a name, as lists have them between commas, don't belong to it: nobody would find it
        // by typing. But imports have stored them, and who imports such a file again means the same points.
        std::u16string_view text = os::Trim(name.Text());
        if (text.size() < name.Text().size()) {
          if (!withBlanks_) RETURN_IF_FAILED(ReadNamesWithBlanks());
          if (withBlanks_->contains(name.Text())) text = name.Text();
        }
        const int32_t place = names_->Find(text);
        if (place == PointNames::kTooLong) {
          run_.Refuse(u"The point name " + Quoted(name.Text()) + u" has more than 32 characters.");
        }
        empty += place == PointNames::kEmpty;
        placeOf_.emplace(object, place);
        if (!first) first = set;
        if (first.get() == set) {
          int32_t id = 0;
          RETURN_IF_FAILED(object->get_ID(&id));
          if (id > 0) firstSet_.resize(std::max(firstSet_.size(), static_cast<std::size_t>(id)), -1);
          if (id > 0) firstSet_[static_cast<std::size_t>(id) - 1] = place;
        }
        if (com::Variant date = ReadDate(object, kPointDate); place >= 0 && !date.IsNull()) {
          dates_.resize(std::max(dates_.size(), static_cast<std::size_t>(place) + 1));
          dates_[place] = std::move(date);
        }
        return run_.GoOn();
      }));
  if (empty > 0) run_.Warn(u"Points without a name: " + os::Digits(empty) + u". They are left out.");
  ids_.assign(names_->points().size(), -1);
  return S_OK;
}

HRESULT PointMerge::ReadCoordinates() {
  com::Borrowed<IDXDataObjectSet> current;
  RETURN_IF_FAILED(ForEachObject<ICoordinateDataSet>(
      run_.container, voskSurveyCoordinateObject,
      [&](IDXDataObjectSet* set, IDXDataObject* object) -> HRESULT {
        if (current.get() != set) {
          current = set;
          imports_.push_back(std::make_unique<CoordinateImport>());
          RETURN_IF_FAILED(imports_.back()->Open(run_, run_.survey, coordinates_, set));
        }
        int32_t place = -1;
        RETURN_IF_FAILED(ForEachParent(object, [&](IDXDataObject* parent, int32_t) {
          const auto found = placeOf_.find(parent);
          if (place < 0 && found != placeOf_.end()) place = found->second;
        }));
        if (place >= 0) newCoordinates_.push_back({place, com::Ref(object), imports_.back().get()});
        return run_.GoOn();
      }));
  std::ranges::stable_sort(newCoordinates_, {}, &NewCoordinate::point);
  return S_OK;
}

// ---- storing

HRESULT PointMerge::Store(bool coordinates) {
  if (coordinates) RETURN_IF_FAILED(ReadCoordinates());
  run_.Show(u"Storing points");
  std::vector<int32_t> places(names_->points().size());
  for (std::size_t i = 0; i < places.size(); ++i) places[i] = static_cast<int32_t>(i);
  com::Ref<IHostWorkspace> workspace;
  RETURN_IF_FAILED(run_.survey->GetWorkspace(workspace.Out()));
  for (std::size_t done = 0; done < places.size(); done += kBatch) {
    run_.Show(done, places.size());
    const auto batch = std::span(places).subspan(done, std::min(kBatch, places.size() - done));
    RETURN_IF_FAILED(common::StoreTogether(workspace, [&] { return StoreBatch(batch); }));
  }
  newCoordinates_.clear();
  if (!unmoved_.empty()) {
    run_.Warn(u"The file has other coordinates for known points: " + ListNames(unmoved_) +
              u". They stay where they are, with the new coordinates beside theirs.");
  }
  return S_OK;
}

HRESULT PointMerge::MakeCoordinates(Pending* pending, IStoreSurveyObjects* store) {
  // A line that stands in a file twice is no second measurement.
  std::set<std::pair<const CoordinateImport*, CoordinateImport::Values>> known;
  for (const NewCoordinate& next :
       std::ranges::equal_range(newCoordinates_, pending->place, {}, &NewCoordinate::point)) {
    com::Ref<ICoordinate> coordinate;
    const CoordinateImport::Values values = CoordinateImport::Read(next.object);
    if (!known.emplace(next.import, values).second) continue;
    if (values[0].has_value() != values[1].has_value()) {
      run_.Warn(u"The point " + Quoted(names_->points()[pending->place].name) + u" has " +
                (values[0] ? u"an easting without a northing" : u"a northing without an easting") +
                u". It is left out.");
    }
    const HRESULT made = next.import->Create(next.object, store, &coordinate);
    // Any other failure is none of the position's: the database is busy, or the disk is full.
    const bool isRefused = made == HOST_E_COORDINATES_OUT_OF_BOUNDS || made == E_INVALIDARG;
    if (FAILED(made) && !isRefused) return made;
    if (isRefused) {
      run_.Refuse(u"A coordinate of point " + Quoted(names_->points()[pending->place].name) +
                  u" can't be stored in the survey.");
    } else if (coordinate) {
      pending->coordinates.push_back(coordinate);
    }
  }
  return S_OK;
}

HRESULT PointMerge::MakePoint(Pending* pending) {
  const auto place = static_cast<std::size_t>(pending->place);
  com::Ref<ISurveyPoint> point;
  RETURN_IF_FAILED(points_->NewSurveyPoint(run_.survey, point.Out()));
  const auto named = point.As<IKVPoint>();
  if (!named) return E_UNEXPECTED;
  const NamedPoint& source = names_->points()[place];
  RETURN_IF_FAILED(named->put_Name(com::String(source.text.empty() ? source.name : source.text).get()));
  if (place < dates_.size() && dates_[place].vt == VT_DATE) RETURN_IF_FAILED(named->put_Date(dates_[place]));
  for (const com::Ref<ICoordinate>& coordinate : pending->coordinates) {
    RETURN_IF_FAILED(named->AddCoordinate(coordinate.As<IKVCoordinate>()));
  }
  pending->point = point;
  return S_OK;
}

HRESULT PointMerge::StoreBatch(std::span<const int32_t> places) {
  com::Ref<IStoreSurveyObjects> store;
  com::Ref<ISurveyObjectSketch> sketch;
  com::Ref<ISurveyDataMerger> merger;
  RETURN_IF_FAILED(run_.dataset->StoreSurveyObjects(VARIANT_TRUE, store.Out()));
  RETURN_IF_FAILED(run_.dataset->CreateSketch(sketch.Out()));
  RETURN_IF_FAILED(com::CreateObject(CLSID_SurveyDataMerger, &merger));
  RETURN_IF_FAILED(merger->putref_LogFile(run_.log.get()));

  std::vector<Pending> batch;
  batch.reserve(places.size());
  for (const int32_t place : places) {
    RETURN_IF_FAILED(run_.GoOn());
    const NamedPoint& named = names_->points()[place];
    com::Ref<ISurveyPoint> other;
    if (named.survey != targetId_) {
      RETURN_IF_FAILED(FindElsewhere(named, &other));
      if (!other && named.text.size() > kLongestPointName) {
        run_.Refuse(
            u"The point " + Quoted(named.text) +
            u" doesn't exist in the survey that its prefix names, and the name is too long to make it here.");
        continue;
      }
      if (!other) {
        run_.Warn(u"The point " + Quoted(named.text) +
                  u" doesn't exist in the survey that its prefix names. It is made here, under this name.");
      }
    }
    Pending& pending = batch.emplace_back(Pending{.place = place});
    RETURN_IF_FAILED(MakeCoordinates(&pending, store));
    if (other) {
      pending.point = other;
      RETURN_IF_FAILED(AddToExisting(&pending, other, true, sketch));
      other->get_ID(&ids_[place]);
      ++run_.counts.existingPoints;
      continue;
    }
    RETURN_IF_FAILED(MakePoint(&pending));
    RETURN_IF_FAILED(merger->AddObject(pending.point, &pending.id));
  }
  RETURN_IF_FAILED(store->Flush());

  const HRESULT merged =
      merger->Merge(run_.update ? VARIANT_TRUE : VARIANT_FALSE, VARIANT_TRUE, WithoutProgress(run_.tracker));
  if (merged != HOST_E_COORDINATES_OUT_OF_BOUNDS) RETURN_IF_FAILED(merged);
  std::vector<com::Ref<ISurveyObject>> stored;
  for (Pending& pending : batch) {
    com::Ref<ISurveyObject>& point = stored.emplace_back(pending.point);
    if (pending.id == 0) continue;  // a point of another survey
    RETURN_IF_FAILED(merger->GetObjectByID(pending.id, point.Out()));
    RETURN_IF_FAILED(Settle(&pending, point, sketch));
    // The merger doesn't say which known points it has left where they were.
    if (merged != S_OK && run_.update && !com::SameObject(point, pending.point))
      RETURN_IF_FAILED(sketch->AddObject(point));
  }
  std::vector<com::Ref<ISurveyObject>> refused;
  const HRESULT updated = common::UpdateInBounds(sketch, stored, &refused);
  RETURN_IF_FAILED(updated);
  if (merged == S_OK && updated == S_OK) return S_OK;
  std::vector<std::u16string> outside;
  for (std::size_t i = 0; i < batch.size(); ++i) {
    const auto isThis = [&](const com::Ref<ISurveyObject>& point) {
      return com::SameObject(point, stored[i]);
    };
    if ((!batch[i].coordinates.empty() && !HasShape(stored[i])) || std::ranges::any_of(refused, isThis))
      outside.push_back(names_->points()[batch[i].place].name);
  }
  run_.Warn(u"Points lie outside the bounds of the survey dataset: " + ListNames(outside) + u".");
  return S_OK;
}

// What became of a new point.
HRESULT PointMerge::Settle(Pending* pending, ISurveyObject* stored, ISurveyObjectSketch* sketch) {
  int32_t& id = ids_[pending->place];
  stored->get_ID(&id);
  if (!com::SameObject(stored, pending->point)) {
    ++run_.counts.existingPoints;
    return AddToExisting(pending, com::Query<ISurveyPoint>(stored), false, sketch);
  }
  if (id >= 0) {
    ++run_.counts.newPoints;
    run_.counts.coordinates += pending->coordinates.size();
    if (pending->coordinates.size() > 1) {
      const std::u16string told = u"The point " + Quoted(names_->points()[pending->place].name) +
                                  u" has several coordinates. It lies in their mean.";
      LieApart(pending->coordinates)
          ? run_.Warn(told + u" They are so far apart that two points may have this name.")
          : run_.log.Warning(told);
    }
    return S_OK;
  }
  run_.Refuse(u"The point " + Quoted(names_->points()[pending->place].name) + u" couldn't be stored.");
  for (const com::Ref<ICoordinate>& coordinate : pending->coordinates) RETURN_IF_FAILED(coordinate->Delete());
  return S_OK;
}

// A point of another survey has no new relations yet; one of this survey has got them from the merger.
HRESULT PointMerge::AddToExisting(Pending* pending, ISurveyPoint* point, bool elsewhere,
                                  ISurveyObjectSketch* sketch) {
  const auto named = com::Query<IKVPoint>(point);
  const auto relations = com::Query<IRelsEdit>(point);
  if (!named || !relations) return E_UNEXPECTED;
  const auto before = CoordinatesOf(point, pending->coordinates);
  const bool update = run_.update && !elsewhere;
  common::CoordinateValues known;
  if (FAILED(common::ReadCoordinate(named, &known))) known = {};
  // A point lies in the mean of what its surveys have of it, as far as that is used for the map. Only the
  // point's own survey may change that later.
  const bool besideOthers =
      elsewhere && !before.empty() &&
      std::ranges::none_of(before, [&](const auto& coordinate) {
        int32_t survey = -1;
        return SUCCEEDED(coordinate.template As<ISurveyObject>()->get_SurveyID(&survey)) &&
               survey == targetId_;
      });
  std::size_t added = 0;
  bool completed = false;
  for (const com::Ref<ICoordinate>& coordinate : pending->coordinates) {
    int32_t id = -1, classId = -1;
    RETURN_IF_FAILED(coordinate->get_ID(&id));
    RETURN_IF_FAILED(coordinate->get_SurveyClassID(&classId));
    // Exported points lie in the mean of their coordinates.
    const bool isThere = !update && IsRounded(coordinate.As<ISurveyCoordinate>(), known);
    if (isThere || HasEqual(before, coordinate, update ? common::CoordinateValues() : known)) {
      if (!elsewhere) RETURN_IF_FAILED(relations->RemoveRel(id, classId, voskSurveyAllRoles));
      RETURN_IF_FAILED(coordinate->Delete());
      continue;
    }
    ++added;
    if (besideOthers && added == 1) {
      RETURN_IF_FAILED(
          relations->AddRel(coordinate, voskSurveyKVPointRoleCurrentCoordAutomatic, VARIANT_FALSE));
    } else if (elsewhere) {
      RETURN_IF_FAILED(named->AddCoordinate(coordinate.As<IKVCoordinate>()));
    }
    if (update || before.empty()) continue;
    if (!elsewhere && LiesInMean(named, run_.survey) && Completes(&known, coordinate)) {
      completed = true;
      RETURN_IF_FAILED(coordinate->Store());
      continue;
    }
    // It is there to be looked at, and doesn't move the point.
    const auto imported = coordinate.As<IKVImportedCoordinate>();
    if (imported && !besideOthers) RETURN_IF_FAILED(imported->put_IncludeInMean(VARIANT_FALSE));
    RETURN_IF_FAILED(coordinate->Store());
    const std::u16string& name = names_->points()[pending->place].name;
    if (unmoved_.empty() || unmoved_.back() != name) unmoved_.push_back(name);
  }
  run_.counts.coordinates += added;
  if (elsewhere) {
    if (added == 0) return S_OK;
    RETURN_IF_FAILED(point->ManageCoordinates(run_.survey));
    RETURN_IF_FAILED(point->Store());
    return sketch->AddObject(point);
  }
  if (update) return added == pending->coordinates.size() ? S_OK : sketch->AddObject(point);
  if (added == 0) return S_OK;
  if (before.empty() || completed) return sketch->AddObject(point);
  com::String name;
  RETURN_IF_FAILED(named->get_Name(name.Out()));
  RETURN_IF_FAILED(named->put_Name(name.get()));  // older than its coordinates it counts as out of date
  return point->Store();
}

// ---- asking for points

HRESULT PointMerge::FindElsewhere(const NamedPoint& wanted, com::Ref<ISurveyPoint>* point) const {
  com::Ref<ISurvey> survey;
  com::Ref<ISurveyObject> found;
  const auto surveys = run_.dataset.As<ISurveyContainer>();
  if (!surveys) return E_UNEXPECTED;
  RETURN_IF_FAILED(surveys->get_SurveyByID(wanted.survey, survey.Out()));
  if (!survey) return S_OK;
  RETURN_IF_FAILED(common::FindSurveyObjectByFieldValue(points_, u"Name", wanted.name, &found, survey));
  *point = found.As<ISurveyPoint>();
  return S_OK;
}

com::Ref<ISurveyPoint> PointMerge::PointAt(int32_t place) const {
  if (place < 0 || static_cast<std::size_t>(place) >= ids_.size()) return nullptr;
  const int32_t id = ids_[place];
  com::Ref<ISurveyObject> object;
  if (id < 0 || FAILED(points_->GetSurveyObject(id, object.Out()))) return nullptr;
  return object.As<ISurveyPoint>();
}

com::Ref<ISurveyPoint> PointMerge::PointOf(IDXDataObject* point) const {
  const auto found = placeOf_.find(point);
  return found == placeOf_.end() ? nullptr : PointAt(found->second);
}

com::Ref<ISurveyPoint> PointMerge::PointOfVertex(int32_t id) const {
  const bool known = id > 0 && static_cast<std::size_t>(id) <= firstSet_.size();
  return known ? PointAt(firstSet_[static_cast<std::size_t>(id) - 1]) : nullptr;
}

}  // namespace exchange
