/*
 * Turns the file's points into points of the survey, one for each distinct name. `ReadNames` comes
 * first and gives each point object a place, an index that `names_->points()` and `given_` share;
 * objects of the same name share a place. `FindId` and `Follow` then let the measurements redirect
 * places to points that were renamed. `Store` collects dates and coordinates by place and writes
 * them in batches, where new points, known ones and those of other surveys part ways. It leaves an
 * ID in `given_`, from which `PointOf` and `PointOfVertex` answer afterwards.
 */
#include "exchange_merger/merge_points.h"

#include <algorithm>

#include "com/module.h"
#include "common/editing/edit_bracket.h"
#include "common/editing/running_editor.h"
#include "common/layers/survey_layers.h"
#include "common/objects/survey_fields.h"
#include "common/objects/survey_search.h"
#include "common/packages/find_class.h"
#include "common/packages/point_prefix.h"
#include "common/points/points_in_bounds.h"
#include "common/sql.h"
#include "common/values/coordinate_mean.h"
#include "exchange_merger/merge_known_points.h"
#include "exchange_merger/sets/set_fields.h"
#include "os/numbers.h"
#include "os/text.h"

namespace exchange {
namespace {

constexpr std::size_t kBatch = 5000;  // objects that are in memory at a time

std::u16string Quoted(std::u16string_view name) { return u'"' + std::u16string(name) + u'"'; }

// Needs at least one coordinate. Each is compared with the first only, not with each other, so two
// that lie on opposite sides of the first may be farther apart than `kApart` unnoticed. A distance
// that can't be told counts as 0.
bool LieApart(const std::vector<com::Ref<ICoordinate>>& coordinates) {
  const auto first = coordinates.front().As<ISurveyCoordinate>();
  return std::ranges::any_of(coordinates, [&](const com::Ref<ICoordinate>& coordinate) {
    return MetresBetween(first, coordinate.As<ISurveyCoordinate>()).value_or(0) > kApart;
  });
}

// A height alone lies nowhere.
bool HavePlace(const std::vector<com::Ref<ICoordinate>>& coordinates) {
  // The easting is enough to ask for, since `MakeCoordinates` has left out positions that have
  // just one of the two.
  return std::ranges::any_of(coordinates, [](const com::Ref<ICoordinate>& coordinate) {
    common::CoordinateValues values;
    return SUCCEEDED(common::ReadCoordinate(coordinate.As<ISurveyCoordinate>(), &values)) && values.easting;
  });
}

// False also if the object can't be drawn at all or its geometry can't be read.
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
  // `emplace` keeps the first entry of a prefix, so the target has to stand in front. If the
  // target has id 3 and another survey with the same prefix has 7, the prefix leads to 3. That the
  // list may hold the target a second time changes nothing.
  surveys.insert(surveys.begin(), com::Ref<ISurvey>(run_.survey.get()));
  for (const com::Ref<ISurvey>& survey : surveys) {
    com::String prefix;
    int32_t id = 0;
    if (SUCCEEDED(common::GetPointPrefix(survey, &prefix)) && SUCCEEDED(survey->get_ID(&id)))
      prefixes.emplace(prefix.str(), id);
  }
  return prefixes;
}

// Runs once at most and only when the file has a name with blanks around it. `withBlanks_` is set
// before the search, so an empty result counts as read, too.
HRESULT PointMerge::ReadNamesWithBlanks() {
  com::Ref<ISurveyObjectFilter> filter;
  com::Ref<IEnumSurveyObject> found;
  withBlanks_.emplace();
  RETURN_IF_FAILED(com::CreateObject(CLSID_SurveyObjectFilter, &filter));
  RETURN_IF_FAILED(filter->put_SubFields(com::String(u"Name").get()));
  RETURN_IF_FAILED(filter->put_WhereClause(com::String(u"Name LIKE ' %' OR Name LIKE '% '").get()));
  RETURN_IF_FAILED(filter->AddSurvey(run_.survey));
  RETURN_IF_FAILED(points_->Search(filter, VARIANT_TRUE, found.Out()));
  return common::ForEachFound(found, [&](ISurveyObject* next) {
    com::String name;
    if (const auto point = com::Query<IKVPoint>(next); point && SUCCEEDED(point->get_Name(name.Out())))
      withBlanks_->insert(name.str());
    return S_OK;
  });
}

// Fills `placeOf_`, `firstSet_` and `given_`, on which the other methods rely. Names that are
// empty or too long get a negative place, which later steps take as "no point".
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
  // Without a separator no name can have a prefix, and the surveys needn't be asked.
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
        // The survey decides. For "12 " the stored names are searched for exactly that; if it is
        // among them, the blank stays and the stored point is found again, otherwise the point is
        // called "12".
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
        // Vertices refer to points by their ID in the first set, so only that one is indexed. IDs
        // count from 1 and may have gaps, which hold -1: IDs 1 and 4 with the places 0 and 1 give
        // 0, -1, -1, 1.
        if (first.get() == set) {
          int32_t id = 0;
          RETURN_IF_FAILED(object->get_ID(&id));
          if (id > 0) firstSet_.resize(std::max(firstSet_.size(), static_cast<std::size_t>(id)), -1);
          if (id > 0) firstSet_[static_cast<std::size_t>(id) - 1] = place;
        }
        return run_.GoOn();
      }));
  // From here on `given_` has one entry for each named point, under the same index.
  given_.resize(names_->points().size());
  if (empty > 0) run_.Warn(u"Points without a name: " + os::Digits(empty) + u". They are left out.");
  return S_OK;
}

