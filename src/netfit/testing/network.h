// Networks for the tests, handed over and adjusted as a caller does it.
#pragma once

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <cstring>
#include <filesystem>
#include <fstream>
#include <initializer_list>
#include <sstream>
#include <string>
#include <vector>

#include "geodesy/geodesy.h"
#include "idl/netfit.h"

// Builds a small survey network in the caller's own record structures and runs the exported
// functions on it. A test adds stations and observations, may then shift or spoil any record, and
// calls a run method, which hands everything over first. Results come back in the same memory:
// adjusted coordinates in `stations`, residuals and tests over `observations`, estimated
// parameters in `settings`. A second run from the same start therefore needs saved copies.
// Messages go to a temporary directory that lasts as long as the object.
struct Network {
  Adjora::_SETTINGS settings{};
  std::vector<Adjora::_STATION> stations;
  std::vector<Adjora::_OBSERVATION> observations{1};  // element 0 isn't the kernel's
  Adjora::_STATISTICS statistics{};
  std::vector<Adjora::_LOOP_RESULT> loops;
  std::filesystem::path directory;

  Network(unsigned dimension, unsigned phase) {
    // mkdtemp replaces the six X in place, so the template must be a writable array.
    char name[] = "/tmp/netfit-XXXXXX";
    directory = mkdtemp(name);
    std::strcpy(settings.szDirectory, directory.c_str());
    std::strcpy(settings.szProjectFile, "net");
    std::strcpy(settings.szMessageFile, "net.msg");
    std::strcpy(settings.szCovarianceFile, "net.var");
    settings.nDimension = dimension;
    settings.nPhase = phase;
    std::strcpy(settings.szLinearUnit, "m");
    settings.dLinearUnitFactor = 1;
    settings.nMaxIterations = 10;
    settings.dIterationCriterion = 1e-7;
    settings.dSingularityCriterion = 1e-6;
    settings.nMaxVarCompIterations = 5;
    settings.dVarCompTolerance = 0.01;
    settings.bTerrestrialCoords = settings.bGpsCoords = settings.bTerrestrialObs = settings.bGpsObs = 1;
    settings.dSigma = 1;
    settings.dAlpha0 = 0.001;
    settings.dBeta = 0.8;
    settings.nEllipsoid = 21;
    for (int i = 0; i < 10; ++i) {
      settings.dScale[i] = 1;
      settings.dRefraction[i] = 0.13;
      settings.nScaleFixed[i] = settings.nRefractionFixed[i] = settings.nAzOffsetFixed[i] = 1;
    }
  }
  ~Network() {
    // The set-up keeps pointers to the caller's records, which are destroyed right after this
    // body, so it has to end first.
    Adjora::Release();
    std::filesystem::remove_all(directory);
  }
  Network(const Network&) = delete;

  // `known`: 10 height, 11 position, 12 both; 0 none. Returns the station's number.
  uint32_t Add(const char* name, double lat, double lon, double h = 0, uint32_t known = 0) {
    Adjora::_STATION s{};
    std::memcpy(s.szName, name, std::min(std::strlen(name), sizeof s.szName));
    s.nType = known ? 8 : 1;
    s.nKnown = known;
    s.nCoordKind = 1;
    s.dX = lat;
    s.dY = lon;
    s.dH = h;
    s.dSdFactor = 1;
    stations.push_back(s);
    return static_cast<uint32_t>(stations.size());
  }

  // A pointing; elements that are 0 weren't observed.
  Adjora::_OBSERVATION& Observe(uint32_t from, uint32_t to, double direction, double distance, double zenith,
                                std::initializer_list<double> sd) {
    Adjora::_OBSERVATION o{};
    // Zero stands for not observed: a direction of exactly 0 would be lost. A missing element gets
    // code 0 and is switched off.
    o.nCode1 = direction != 0;
    o.nCode2 = distance != 0 ? 2 : 0;
    o.nCode3 = zenith != 0 ? 3 : 0;
    o.nOff1 = !o.nCode1;
    o.nOff2 = !o.nCode2;
    o.nOff3 = !o.nCode3;
    o.nFrom = from;
    o.nTo = to;
    o.dValue1 = direction;
    o.dValue2 = distance;
    o.dValue3 = zenith;
    int i = 0;
    for (double value : sd) o.dSd[i++] = value;
    observations.push_back(o);
    // The reference holds until the next observation is added, which may move the vector.
    return observations.back();
  }

