/*
 * A grid row that holds one station: a survey point and an instrument setup on it. What is picked
 * or typed in a cell goes from Take to SetPoint, SetSetup or TakeSetup, which ask the owner
 * whether the point or setup is free. The choice stays in the row and is announced through
 * RowChanged, so that the owner can store it later. A typed name that no setup has yet takes
 * another path: the setup is created together with the owner's whole list of stations.
 */
#include "stationcraft/pages/station_rows.h"

#include <set>

#include "com/module.h"
#include "common/objects/survey_objects.h"
#include "common/objects/survey_search.h"
#include "os/text.h"
#include "stationcraft/tool/points.h"
#include "stationcraft/tool/setup_edits.h"

namespace stationcraft {

HRESULT StationRow::FinalConstruct(StationSession* session, Owner* owner, ISurveyObject* point,
                                   ISurveyObject* setup, bool known) {
  session_ = session;
  owner_ = owner;
  point_ = point;
  setup_ = setup;
  known_ = known;
  // Without a setup the point is a mere proposal, and lacksSetup stays false until SetPoint takes
  // another point.
  isProposed_ = !setup;
  return S_OK;
}

HRESULT StationRow::get_Text(int32_t column, BSTR* text) {
  return com::Guard([&] {
    return com::CopyText(column == 0   ? session_->NameOf(point_)
                         : column == 1 ? TextIn(setup_, voskSurveyTacmoSetupName)
                                       : std::u16string(),
                         text);
  });
}

// ---- the point

bool StationRow::SetPoint(ISurveyObject* point) {
  const com::Ref<StationRow> keep(this);
  const com::Ref<ISurveyObject> chosen(point);
  if (owner_->IsReadOnly()) return false;
  // Naming the row's own point again skips the checks for dataset and duplicates, and leaves the
  // setup alone.
  const bool isSame = common::IsSameSurveyObject(chosen, point_);  // a colleague may have put it here
  if (!isSame && (!IsOfDataset(session_, chosen) || !owner_->MayUse(chosen, this))) return false;
  // A coordinate is demanded of the first station in a traverse, and of a point that is marked as
  // known and chosen again.
  const bool needsPlace =
      (session_->kind->mode == Mode::kTraverse && owner_->IsFirst(this)) || (isSame && known_);
  const bool isKnown = !needsPlace || EnsureKnownCoordinate(session_, chosen);
  // The same point counts as accepted even when the coordinate is still missing, because nothing
  // in the row changes.
  if (isSame || !isKnown) return isSame;
  point_ = chosen;
  known_ = isProposed_ = false;
  auto setups = SetupsOn(session_, chosen);
  // Setups of other rows are taken out before one is proposed, so that no setup lands in two rows.
  std::erase_if(setups, [&](const auto& setup) { return owner_->IsUsed(setup, this); });
  SetSetup(ProposedSetup(session_, setups));
  return true;
}

HRESULT StationRow::get_Image(int32_t, VARIANT_BOOL isSelected, int32_t* image) {
  if (!image) return E_POINTER;
  *image = 0;
  return com::Guard([&] {
    // An incomplete station shows picture 0. The first one shows 5; the last one, if it has a
    // coordinate, shows 1 when known and 2 when not, and 2 more when selected: a selected known
    // end gives 3.
    if (!point_ || !setup_) return;
    if (owner_->IsFirst(this)) {
      *image = 5;
    } else if (owner_->IsLast(this) && HasKnownCoordinate(session_, point_)) {
      *image = (known_ ? 1 : 2) + (isSelected ? 2 : 0);
    }
  });
}

// Only the end of a traverse can be known or not.
bool StationRow::ToggleKnown() {
  const com::Ref<StationRow> keep(this);
  if (owner_->IsReadOnly() || !point_ || !setup_ || owner_->IsFirst(this) || !owner_->IsLast(this) ||
      !EnsureKnownCoordinate(session_, point_))
    return false;
  known_ = !known_;
  owner_->RowChanged();
  return true;
}

// ---- the setup

void StationRow::SetSetup(ISurveyObject* setup) {
  setup_ = setup;
  hasNewSetup_ = false;
  owner_->RowChanged();
}

// The point stays in the row. The owner isn't told, so the caller has to redraw.
void StationRow::Forget(ISurveyObject* setup) {
  if (common::IsSameSurveyObject(setup, setup_)) setup_.Reset();
}

// Point and mark are both read back from what is stored, so a mark that still waits in the row is
// overwritten. If the usage can't be read, the station counts as not known.
void StationRow::FollowSetup() {
  voskSurveyPointUsageType usage{};
  const com::Ref<ISurveyObject> point = PointOf(setup_);
  if (!point) return;  // it can't be read now
  point_ = point;
  known_ = SUCCEEDED(session_->parts->get_PointUsage(point_, &usage)) && usage == voskSurveyPointUsageFixed;
}

// An import may have brought the point since it was named here as a new one.
com::Ref<ISurveyObject> StationRow::PointNow() const {
  com::Ref<ISurvey> survey;
  com::Ref<ISurveyObject> stored;
  com::Variant name;
  if (common::GetSurveyObjectPersistState(point_) != common::PersistState::kNew ||
      FAILED(point_->get_Survey(survey.Out())) ||
      FAILED(point_->get_Value(voskSurveyKVPointName, name.Out())))
    return point_;
  common::FindSurveyObjectByFieldValue(PointClassOf(session_), u"Name", name.Text(), &stored, survey);
  return stored ? stored : point_;
}

// The setups on the point that no other station has taken, and any new name. A name that a colleague has
// given at the same time, before either has saved, means the own project's setup.
HRESULT StationRow::get_EditInfo(int32_t column, IGridCellEdit** edit) {
  if (!edit) return E_POINTER;
  *edit = nullptr;
  if (column != 1 || !point_) return S_OK;
  return com::Guard([&]() -> HRESULT {
    com::Ref<IGridCellEditComboBox> list;
    RETURN_IF_FAILED(com::CreateObject(CLSID_GridCellEditComboBox, &list));
    list->put_DomainFixed(VARIANT_FALSE);
    list->put_CompareCase(VARIANT_FALSE);
    std::set<std::u16string> names;
    for (const auto& setup : SetupsOn(session_, PointNow())) {
      if (owner_->IsUsed(setup, this)) continue;
      const std::u16string name = TextIn(setup, voskSurveyTacmoSetupName);
      // Of several setups with one name the first is listed, but the row's own always gets in as
      // well, since Open selects it by its ID.
      if (names.insert(name).second || common::IsSameSurveyObject(setup, setup_))
        list->Add(com::Variant(common::GetSurveyObjectIDs(setup).id), com::String(name).get());
    }
    return list.CopyTo(edit);
  });
}

HRESULT StationRow::Open(int32_t column, IDispatch* control) {
  if (owner_->IsReadOnly()) return E_FAIL;
  if (column == 0) {
    const auto field = com::Query<ISurveyObjectIdent>(control);
    if (!field) return E_UNEXPECTED;
    PreparePointField(session_, field, point_);
    return S_OK;
  }
  const auto list = com::Query<IBuiltInComboBox>(control);
  if (column != 1 || !point_ || !list) return E_FAIL;
  // The list was filled from PointNow while Take searches the setups on `point_`, so the row must
  // hold the same point before a choice is read.
  point_ = PointNow();
  return list->put_Value(setup_ ? com::Variant(common::GetSurveyObjectIDs(setup_).id) : com::Variant());
}

bool StationRow::Take(int32_t column, IDispatch* control) {
  if (column == 0) {
    const auto field = com::Query<ISurveyObjectIdent>(control);
    const auto named = field ? PointIn(session_, field, point_) : std::nullopt;
    // No value at all means a refusal; a null point means that nothing was named, which is
    // accepted without a change.
    return named && (!*named || SetPoint(*named));
  }
  com::Variant value;
  const auto list = com::Query<IBuiltInComboBox>(control);
  if (!list || FAILED(list->get_Value(value.Out()))) return false;
  if (const std::u16string_view name = os::Trim(value.Text()); value.vt == VT_BSTR && !name.empty())
    return TakeSetup(name);
  // Text was handled above as a name, and a number is the ID of a list entry. An empty value or
  // the ID already in the row changes nothing.
  if (value.vt != VT_I4 || value.lVal == common::GetSurveyObjectIDs(setup_).id) return true;
  for (const auto& setup : SetupsOn(session_, point_)) {
    if (common::GetSurveyObjectIDs(setup).id != value.lVal) continue;
    SetSetup(setup);
    return true;
  }
  return false;
}

bool StationRow::TakeSetup(std::u16string_view name) {
  const com::Ref<ISurveyObject> found = FindSetup(session_, name), its = PointOf(found);
  if (!found) {
    const com::Ref<ISurveyObject> former = setup_;
    if (!MayReplace(session_, former, point_, name)) return true;  // the cell stays as it was
    const com::Ref<ISurveyObject> made =
        CreateSetup(session_, name, point_, [&](ISurveyEditorSketch* sketch, ISurveyObject* setup) {
          // PutStations reads the setups from the rows, so the new one must be in its row before
          // the list is written. If the creation fails, the former setup comes back below.
          setup_ = setup;
          return owner_->PutStations(sketch);
        });
    hasNewSetup_ = made != nullptr;
    if (!made) setup_ = former;
    if (made) owner_->StationsStored();
    return hasNewSetup_;
  }
  if (owner_->IsUsed(found, this)) {
    Tell(IDS_SETUP_IN_COMPUTATION, ui::MB_ICONWARNING);
    return false;
  }
  if (common::IsSameSurveyObject(its, point_)) {
    SetSetup(found);
    return true;
  }
  const Fetched fetched = FetchSetup(session_, found, point_);
  if (fetched == Fetched::kCancelled) return true;  // all stays as it was, the cell too
  // When the setup stays on its own point, the row moves there instead. SetPoint may propose a
  // different setup on that point, hence the SetSetup after it.
  if (fetched == Fetched::kRefused || (fetched == Fetched::kStays && !SetPoint(its))) return false;
  SetSetup(found);
  return true;
}

}  // namespace stationcraft
