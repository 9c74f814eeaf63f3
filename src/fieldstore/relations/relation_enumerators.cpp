/*
 * Turns rows of relations into COM enumerators and reads such enumerators back into rows. The
 * enumerators share one cursor over their own rows, which also writes the end marker. To hand out
 * related objects as well, LoadParts first fills a map with them, and EnumerateRelations then
 * pairs each row with its object from that map.
 */
#include "fieldstore/relations/relation_enumerators.h"

namespace fieldstore {

namespace {

constexpr RelationRow kEnd;

template <class T, class Value>
void Put(T* place, Value value) {
  if (place) *place = static_cast<T>(value);
}

// Rows one after the other; the end is a row without an object.
class RowReader {
 public:
  explicit RowReader(RelationRows rows) : rows_(std::move(rows)) {}
  const RelationRow* Next() { return next_ < rows_.size() ? &rows_[next_++] : nullptr; }
  void Reset() { next_ = 0; }

  // Places may be null.
  HRESULT NextData(int32_t* objectID, int32_t* classID, int32_t* role, VARIANT_BOOL* active) {
    const RelationRow* next = Next();
    // At the end the fields of the end row are written too, so callers that look at the values
    // instead of the result don't go on with those of the row before.
    const RelationRow& row = next ? *next : kEnd;
    Put(objectID, row.objectID);
    Put(classID, row.classID);
    Put(role, row.role);
    Put(active, row.active);
    return next ? S_OK : S_FALSE;
  }

 private:
  RelationRows rows_;
  std::size_t next_ = 0;
};

class EnumRelRows final : public com::Object<EnumRelRows, IEnumRelRows> {
 public:
  HRESULT FinalConstruct(RelationRows rows) {
    rows_ = RowReader(std::move(rows));
    return S_OK;
  }
  HRESULT NextIDs(int32_t* ObjectID, int32_t* ClassID) override {
    // Both places are required here, unlike in NextRelData, where a caller may pass null for what
    // it doesn't want.
    if (!ObjectID || !ClassID) return E_POINTER;
    return rows_.NextData(ObjectID, ClassID, nullptr, nullptr);
  }
  HRESULT NextRelData(int32_t* ObjectID, int32_t* ClassID, int32_t* Role, int16_t* Active) override {
    return rows_.NextData(ObjectID, ClassID, Role, Active);
  }
  HRESULT Reset() override {
    rows_.Reset();
    return S_OK;
  }

 private:
  RowReader rows_{{}};
};

class EnumRelData final : public com::Object<EnumRelData, IEnumRelData> {
 public:
  HRESULT FinalConstruct(RelationRows rows) {
    rows_ = RowReader(std::move(rows));
    return S_OK;
  }
  HRESULT NextRelData(int32_t* ObjectID, int32_t* ClassID, int32_t* Role, VARIANT_BOOL* Active) override {
    return rows_.NextData(ObjectID, ClassID, Role, Active);
  }
  HRESULT Reset() override {
    rows_.Reset();
    return S_OK;
  }

 private:
  RowReader rows_{{}};
};

class EnumRel final : public com::Object<EnumRel, IEnumRel> {
 public:
  HRESULT FinalConstruct(RelationRows rows, com::Ref<SurveyObjectMap> parts) {
    rows_ = RowReader(std::move(rows));
    parts_ = std::move(parts);
    return S_OK;
  }
  HRESULT NextRel(ISurveyObject** Object, int32_t* Role, VARIANT_BOOL* Active) override {
    // Needs no initial values, because NextData writes both, at the end too.
    int32_t objectID, classID;
    const HRESULT result = rows_.NextData(&objectID, &classID, Role, Active);
    if (Object) com::Ref<ISurveyObject>(parts_->Find(objectID, classID)).CopyTo(Object);
    return result;
  }
  HRESULT NextRelData(int32_t* ObjectID, int32_t* ClassID, int32_t* Role, VARIANT_BOOL* Active) override {
    return rows_.NextData(ObjectID, ClassID, Role, Active);
  }
  HRESULT Reset() override {
    rows_.Reset();
    return S_OK;
  }

 private:
  RowReader rows_{{}};
  com::Ref<SurveyObjectMap> parts_;
};

template <class Enumerator, class Interface, class... Args>
HRESULT HandOut(Interface** out, Args&&... args) {
  if (!out) return E_POINTER;
  *out = nullptr;
  com::Ref<Enumerator> enumerator;
  RETURN_IF_FAILED(com::Create(&enumerator, std::forward<Args>(args)...));
  return enumerator.CopyTo(out);
}

}  // namespace

com::Ref<IEnumRelRows> EnumerateRelationRows(RelationRows rows) {
  return com::Make<EnumRelRows>(std::move(rows));
}

HRESULT ReadRelationRows(IEnumRelRows* source, int32_t role, RelationRows* rows) {
  // The source may have been read before; without this, the rows already passed would be missing.
  RETURN_IF_FAILED(source->Reset());
  return com::Guard([&]() -> HRESULT {
    for (RelationRow row;;) {
      const HRESULT result = source->NextRelData(&row.objectID, &row.classID, &row.role, &row.active);
      // S_FALSE is the normal end and becomes S_OK. On a failure, the rows read so far stay in the
      // caller's list.
      if (result != S_OK) return FAILED(result) ? result : S_OK;
      if (role < 0 || row.role == role) rows->push_back(row);
    }
  });
}

HRESULT EnumerateRelationData(RelationRows rows, IEnumRelData** data) {
  return HandOut<EnumRelData>(data, std::move(rows));
}

HRESULT LoadParts(ISurveyDatasetInternal* dataset, std::span<const RelationRow> rows,
                  SurveyObjectMap* parts) {
  return com::Guard([&]() -> HRESULT {
    // The missing objects are gathered first, so that a single fetch brings them all; with none
    // missing the dataset isn't asked.
    const com::Ref<IDPairList> missing = com::Make<IDPairList>();
    for (const RelationRow& row : rows) {
      if (!parts->Find(row.objectID, row.classID)) missing->Insert(row.objectID, row.classID);
    }
    return missing->Count() > 0 ? dataset->FetchObjects(missing, parts) : S_OK;
  });
}

HRESULT EnumerateRelations(RelationRows rows, com::Ref<SurveyObjectMap> parts, IEnumRel** rels) {
  // Of rows A, B and C with no object for B, A and C are left. If B stayed in, NextRel would give
  // a null object for it and callers would stop before C.
  std::erase_if(rows, [&](const RelationRow& row) { return !parts->Find(row.objectID, row.classID); });
  return HandOut<EnumRel>(rels, std::move(rows), std::move(parts));
}

}  // namespace fieldstore