  // A levelled height difference.
  Adjora::_OBSERVATION& Level(uint32_t from, uint32_t to, double difference, double length) {
    Adjora::_OBSERVATION& o = Observe(from, to, 0, 0, 0, {length, 3.2e-5});
    o.nCode1 = 5;
    o.nOff1 = 0;
    o.dValue1 = difference;
    o.nCode2 = 2;  // switched off; only records with an element of a total station take part
    return o;
  }

  // What an instrument without errors would read from the
  // stations' present coordinates, with refraction 0.13.
  Adjora::_OBSERVATION& Simulate(uint32_t from, uint32_t to, std::initializer_list<double> sd) {
    const geodesy::Ellipsoid ellipsoid;
    const Adjora::_STATION &a = stations[from - 1], &b = stations[to - 1];
    const geodesy::Xyz p = ellipsoid.ToXyz({a.dX, a.dY, a.dH}), q = ellipsoid.ToXyz({b.dX, b.dY, b.dH});
    const double x = q.x - p.x, y = q.y - p.y, z = q.z - p.z;
    // Turns the chord by the longitude of `a`, then by its latitude, into the horizon of `a`. At
    // latitude and longitude 0 this leaves north = z, east = y and up = x.
    const double out = x * std::cos(a.dY) + y * std::sin(a.dY);  // away from the axis
    const double north = z * std::cos(a.dX) - out * std::sin(a.dX),
                 up = z * std::sin(a.dX) + out * std::cos(a.dX);
    const double east = y * std::cos(a.dY) - x * std::sin(a.dY);
    const double distance = std::sqrt(x * x + y * y + z * z);
    // The station number, taken as radians, is the orientation the adjustment has to find. From
    // station 1 an azimuth of -3 becomes -2 and is raised by a full turn to 4.283.
    const double direction = std::atan2(east, north) + from;  // each station has its own zero
    // Refraction makes the target appear higher, so the angle shrinks by 0.13 s / 2R, about 3e-6
    // over 300 m.
    return Observe(from, to, direction < 0 ? direction + 2 * M_PI : direction, distance,
                   std::atan2(std::hypot(north, east), up) - 0.13 * distance / (2 * geodesy::kEarthRadius),
                   sd);
  }

  void HandOver() {
    Adjora::Initialize(settings);
    Adjora::SetStations(stations.data(), static_cast<unsigned>(stations.size()));
    // Element 0 isn't counted: the number handed over is that of the last record.
    Adjora::SetObservations(observations.data(), static_cast<unsigned>(observations.size() - 1));
  }
  int Adjust() {
    HandOver();
    return Adjora::Adjust(statistics, 0);
  }

  const Adjora::_OBSERVATION_RESULT& Result(size_t record) const {
    return reinterpret_cast<const Adjora::_OBSERVATION_RESULT&>(observations[record]);
  }
  int PreRun() {
    HandOver();
    return Adjora::PreRun(0);
  }
  int Approximate() {
    HandOver();
    return Adjora::COGO(0);
  }
  int Loops() {
    HandOver();
    return Adjora::Loops(loops, 0);
  }

  std::string File(const char* name) const {
    std::ifstream file(directory / name, std::ios::binary);
    std::stringstream text;
    text << file.rdbuf();
    return text.str();
  }
  std::string Messages() const { return File("net.msg"); }
};

// Four stations, all joined by levelling; A is known. Everything
// fits within its precision when C is 3.7180 above D.
struct LevellingNetwork : Network {
  // Six lines for three unknown heights leave three redundant. The loop A, B, C, D, A closes to
  // 2.3431 + 2.7725 - 3.7180 - 1.3941 = 0.0035 m with the default, to 0.0185 m with -3.7030.
  explicit LevellingNetwork(double cd = -3.7180) : Network(1, 3) {
    const uint32_t a = Add("A", 0.9, 0.1, 10, 10), b = Add("B", 0.90001, 0.1, 12.3),
                   c = Add("C", 0.90002, 0.1001, 15.1), d = Add("D", 0.9, 0.1001, 11.4);
    Level(a, b, 2.3431, 400);
    Level(b, c, 2.7725, 900);
    Level(c, d, cd, 600);
    Level(d, a, -1.3941, 500);
    Level(a, c, 5.1128, 1100);
    Level(b, d, -0.9477, 700);
  }
};
