// The least-squares kernel's functions and records.
//
// Calling order: Initialize, SetStations, SetObservations, any number of runs, Release. The kernel keeps the
// addresses of the settings record and of both arrays and writes results into them, so they must live until
// Release or the next Initialize. It keeps its own copy of what it read: Adjust overwrites the observation
// records with results, and records with results in them mean nothing as input.
//
// A run returns 1 on success. On failure it returns 0, leaves the caller's records as they were, and the last
// lines of the message file say why. One set-up per process, one call at a time.
//
// An adjustment that ends at nMaxIterations succeeds, too: as long as dMaxCorrection exceeds
// dIterationCriterion, its results are preliminary.
//
// Angles are radians, lengths metres. Residuals are observed minus adjusted. The first
// coordinate of a station is always its latitude (north), the second its longitude (east), in
// covariances too. In phase 4 the coordinates hold the known stations fixed, while residuals and
// test values come from the solution that weights them.
#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#define NETFIT_EXPORT __attribute__((visibility("default")))

namespace Adjora {

#pragma pack(push, 1)

struct _STATION {
  char szName[17];
  uint32_t nType;   // 8: station with known coordinates. Out: 7 after Adjust, 1 after COGO
  uint32_t nKnown;  // of type 8: 10 height known, 11 position, 12 both. Out: 1 height adjusted, 2 position, 3
                    // both; 8 after COGO, 0 if it wasn't found
  uint32_t reserved1;
  uint32_t nSelect;  // bit 0: not in the run
  uint8_t reserved2[12];
  uint32_t nCoordKind;   // bit 0: latitude, longitude, height, the only kind taken. 0: as the station before
  uint32_t nKnownFlags;  // bits 0 and 1: position known; 4 or 8: height known, and its kind
  uint32_t nAux1;
  uint32_t nAux2;
  double dX;  // latitude
  double dY;  // longitude
  double dH;
  double reserved3;
  double dSdFactor;  // factor of the standard deviations that dCov gives
  double dCov[6];    // XX, XY, XH, YY, YH, HH
  double reserved4[4];
  double dEllA;  // absolute standard ellipse; its bearing runs from north to east, -pi/2 to pi/2
  double dEllB;
  double dEllPhi;
  double dSdH;
};
static_assert(sizeof(_STATION) == 213);

// One pointing with up to three elements. Elements 1 to n of the caller's array are used, element 0 never.
struct _OBSERVATION {
  uint16_t nOff1, nOff2, nOff3;     // 0 used, else not
  uint16_t nCode1, nCode2, nCode3;  // 1 direction, 2 distance, 3 zenith angle, 4 azimuth, 5 height difference
  uint16_t nSet1, nSet2, nSet3;     // direction set 0 to 99; scale, refraction or azimuth-offset set 0 to 9
  uint32_t nFrom, nTo;              // stations, numbered from 1
  uint8_t reserved[8];
  double dInstrHeight, dTargetHeight;
  double dValue1, dValue2, dValue3;
  double dSd[6];  // per element: constant term; term per distance (angles: rad m, distances: m/m)
  uint16_t nTsDim;
  double dCentring[4];  // instrument: centring, height; target: centring, height
  uint32_t nGroup;      // variance-component group, 0 none
};
static_assert(sizeof(_OBSERVATION) == 160);

// What Adjust leaves in the same 160 bytes. Fields of elements that the run didn't use keep their bytes.
struct _OBSERVATION_RESULT {
  int32_t nRedundancy[3];  // percent
  uint8_t reserved1[4];
  double
      dRelative[4];  // relative ellipse of the two stations: a, b, bearing; standard deviation of the height
  double dResidual[3];
  double dMdb[3];  // minimal detectable bias
  double dBiasToNoise[3];
  float fWTest[3];
  uint8_t reserved2[4];
  double dTTest;  // of a GPS triplet
  uint8_t reserved3[16];
};
static_assert(sizeof(_OBSERVATION_RESULT) == 160);

struct _SETTINGS {
  char szTitle[41];
  char szDirectory[256];
  char szProjectFile[13];
  char szMessageFile[13];
  char szCovarianceFile[13];
  uint32_t bDesign;     // not 0: precision and reliability of a plan, without observed values
  uint32_t nPhase;      // 1 free, 3 known coordinates weighted, 4 known coordinates fixed; 2 is taken as 4
  uint32_t nAngleUnit;  // of the reports: 0 gon, 1 degrees, 2 degrees, minutes, seconds
  char szLinearUnit[4];
  char szLinearUnitName[21];
  double dLinearUnitFactor;  // metres per unit
  uint32_t nMaxIterations;
  double dIterationCriterion;
  double dSingularityCriterion;
  uint32_t nDimension;       // 1, 2 or 3
  uint32_t nOutputFormat;    // covariance file: 0 none, 1, 3, 4 full matrix, 2 blocks per station
  uint32_t nVarianceFactor;  // scale precision by the estimated factor: 0 never, 1 if rejected, 2 always
  uint32_t nVarCompMode;     // 0 none, 1 terrestrial and GPS, 2 per kind, 3 per kind and nGroup
  uint32_t nMaxVarCompIterations;
  double dVarCompTolerance;
  uint32_t bTerrestrialCoords, bGpsCoords, bTerrestrialObs, bGpsObs;
  uint32_t bGeoid;
  uint32_t nGpsCoordType;
  double dSigma;  // standard deviation of unit weight
  double dAlpha0;
  double dBeta;
  double reserved1[2];
  uint8_t reserved2[31];
  uint32_t nEllipsoid;  // 0: the next two fields; 20 WGS 72, 21 WGS 84
  double dSemiMajor;
  double dInvFlattening;
  uint32_t nProjection;
  double dScale[10];
  double dRefraction[10];
  double dAzOffset[10];
  uint32_t nScaleFixed[10];
  uint32_t nRefractionFixed[10];
  uint32_t nAzOffsetFixed[10];
  double dGpsParam[8];  // 1 to 7
  double dGpsParamSd[8];
  uint32_t nGpsParamObserved[8];
  uint32_t reserved3[14];
};
static_assert(sizeof(_SETTINGS) == 1124);

struct _REJECTED_TEST {
  uint32_t nNumber;  // record, or station of a known coordinate; 0: no further entry
  uint32_t nCode;    // 10 x element code + set; of a known coordinate 0, 1, 2 for latitude, longitude, height
  double dTest;
  double dFactor;  // test value over critical value
  double dError;   // estimated error
};

struct _REJECTED_GROUP {
  uint32_t nNumber;  // station, or record of a GPS triplet; 0: no further entry
  uint32_t nCode;    // dimension of the station's test; 10 x element code + set of a triplet
  double dTest;
  double dFactor;
  double dError[3];
};

struct _STATISTICS {
  uint32_t nUnknowns;
  uint32_t nCoordinates, nOrientations, nScales, nRefractions, nAzOffsets, nGpsParams, nAddParams;
  uint32_t nObservations;
  uint32_t nDirections, nDistances, nZenithAngles, nAzimuths, nHeightDifferences, nGpsDifferences,
      nGpsCoordinates;
  uint32_t nKnownCoordinates, nGpsParamsObserved;
  uint32_t nDegreesOfFreedom;
  uint32_t nIterations;
  double dMaxCorrection;
  double dConfidenceF, dConfidence2, dConfidence3;  // 1 - significance level
  double dLambda0;
  double dCriticalW, dCriticalT2, dCriticalT3, dCriticalF;
  double dFTest;
  _REJECTED_TEST knownCoordinates[10];
  _REJECTED_GROUP knownStations[10];
  _REJECTED_TEST observations[10];
  _REJECTED_GROUP gpsTriplets[10];
  _REJECTED_TEST antennaHeights[10];
};
static_assert(sizeof(_STATISTICS) == 2080);

#pragma pack(pop)

struct _LOOP_RESULT {
  std::vector<uint32_t> stations;  // in running order, numbered from 1
  uint32_t nKind = 0;              // 5 height differences, 6 GPS baselines
  uint32_t reserved1[2] = {};
  double dX = 0, dY = 0, dZ = 0;     // misclosures
  double dWx = 0, dWy = 0, dWz = 0;  // their test values
  double dLength = 0;
  double dWCritical = 0;
  uint8_t reserved2[16] = {};
};

// `parent` is the window that owns the progress window, 0 for none.
NETFIT_EXPORT int Initialize(_SETTINGS& settings);
NETFIT_EXPORT int SetStations(_STATION* stations, unsigned count);
NETFIT_EXPORT int SetObservations(_OBSERVATION* observations, unsigned count);
NETFIT_EXPORT int PreRun(uint32_t parent);
NETFIT_EXPORT int COGO(uint32_t parent);
NETFIT_EXPORT int Loops(std::vector<_LOOP_RESULT>& loops, uint32_t parent);
NETFIT_EXPORT int Adjust(_STATISTICS& statistics, uint32_t parent);
NETFIT_EXPORT void Release();

// The factor that turns a standard deviation (dimension 1) or standard ellipse (2)
// into the confidence region of this probability.
NETFIT_EXPORT double MultiplierConfidence(double probability, unsigned dimension);

}  // namespace Adjora

// The kernel's own list of loop results, from which Loops fills the caller's.
class NETFIT_EXPORT CLoopResults : public Adjora::_LOOP_RESULT {
 public:
  virtual ~CLoopResults() = default;
};

class NETFIT_EXPORT CLoopResultsPtrArray {
 public:
  void Add(std::unique_ptr<CLoopResults> result) { results_.push_back(std::move(result)); }
  size_t GetSize() const { return results_.size(); }
  const CLoopResults& operator[](size_t i) const { return *results_[i]; }

 private:
  std::vector<std::unique_ptr<CLoopResults>> results_;
};