// Tells by which id measurements compare a point: the unique ID of the stored point, or a negative
// number if there is none. That number is -1 minus the place, so place 0 gives -1 and place 4
// gives -5, and different new points never look alike. An object without a usable name gets 0.
HRESULT PointMerge::FindId(IDXDataObject* point, int32_t* id) {
  const auto named = placeOf_.find(point);
  *id = 0;
  if (named == placeOf_.end() || named->second < 0) return S_OK;
  const NamedPoint& wanted = names_->points()[named->second];
  int32_t& known = given_[named->second].uniqueId;
  // 0 means not asked yet. The answer is kept, as many measurements ask for the same point.
  if (known == 0) {
    com::Ref<ISurveyPoint> stored;
    com::String name;
    RETURN_IF_FAILED(FindStored(wanted, &stored));
    if (const auto its = stored.As<IKVPoint>()) RETURN_IF_FAILED(its->get_Name(name.Out()));
    known = -1 - named->second;
    // What the search finds counts only if its name is exactly the wanted one. Otherwise the point
    // stays new here.
    if (stored && name == wanted.name) RETURN_IF_FAILED(stored->get_UniqueID(&known));
  }
  *id = known;
  return S_OK;
}

// Redirects the file's objects to the places of the stored points that they turned out to be.
// `renamed` leads from ids as `FindId` gave them to ids of stored points. It has to run before
// `Store`, which gathers dates and coordinates by place.
HRESULT PointMerge::Follow(const std::unordered_map<int32_t, int32_t>& renamed) {
  const auto points = run_.dataset.As<ISurveyPointContainer>();
  std::unordered_map<int32_t, int32_t> places;  // new ones
  if (!points) return E_UNEXPECTED;
  for (std::size_t place = 0; place < given_.size(); ++place) {
    com::Ref<ISurveyPoint> point;
    com::String name;
    int32_t survey = -1;
    const auto found = renamed.find(given_[place].uniqueId);
    if (found == renamed.end()) continue;
    RETURN_IF_FAILED(points->get_Point(found->second, point.Out()));
    RETURN_IF_FAILED(point->get_SurveyID(&survey));
    RETURN_IF_FAILED(point.As<IKVPoint>()->get_Name(name.Out()));
    // A point of the target needs no text of its own. One of another survey carries its name there
    // as text, too, which marks it as named from outside.
    const int32_t there = names_->Find({survey, name.str(), survey == targetId_ ? u"" : name.str()});
    if (there >= 0) places.emplace(place, there);
  }
  // The places are changed only after all new ones are known, and each just once. If two points
  // have swapped names, 0 leads to 1 and 1 to 0, and neither is sent back.
  const auto follow = [&](int32_t* place) {
    if (const auto found = places.find(*place); found != places.end()) *place = found->second;
  };
  for (auto& [object, place] : placeOf_) follow(&place);
  for (int32_t& place : firstSet_) follow(&place);
  // `Find` may have added names above, and `given_` must stay as long as their list.
  given_.resize(names_->points().size());
  return S_OK;
}

