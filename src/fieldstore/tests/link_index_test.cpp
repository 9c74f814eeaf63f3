/*
 * Checks how links are filed under their vertices and found again by feature or by point, and when
 * a vertex counts as lying on its point. Put replaces a link at the same vertex, Remove ignores
 * unknown ones, and -1 asks for a whole class. A point is listed while some vertex names it.
 */
#include "fieldstore/links/link_index.h"

#include <gtest/gtest.h>

using namespace fieldstore;

namespace {

std::vector<VertexKey> Vertices(const std::vector<VertexLink>& links) {
  std::vector<VertexKey> vertices;
  for (const VertexLink& link : links) vertices.push_back(link.at);
  return vertices;
}
using Keys = std::vector<VertexKey>;

TEST(LinkIndex, FindsByFeatureAndPoint) {
  LinkIndex links;
  for (const VertexLink& link : {VertexLink{{1, 7, 0}, 40}, VertexLink{{1, 7, 2}, 50},
                                 VertexLink{{1, 8, 1}, 40}, VertexLink{{2, 7, 0}, 40}}) {
    links.Put(link);
  }
  EXPECT_EQ(Vertices(links.OfFeature(1, 7)), (Keys{{1, 7, 0}, {1, 7, 2}}));
  EXPECT_EQ(Vertices(links.OfFeature(1, -1)), (Keys{{1, 7, 0}, {1, 7, 2}, {1, 8, 1}}));
  EXPECT_EQ(Vertices(links.OfPoint(40)), (Keys{{1, 7, 0}, {1, 8, 1}, {2, 7, 0}}));

  links.Put({{1, 7, 0}, 50});  // linked to another point
  links.Remove({2, 7, 0});
  links.Remove({9, 9, 9});
  EXPECT_EQ(Vertices(links.OfPoint(40)), (Keys{{1, 8, 1}}));
  EXPECT_EQ(Vertices(links.OfPoint(50)), (Keys{{1, 7, 0}, {1, 7, 2}}));
  links.Remove({1, 8, 1});
  EXPECT_EQ(links.Points(), (std::vector<int32_t>{50}));
}

TEST(VertexLink, SnapsWithinTheTolerance) {
  VertexLink link{.vertex = {100, 200}};
  EXPECT_FALSE(link.Snapped(10));  // nobody knows where the point is
  // The tolerance applies to x and y separately: this end is about 0.71 away but 0.5 in either
  // direction.
  link.end = {100.5, 199.5};
  EXPECT_TRUE(link.Snapped(0.5));
  link.end = {100.5, 199.4};
  EXPECT_FALSE(link.Snapped(0.5));
}

}  // namespace
