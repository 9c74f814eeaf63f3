#pragma once

#include <functional>
#include <optional>
#include <string>
#include <unordered_map>
#include <vector>

#include "common/field_files/file_position.h"
#include "jobport/core/labels.h"
#include "os/locale.h"

namespace jobport {

inline constexpr double kUSSurveyFoot = 1200.0 / 3937;  // in metres

struct FileUnits {
  double metres = 1, gons = 1;  // per unit
  bool sexagesimal = false;     // angles as ddd.mmss
};

// What a job file says. Angles in gon, lengths but those of positions in metres; indexes, -1 for none.
struct Job {
  struct Point {
    std::string name;
    int date;
  };
  struct Coordinate {
    int point;
    common::FilePosition position;
  };
  struct Setup {
    int station, date;
    std::optional<double> instrumentHeight = {};
  };
  struct Sight {
    int target, setup, date;
    double rodHeight;
    std::optional<double> direction = {}, zenith = {}, slopeDistance = {};
  };
  struct Feature {
    std::string code;
    int point;
  };
  enum class Kind { kPoint, kCoordinate, kSetup, kSight, kFeature };

  std::vector<Point> points;
  std::vector<Coordinate> coordinates;
  std::vector<Setup> setups;
  std::vector<Sight> sights;
  std::vector<Feature> features;
  std::vector<os::DateTime> dates;
  std::vector<std::pair<Kind, int>> order;  // in the file
};

// Reads a file line by line.
class JobReader {
 public:
  // `lost`: a part of the file isn't in the job, else it is only worth telling.
  using Report = std::function<void(std::string_view text, bool lost)>;

  // `units` are those of files that don't tell theirs, `foot` the metres of the one that they mean. The date
  // is that of the file.
  JobReader(FileUnits units, double foot, std::optional<os::DateTime> date, Report report);

  // The units hold for what stands before their first record, too. False: there is none.
  bool FindUnits(std::string_view text);
  void ReadLine(std::string_view line, std::size_t number);
  const Job& job() const { return job_; }

 private:
  void Read(const Label& label);
  void ReadName(const Label& label);
  void ReadNumber(const Label& label);
  void ReadUnits(const Label& label);
  void ReadDate(const Label& label);
  void AddFeature(const Label& label);
  template <class T>
  void Put(const Label& label, int point, T value, std::optional<T>* place);
  void PutRodHeight(const Label& label, double metres, Job::Sight* sight);
  void PutPlace(const Label& label, std::size_t part, double value);
  int FindPoint(const std::string& name);
  template <class T>
  int Add(std::vector<T>* all, T item, Job::Kind kind);
  void Tell(const Label& label, std::string_view what, bool lost);

  const FileUnits usual_;
  const double foot_;
  const Report report_;
  Job job_;
  std::unordered_map<std::string, int> named_;
  std::size_t line_ = 0;

  FileUnits units_;
  os::DateTime time_;
  bool dated_ = false;  // the day is known
  int date_ = -1;
  double rodHeight_ = 0;
  bool rodsComeFirst_ = false;
  int point_ = -1, coordinate_ = -1, setup_ = -1, sight_ = -1;
};

// ddd.mmss in degrees. Taken apart as text: a fraction of a number would lose whole minutes.
// 62.8766 isn't one: its file is in gons or in decimal degrees, whatever was said of it.
std::optional<double> ReadSexagesimal(std::string_view text);

}  // namespace jobport