HRESULT PointMerge::ReadDates() {
  return ForEachObject<IKVPointDataSet>(
      run_.container, voskSurveyPointObject, [&](IDXDataObjectSet*, IDXDataObject* object) {
        // `ReadNames` has entered the same objects before, so this finds an entry. For an object
        // that it hadn't seen, `[]` would add one with place 0, that of the first point.
        const int32_t place = placeOf_[object];
        // If several objects share a name, the last date read stays. An object without a date
        // doesn't clear an earlier one.
        if (com::Variant date = ReadDate(object, kPointDate); place >= 0 && !date.IsNull())
          given_[place].date = std::move(date);
        return S_OK;
      });
}

HRESULT PointMerge::ReadCoordinates() {
  com::Borrowed<IDXDataObjectSet> current;
  RETURN_IF_FAILED(ForEachObject<ICoordinateDataSet>(
      run_.container, voskSurveyCoordinateObject,
      [&](IDXDataObjectSet* set, IDXDataObject* object) -> HRESULT {
        // Each data set gets its own import. Coordinates keep a plain pointer to it, which stays
        // valid as `imports_` grows, because the vector holds pointers and not the imports
        // themselves.
        if (current.get() != set) {
          current = set;
          imports_.push_back(std::make_unique<CoordinateImport>());
          RETURN_IF_FAILED(imports_.back()->Open(run_, run_.survey, coordinates_, set));
        }
        int32_t place = -1;
        RETURN_IF_FAILED(ForEachParent(object, [&](IDXDataObject* parent, int32_t) {
          const auto found = placeOf_.find(parent);
          // The first parent with a valid place gets the coordinate. One without a usable name has
          // a negative place, and the next parent is tried.
          if (place < 0 && found != placeOf_.end()) place = found->second;
        }));
        if (place >= 0) given_[place].coordinates.push_back({com::Ref(object), imports_.back().get()});
        return run_.GoOn();
      }));
  return S_OK;
}

// ---- storing

HRESULT PointMerge::Store(bool coordinates) {
  // Both read by place, so `Follow` must be through. Without `coordinates`, new points are made
  // without any.
  if (coordinates) RETURN_IF_FAILED(ReadCoordinates());
  RETURN_IF_FAILED(ReadDates());
  run_.Show(u"Storing points");
  std::set<int32_t> named;  // renamed points leave places behind
  for (const auto& [object, place] : placeOf_) {
    if (place >= 0) named.insert(place);
  }
  const std::vector<int32_t> places(named.begin(), named.end());
  com::Ref<IHostWorkspace> workspace;
  RETURN_IF_FAILED(run_.survey->GetWorkspace(workspace.Out()));
  // With 12000 places there are batches of 5000, 5000 and 2000. The last is cut to what remains.
  for (std::size_t done = 0; done < places.size(); done += kBatch) {
    run_.Show(done, places.size());
    const auto batch = std::span(places).subspan(done, std::min(kBatch, places.size() - done));
    RETURN_IF_FAILED(common::StoreTogether(workspace, [&] { return StoreBatch(batch); }));
  }
  if (!unmoved_.empty()) {
    // A distance below half a millimetre isn't written behind the name: 0.0003 m gives the name
    // alone, 0.12 m the name with the length in brackets.
    constexpr double kShown = 0.0005;
    std::vector<std::u16string> names;
    for (const auto& [metres, name] : unmoved_)
      names.push_back(metres < kShown ? name : name + u" (" + common::LengthText(metres) + u')');
    // All: people compare what was built with the design.
    run_.Warn(u"The file has other coordinates for known points: " + ListNames(names, names.size()) +
              u". They stay where they are. The Coordinate Manager shows the file's coordinates, too: "
              u"\"Current\" there chooses which one counts.");
  }
  if (!namesakes_.empty()) {
    run_.log.Information(
        u"New points without a coordinate have the names of other projects' points: " +
        ListNames(namesakes_) +
        u". If the file means those, undo this import and write their names into the file like this, with "
        u"\".\" as point prefix separator.");
  }
  return S_OK;
}

