/*
 * Sorts vertices into links and conflicts, working with indices into the caller's list. Three
 * checks run in turn: several points near one vertex, several vertices of one feature near one
 * point, and vertices of different features near one point. A vertex caught more than once keeps
 * its first place in the list of conflicts, and its type becomes the one for several. Whatever no
 * check has caught, and has no ID yet, becomes a link.
 */
#include "linkwright/run/link_run.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <utility>

namespace linkwright {

namespace {

using Group = std::vector<std::size_t>;  // vertices near one point, in their order
using Feature = std::pair<int32_t, int32_t>;

class Run {
 public:
  // Both lists are kept by reference and have to outlive the run.
  Run(const std::vector<RunVertex>& vertices, const std::vector<double>& coincident)
      : vertices_(vertices), coincident_(coincident), places_(vertices.size(), -1) {}

  RunResult Go() {
    for (std::size_t i = 0; i < vertices_.size(); ++i) {
      if (vertices_[i].near.size() > 1) Report(i, voskSurveyMultipleDorovaVovere);
    }
    const std::vector<Group> groups = GroupByPoint();
    // This check finishes for all points before the next one starts; in a single loop the
    // conflicts would come in another order.
    for (const Group& group : groups) FindSameFeature(group);
    for (const Group& group : groups) FindDifferentFeatures(group);
    for (std::size_t i = 0; i < vertices_.size(); ++i) {
      // A vertex with an ID isn't linked again, though the checks above may report it. One that
      // passes has exactly one point near.
      if (places_[i] < 0 && !vertices_[i].near.empty() && vertices_[i].id <= 0) result_.links.push_back(i);
    }
    return std::move(result_);
  }

 private:
  Feature FeatureOf(std::size_t vertex) const {
    return {vertices_[vertex].key.featureClass, vertices_[vertex].key.feature};
  }

  void Report(std::size_t vertex, voskSurveyLinkConflictType type) {
    // The first report fixes the place. A second of the same type changes nothing, one of another
    // type makes it voskSurveySeveralTypes, and it stays so whatever follows. A vertex near two
    // points that shares one of them with a vertex of its own feature ends like that.
    if (places_[vertex] < 0) {
      places_[vertex] = std::ssize(result_.conflicts);
      result_.conflicts.push_back({vertex, type});
      return;
    }
    voskSurveyLinkConflictType& known = result_.conflicts[places_[vertex]].type;
    if (known != type) known = voskSurveySeveralTypes;
  }

  // Points in the order in which the vertices came near them.
  std::vector<Group> GroupByPoint() const {
    // A vertex is in the group of each point near it: with vertex 0 near A, and vertex 1 near B
    // and A, the groups are {0, 1} for A and {1} for B.
    std::vector<Group> groups;
    std::map<RunPoint, std::size_t> places;
    for (std::size_t i = 0; i < vertices_.size(); ++i) {
      for (const RunPoint& point : vertices_[i].near) {
        const auto [place, isNew] = places.try_emplace(point, groups.size());
        if (isNew) groups.emplace_back();
        groups[place->second].push_back(i);
      }
    }
    return groups;
  }

  void FindSameFeature(const Group& group) {
    // Gives positions in the vector, which keeps the features in the order they appear; walking
    // the map itself would go by their numbers.
    std::map<Feature, std::size_t> places;
    std::vector<Group> features;
    for (const std::size_t vertex : group) {
      const auto [place, isNew] = places.try_emplace(FeatureOf(vertex), features.size());
      if (isNew) features.emplace_back();
      features[place->second].push_back(vertex);
    }
    for (const Group& feature : features) {
      // A feature can't say which of its vertices near a point is meant when there are two or
      // more, so all of them are reported.
      if (feature.size() < 2) continue;
      for (const std::size_t vertex : feature) Report(vertex, voskSurveySameFeature);
    }
  }

  // Numbers for the places of the vertices: those that lie on each other have the same.
  std::map<std::size_t, int> PlacesOf(const Group& group) const {
    std::map<std::size_t, int> numbers;
    int last = 0;
    const double coincident = coincident_[vertices_[group.front()].near.front().dataset];  // one for all
    // Nothing counts as lying together then: even vertices with equal coordinates get different
    // numbers.
    if (coincident < 0) {
      for (const std::size_t vertex : group) numbers[vertex] = last++;
      return numbers;
    }
    Group sorted = group;
    std::stable_sort(sorted.begin(), sorted.end(),
                     [&](std::size_t a, std::size_t b) { return vertices_[a].x < vertices_[b].x; });
    for (std::size_t i = 0; i < sorted.size(); ++i) {
      const RunVertex& vertex = vertices_[sorted[i]];
      int number = -1;
      // Goes back from the vertex just before i and, thanks to the order by x, stops at the first
      // that is too far left. Closeness carries on from one to the next: with a distance of 2 and
      // equal y, vertices at x = 0, 2 and 4 all get number 0, although the outer two are 4 apart.
      for (std::size_t j = i; number < 0 && j-- > 0 && vertex.x - vertices_[sorted[j]].x <= coincident;) {
        if (std::abs(vertex.y - vertices_[sorted[j]].y) <= coincident) number = numbers[sorted[j]];
      }
      numbers[sorted[i]] = number < 0 ? last++ : number;
    }
    return numbers;
  }

  // A vertex is uncertain when another feature has one near the same point at another place. Counting tells,
  // without comparing all with all.
  void FindDifferentFeatures(const Group& group) {
    const std::map<std::size_t, int> places = PlacesOf(group);
    std::map<Feature, int> ofFeature;
    std::map<int, int> atPlace;
    std::map<std::pair<Feature, int>, int> ofBoth;
    for (const std::size_t vertex : group) {
      const int place = places.at(vertex);
      ++ofFeature[FeatureOf(vertex)];
      ++atPlace[place];
      ++ofBoth[{FeatureOf(vertex), place}];
    }
    Group uncertain;
    for (const std::size_t vertex : group) {
      const Feature feature = FeatureOf(vertex);
      const int place = places.at(vertex);
      // The right side counts the vertices that share the feature or the place, those that share
      // both just once; if the group is larger, some vertex differs in both. Take feature A at
      // places 0 and 1, and B at place 0. A at 0 has 2 + 2 - 1 = 3 of 3 and is fine; A at 1 has 2
      // + 1 - 1 = 2 and B has 1 + 2 - 1 = 2, so both are uncertain.
      if (std::ssize(group) > ofFeature[feature] + atPlace[place] - ofBoth[{feature, place}])
        uncertain.push_back(vertex);
    }
    if (uncertain.empty()) return;
    // The first one, those that stand against it, the others.
    const std::size_t first = uncertain.front();
    const auto stands = [&](std::size_t vertex) {
      return vertex == first ||
             (FeatureOf(vertex) != FeatureOf(first) && places.at(vertex) != places.at(first));
    };
    // Stable, so both parts keep the order of the vertices. It affects just those that no earlier
    // check has reported; the others have their places.
    std::stable_partition(uncertain.begin(), uncertain.end(), stands);
    for (const std::size_t vertex : uncertain) Report(vertex, voskSurveyDifferentFeature);
  }

  const std::vector<RunVertex>& vertices_;
  const std::vector<double>& coincident_;
  std::vector<std::ptrdiff_t> places_;  // among the conflicts; -1: in none
  RunResult result_;
};

}  // namespace

RunResult FindLinks(const std::vector<RunVertex>& vertices, const std::vector<double>& coincident) {
  return Run(vertices, coincident).Go();
}

}  // namespace linkwright
