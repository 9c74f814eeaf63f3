/*
 * Keeps the order of a computation's setups in a field of its row and hands it out as a container
 * of points and setups. Only a count and the setups' IDs are stored. ReadSetupSequence checks them
 * against the model of the parts, get_SetupSequence looks up the objects for them, and
 * put_SetupSequence writes the order of a given container. Edits of a container stay in memory
 * until it is put back.
 */
#include "stationwork/computations/setup_sequence.h"

#include "com/answer.h"
#include "stationwork/computations/settings.h"

namespace stationwork {

HRESULT SetupContainer::get_Count(int32_t* Count) {
  return com::Answer(static_cast<int32_t>(entries_.size()), Count);
}

HRESULT SetupContainer::get_SetupData(int32_t Index, ISurveyPoint** SetupPoint,
                                      ICompositeMeasurement** Setup) {
  if (!SetupPoint || !Setup) return E_POINTER;
  *SetupPoint = nullptr;
  *Setup = nullptr;
  if (!Has(Index)) return E_INVALIDARG;
  entries_[Index].point.CopyTo(SetupPoint);
  return entries_[Index].setup.CopyTo(Setup);
}

// An index that isn't in the list appends, which get_SetupSequence uses with -1. The setup may be
// null here, but put_SetupSequence refuses such an entry.
HRESULT SetupContainer::Insert(int32_t Index, ISurveyPoint* SetupPoint, ICompositeMeasurement* Setup) {
  if (!SetupPoint) return E_INVALIDARG;
  return com::Guard([&] {
    entries_.insert(Has(Index) ? entries_.begin() + Index : entries_.end(), {SetupPoint, Setup});
  });
}

HRESULT SetupContainer::Remove(int32_t Index) {
  if (!Has(Index)) return E_INVALIDARG;
  entries_.erase(entries_.begin() + Index);
  return S_OK;
}

HRESULT SetupContainer::RemoveAll() {
  entries_.clear();
  return S_OK;
}

// A setup that a colleague has deleted is still in it; the others keep their order. In a network nobody needs
// one: a setup that stands somewhere again comes last.
HRESULT ReadSetupSequence(ISurveyObject* row, int32_t field, const Parts& parts,
                          std::vector<int32_t>* setups) {
  com::Ref<IStream> stream;
  int32_t count = 0;
  setups->clear();
  // Throws, whereas failures of the stream below are returned; callers need a guard for both.
  com::ThrowIfFailed(ReadStream(row, field, &stream));
  // Nothing stored yet is no error and stays distinct from the E_FAIL of an order that no longer
  // fits.
  if (!stream) return S_FALSE;
  RETURN_IF_FAILED(com::ReadValue(stream, &count));
  for (int32_t i = 0; i < count; ++i) {
    int32_t setup = 0;
    RETURN_IF_FAILED(com::ReadValue(stream, &setup));
    if (parts.setups().contains(setup)) setups->push_back(setup);
  }
  // The missing ones follow by ascending ID, as the map has them: stored 5, 9, 4 with setups 4, 5,
  // 7 in the model gives 5, 4, 7.
  if (parts.isNetwork()) {
    const std::set<int32_t> listed(setups->begin(), setups->end());
    for (const auto& [id, setup] : parts.setups()) {
      if (!listed.contains(id)) setups->push_back(id);
    }
  }
  // Outside a network the same example leaves 5, 4 against three setups and fails, since nothing
  // tells where 7 belongs. No setups at all fail as well.
  return setups->empty() || setups->size() != parts.setups().size() ? E_FAIL : S_OK;
}

HRESULT SetupSequence::get_SetupSequence(IMultiSetupContainer** Sequence) {
  if (!Sequence) return E_POINTER;
  *Sequence = nullptr;
  return com::Guard([&]() -> HRESULT {
    std::vector<int32_t> setups;
    const HRESULT read = ReadSetupSequence(row_, field_, parts_->Model(), &setups);
    if (read != S_OK) return read;
    const auto container = com::Make<SetupContainer>();
    for (const int32_t id : setups) {
      const com::Ref<ISurveyObject> setup = parts_->ObjectOf(PartKind::kSetup, id);
      // The point comes from the model, so a setup that has moved appears with its present point.
      // The lookup finds the ID because ReadSetupSequence lets only known ones through.
      const com::Ref<ISurveyObject> point =
          parts_->ObjectOf(PartKind::kPoint, parts_->Model().setups().at(id).point);
      RETURN_IF_FAILED(container->Insert(-1, point.As<ISurveyPoint>(), setup.As<ICompositeMeasurement>()));
    }
    return container.CopyTo(Sequence);
  });
}

HRESULT SetupSequence::put_SetupSequence(IMultiSetupContainer* Sequence) {
  if (!Sequence) return E_INVALIDARG;
  return com::Guard([&]() -> HRESULT {
    const auto& known = parts_->Model().setups();
    int32_t count = 0;
    RETURN_IF_FAILED(Sequence->get_Count(&count));
    // An order must cover as many setups as the model has, or the row stays as it is.
    if (static_cast<std::size_t>(count) != known.size()) return E_FAIL;
    std::vector<int32_t> setups;
    for (int32_t i = 0; i < count; ++i) {
      com::Ref<ISurveyPoint> point;
      com::Ref<ICompositeMeasurement> setup;
      RETURN_IF_FAILED(Sequence->get_SetupData(i, point.Out(), setup.Out()));
      if (!point || !setup) return E_FAIL;
      const int32_t id = common::GetSurveyObjectIDs(setup).id;
      if (known.contains(id)) setups.push_back(id);
    }
    const com::Ref<IStream> stream = com::NewMemoryStream();
    // Unknown setups were skipped above, so the count is that of the IDs kept, not the
    // container's.
    RETURN_IF_FAILED(com::WriteValue(stream, static_cast<int32_t>(setups.size())));
    // The IDs follow the count without gaps, as ReadSetupSequence takes them one by one: setups 5
    // and 4 are stored as 2, 5, 4.
    RETURN_IF_FAILED(com::WriteExact(stream, setups.data(), setups.size() * sizeof(int32_t)));
    return PutStream(row_, field_, stream);
  });
}

}  // namespace stationwork