// Makes the coordinates of one place and leaves them in `pending`. They belong to no point yet:
// `MakePoint` or `KnownPointMerge` relates them.
HRESULT PointMerge::MakeCoordinates(Pending* pending, IStoreSurveyObjects* store) {
  // A line that stands in a file twice is no second measurement.
  std::set<std::pair<const CoordinateImport*, CoordinateImport::Values>> known;
  // `exchange` empties the list of the place, so the file's objects are let go with this batch and
  // don't pile up until the end.
  for (const NewCoordinate& next : std::exchange(given_[pending->place].coordinates, {})) {
    com::Ref<ICoordinate> coordinate;
    const CoordinateImport::Values values = CoordinateImport::Read(next.object);
    // Equal values count as a repetition only within one data set. The same position from two sets
    // gives two coordinates. The test comes before the warning, so a line repeated in the file is
    // told once.
    if (!known.emplace(next.import, values).second) continue;
    // Only half a position is left out. If both values are absent, a height may still be there,
    // and it goes on.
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
      // `Create` may succeed without giving a coordinate. Then there is nothing to add.
      pending->coordinates.push_back(coordinate);
    }
  }
  return S_OK;
}

// S_FALSE: the file has none.
HRESULT PointMerge::PutDate(int32_t place, IKVPoint* point) const {
  const com::Variant& date = given_[place].date;
  // `MakePoint` passes over S_FALSE as no failure, while `StoreBatch` tells by it whether a known
  // point has changed.
  return date.vt == VT_DATE ? point->put_Date(date) : S_FALSE;
}

HRESULT PointMerge::MakePoint(Pending* pending) {
  com::Ref<ISurveyPoint> point;
  RETURN_IF_FAILED(points_->NewSurveyPoint(run_.survey, point.Out()));
  const auto named = point.As<IKVPoint>();
  if (!named) return E_UNEXPECTED;
  const NamedPoint& source = names_->points()[pending->place];
  // A point that was named with a prefix but doesn't exist in that survey keeps its whole text
  // here, such as "B.12" and not "12". Otherwise it could be taken for the target's own "12".
  RETURN_IF_FAILED(named->put_Name(com::String(source.text.empty() ? source.name : source.text).get()));
  RETURN_IF_FAILED(PutDate(pending->place, named));
  for (const com::Ref<ICoordinate>& coordinate : pending->coordinates) {
    RETURN_IF_FAILED(named->AddCoordinate(coordinate.As<IKVCoordinate>()));
  }
  pending->point = point;
  return S_OK;
}

