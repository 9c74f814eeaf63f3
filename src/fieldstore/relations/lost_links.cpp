/*
 * Finds vertices of features linked to points that have no row in the SPID table. The links are
 * first collected by point ID, from whole classes or from the rows the session has stored, and
 * ForgetFound then strikes out the points the table does have. What remains in the map are the
 * lost links.
 */
#include "fieldstore/relations/lost_links.h"

#include <set>

#include "common/editing/feature_vertices.h"
#include "common/sql.h"
#include "fieldstore/survey_dataset.h"
#include "fieldstore/tables/rows.h"
#include "fieldstore/tables/system_tables.h"

namespace fieldstore {

static HRESULT ReadLinks(IHostFeatureClass* featureClass, std::u16string_view where, LostLinks* links) {
  return ForEachRowWhere(com::Query<IHostTable>(featureClass), where, [&](IHostRow* row) -> HRESULT {
    int32_t id = -1;
    com::Ref<IHostGeometry> shape;
    std::vector<common::FeatureVertex> vertices;
    std::set<int32_t> points;
    RETURN_IF_FAILED(row->get_OID(&id));
    // A feature whose shape is missing or can't be read is passed over and doesn't end the search.
    if (FAILED(com::Query<IHostFeature>(row)->get_Shape(shape.Out())) || !shape) return S_OK;
    RETURN_IF_FAILED(common::ReadLinkable(shape, &vertices));
    for (const common::FeatureVertex& vertex : vertices) {
      // An ID of 0 means that the vertex isn't linked. The set lists a feature once for each
      // point: vertices with 7, 7, 0 and 9 give one entry under 7 and one under 9.
      if (vertex.id != 0 && points.insert(vertex.id).second)
        (*links)[vertex.id].push_back({featureClass, id});
    }
    return S_OK;
  });
}

HRESULT FindLostLinks(SurveyDataset& dataset, bool storedOnly, LostLinks* links) {
  const auto connectivity = com::Query<IFeatureClassConnectivity>(dataset.Unknown());
  com::Ref<IHostEnumFeatureClass> related;
  // Without related classes there is nothing to find, which counts as success.
  if (!connectivity || FAILED(connectivity->get_RelatedClasses(related.Out())) || !related) return S_OK;
  for (com::Ref<IHostFeatureClass> each; related->Next(each.Out()) == S_OK && each;) {
    com::String key;
    std::u16string where;
    if (storedOnly) {
      const std::u16string stored = EditedRows(each.As<IHostTable>(), &IHostEditedRows::get_Stored);
      // The class must be skipped here, because an empty condition would read all its rows.
      if (stored.empty()) continue;
      RETURN_IF_FAILED(each->get_OIDFieldName(key.Out()));
      where = sql::InList(key.view(), stored);
    }
    RETURN_IF_FAILED(ReadLinks(each, where, links));
  }
  return ForgetFound(dataset, links);
}

HRESULT ForgetFound(SurveyDataset& dataset, LostLinks* links) {
  constexpr std::size_t kAtOnce = 20'000;  // IDs in one condition
  // The IDs are copied first, since the loop erases from the map. 45,000 points take three
  // queries, for 20,000, 20,000 and 5,000 IDs.
  const std::vector<int32_t> points = PointsOf(*links);
  for (std::size_t at = 0; at < points.size(); at += kAtOnce) {
    const std::span some = std::span(points).subspan(at, std::min(kAtOnce, points.size() - at));
    // After a failure the map still holds points that nobody has looked up, so it doesn't tell
    // which links are lost.
    RETURN_IF_FAILED(ForEachRowWhere(dataset.internal().GetSystemTable(table::SPID),
                                     sql::In(u"UniqueID", some), [&](IHostRow* row) -> HRESULT {
                                       int32_t id = -1;
                                       RETURN_IF_FAILED(ReadInteger(row, SPIDField::UniqueID, &id));
                                       links->erase(id);
                                       return S_OK;
                                     }));
  }
  return S_OK;
}

std::vector<int32_t> PointsOf(const LostLinks& links) {
  std::vector<int32_t> points;
  // The keys of the map make the IDs ascending and free of duplicates.
  for (const auto& [point, features] : links) points.push_back(point);
  return points;
}

}  // namespace fieldstore