// Stores some places in three steps. First it makes the coordinates and hands points of the target
// to the merger, while those found in other surveys are settled at once. Then the merge tells
// which points are new and which the survey had. Last, the sketch writes the changes to known
// points. The order matters, since what becomes of a known point depends on the relations that the
// merge gives it.
HRESULT PointMerge::StoreBatch(std::span<const int32_t> places) {
  com::Ref<IStoreSurveyObjects> store;
  com::Ref<ISurveyObjectSketch> sketch;
  com::Ref<ISurveyDataMerger> merger;
  RETURN_IF_FAILED(run_.dataset->StoreSurveyObjects(VARIANT_TRUE, store.Out()));
  RETURN_IF_FAILED(run_.dataset->CreateSketch(sketch.Out()));
  RETURN_IF_FAILED(com::CreateObject(CLSID_SurveyDataMerger, &merger));
  RETURN_IF_FAILED(merger->putref_LogFile(run_.log.get()));

  KnownPointMerge known(&run_, coordinates_, sketch);
  std::vector<Pending> batch;
  batch.reserve(places.size());
  for (const int32_t place : places) {
    RETURN_IF_FAILED(run_.GoOn());
    const NamedPoint& named = names_->points()[place];
    com::Ref<ISurveyPoint> other;
    if (named.survey != targetId_) {
      RETURN_IF_FAILED(FindStored(named, &other));
      // The length matters only here: a point that exists elsewhere isn't made, but this one would
      // need its whole text as a name.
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
    // Such a point never gets to the merger, so its `id` stays 0. The loop behind the merge knows
    // it by that.
    if (other) {
      pending.point = other;
      RETURN_IF_FAILED(known.AddToOther(other, pending.coordinates));
      SettleKnown(pending, known.apart());
      continue;
    }
    RETURN_IF_FAILED(MakePoint(&pending));
    RETURN_IF_FAILED(merger->AddObject(pending.point, &pending.id));
  }
  // The coordinates have to be written before the merge relates points to them.
  RETURN_IF_FAILED(store->Flush());

  // Known points only get relations by that: what becomes of them is decided afterwards.
  const HRESULT merged = merger->Merge(VARIANT_FALSE, VARIANT_TRUE, WithoutProgress(run_.tracker));
  if (merged != HOST_E_COORDINATES_OUT_OF_BOUNDS) RETURN_IF_FAILED(merged);
  std::vector<com::Ref<ISurveyObject>> stored;
  std::set<std::u16string> unplaced;
  for (Pending& pending : batch) {
    // One entry for each of `batch`, in the same order: the search for points outside the bounds
    // uses one index for both.
    com::Ref<ISurveyObject>& point = stored.emplace_back(pending.point);
    if (pending.id == 0) continue;  // a point of another survey
    RETURN_IF_FAILED(merger->GetObjectByID(pending.id, point.Out()));
    // The merger gives back the object it was handed if that was new, and the stored one if the
    // survey had the point already.
    if (com::SameObject(point, pending.point)) {
      RETURN_IF_FAILED(SettleNew(pending));
      if (pending.coordinates.empty()) unplaced.insert(StoredName(pending.point.As<IKVPoint>()));
      continue;
    }
    pending.point = point;
    RETURN_IF_FAILED(known.AddToOwn(point.As<ISurveyPoint>(), pending.coordinates));
    SettleKnown(pending, known.apart());
    // The date of a known point is replaced only when updating, and the point goes into the sketch
    // only if the file has a date for it.
    if (run_.update && PutDate(pending.place, point.As<IKVPoint>()) == S_OK)
      RETURN_IF_FAILED(sketch->AddObject(point));
  }
  std::vector<com::Ref<ISurveyObject>> refused;
  const HRESULT updated = common::UpdateInBounds(sketch, stored, &refused);
  RETURN_IF_FAILED(updated);
  RETURN_IF_FAILED(FindNamesakes(std::move(unplaced)));
  // Anything but S_OK from either step means that some position didn't fit, and the points are
  // looked for one by one.
  if (merged == S_OK && updated == S_OK) return S_OK;
  std::vector<std::u16string> outside;
  for (std::size_t i = 0; i < batch.size(); ++i) {
    const auto isThis = [&](const com::Ref<ISurveyObject>& point) {
      return com::SameObject(point, stored[i]);
    };
    // A point with an easting but no shape couldn't be drawn at its place. One without a position
    // has no shape either, but that is as it should be.
    if ((!HasShape(stored[i]) && HavePlace(batch[i].coordinates)) || std::ranges::any_of(refused, isThis))
      outside.push_back(names_->points()[batch[i].place].name);
  }
  run_.Warn(u"Points lie outside the bounds of the survey dataset: " + ListNames(outside) + u".");
  return S_OK;
}

void PointMerge::SettleKnown(const Pending& pending, std::optional<double> apart) {
  // `PointAt` finds the point by this ID when measurements ask for it.
  pending.point->get_ID(&given_[pending.place].id);
  ++run_.counts.existingPoints;
  if (apart) unmoved_.emplace(*apart, names_->points()[pending.place].name);
}

HRESULT PointMerge::SettleNew(const Pending& pending) {
  int32_t& id = given_[pending.place].id;
  pending.point->get_ID(&id);
  if (id >= 0) {
    ++run_.counts.newPoints;
    run_.counts.coordinates += pending.coordinates.size();
    // A single coordinate needs no remark. Several are always logged, but the user is warned only
    // if they lie farther apart than `kApart`.
    if (pending.coordinates.size() > 1) {
      const std::u16string told = u"The point " + Quoted(names_->points()[pending.place].name) +
                                  u" has several coordinates. It lies in their mean.";
      LieApart(pending.coordinates)
          ? run_.Warn(told + u" They are so far apart that two points may have this name.")
          : run_.log.Warning(told);
    }
    return S_OK;
  }
  run_.Refuse(u"The point " + Quoted(names_->points()[pending.place].name) + u" couldn't be stored.");
  // The coordinates were written by `Flush` before the merge. Without their point they would stay
  // behind alone.
  for (const com::Ref<ICoordinate>& coordinate : pending.coordinates) RETURN_IF_FAILED(coordinate->Delete());
  return S_OK;
}

// Field books name control points of another survey like their own: these become new points, and nothing else
// tells why they lie nowhere.
HRESULT PointMerge::FindNamesakes(std::set<std::u16string> names) {
  std::u16string list;
  com::Ref<ISurveyObjectFilter> filter;
  com::Ref<IEnumSurveyObject> found;
  std::vector<com::Ref<ISurvey>> others = common::SurveysOf(run_.dataset);
  std::erase_if(others, [&](ISurvey* survey) { return common::IsSameSurvey(survey, run_.survey); });
  // Without new points that lack a place, or without another survey, the search is spared.
  if (names.empty() || others.empty()) return S_OK;
  for (const std::u16string& name : names) list += (list.empty() ? u"" : u",") + sql::Literal(name);
  RETURN_IF_FAILED(com::CreateObject(CLSID_SurveyObjectFilter, &filter));
  RETURN_IF_FAILED(filter->put_SubFields(com::String(u"Name").get()));
  RETURN_IF_FAILED(filter->put_WhereClause(com::String(sql::InList(u"Name", list)).get()));
  for (const com::Ref<ISurvey>& survey : others) RETURN_IF_FAILED(filter->AddSurvey(survey));
  RETURN_IF_FAILED(points_->Search(filter, VARIANT_TRUE, found.Out()));
  return common::ForEachFound(found, [&](ISurveyObject* next) {
    // `erase` succeeds once for each name, so a name that several surveys have is listed once,
    // with the first point found.
    if (names.erase(StoredName(com::Query<IKVPoint>(next)))) namesakes_.push_back(common::TitleOf(next));
    return S_OK;
  });
}

// ---- asking for points

HRESULT PointMerge::FindStored(const NamedPoint& wanted, com::Ref<ISurveyPoint>* point) const {
  com::Ref<ISurvey> survey;
  com::Ref<ISurveyObject> found;
  const auto surveys = run_.dataset.As<ISurveyContainer>();
  if (!surveys) return E_UNEXPECTED;
  RETURN_IF_FAILED(surveys->get_SurveyByID(wanted.survey, survey.Out()));
  // A survey that isn't there is no failure: `point` stays as it was, null with the callers here,
  // and they treat the point as not stored.
  if (!survey) return S_OK;
  RETURN_IF_FAILED(common::FindSurveyObjectByFieldValue(points_, u"Name", wanted.name, &found, survey));
  *point = found.As<ISurveyPoint>();
  return S_OK;
}

com::Ref<ISurveyPoint> PointMerge::PointAt(int32_t place) const {
  // Gives null for a negative place and for a point that was refused, so callers needn't tell
  // these cases apart.
  const int32_t id = place < 0 ? -1 : given_[place].id;
  com::Ref<ISurveyObject> object;
  if (id < 0 || FAILED(points_->GetSurveyObject(id, object.Out()))) return nullptr;
  return object.As<ISurveyPoint>();
}

com::Ref<ISurveyPoint> PointMerge::PointOf(IDXDataObject* point) const {
  const auto found = placeOf_.find(point);
  return found == placeOf_.end() ? nullptr : PointAt(found->second);
}

com::Ref<ISurveyPoint> PointMerge::PointOfVertex(int32_t id) const {
  // IDs start at 1, so 4 is looked up at index 3. Those beyond the end give null here, and those
  // in a gap give it through `PointAt`.
  const bool known = id > 0 && static_cast<std::size_t>(id) <= firstSet_.size();
  return known ? PointAt(firstSet_[static_cast<std::size_t>(id) - 1]) : nullptr;
}

}  // namespace exchange
