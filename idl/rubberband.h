// Shapes that follow the pointer while editing.
#pragma once

#include "idl/types.h"

struct IHostPoint;
struct IHostSegment;
struct IHostSymbol;

enum voskSurveyLineFeedbackPhase : int32_t {
  voskSurveyLineFeedbackPoint1 = 1,
  voskSurveyLineFeedbackPoint2 = 2,
};

enum voskSurveyCircleFeedbackPhase : int32_t {
  voskSurveyCircleFeedbackCenter = 1,
  voskSurveyCircleFeedbackRadius = 2,
};

enum voskSurveyAngleFeedbackPhase : int32_t {
  voskSurveyAngleFeedbackLine1 = 1,
  voskSurveyAngleFeedbackLine2 = 2,
};

// A temporary figure on the map. Drawing it where it is shown removes it; after a repaint of the map it isn't
// shown, and drawing brings it back.
struct ISurveyFeedback : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{D37B6C81-F198-11D4-9BED-00C04F5AAA62}"_guid;
  virtual HRESULT Init(IUnknown* Application) = 0;
  virtual HRESULT DrawFeedback() = 0;
  virtual HRESULT EraseFeedback() = 0;
  virtual HRESULT ResetFeedback() = 0;  // erases, and forgets what was given
};

struct IStraightLineFeedback : ISurveyFeedback {
  using Base = ISurveyFeedback;
  static constexpr GUID iid = "{C1E876B3-F18A-11D4-9BED-00C04F5AAA62}"_guid;
  virtual HRESULT SetFeedbackByPoints(VARIANT_BOOL InfiniteLine, IHostPoint* Point, VARIANT_BOOL StartPoint,
                                      VARIANT_BOOL MouseMove) = 0;
  virtual HRESULT SetFeedbackBySegment(VARIANT_BOOL InfiniteLine, IHostSegment* Segment) = 0;
  virtual HRESULT SetFeedbackText(BSTR Text, IHostPoint* Position) = 0;
  virtual HRESULT NextFeedbackPhase(voskSurveyLineFeedbackPhase* Phase) = 0;
  virtual HRESULT get_Distance(double* Distance) = 0;  // map units
  // Radians from north, below pi: the line has no sense.
  virtual HRESULT get_Direction(double* Direction) = 0;
  virtual HRESULT get_LineSymbol(IHostSymbol** LineSymbol) = 0;
  virtual HRESULT get_TextSymbol(IHostSymbol** TextSymbol) = 0;
};

struct ICircleFeedback : ISurveyFeedback {
  using Base = ISurveyFeedback;
  static constexpr GUID iid = "{DEE33583-F409-11D4-9BEC-00C04F5B9529}"_guid;
  virtual HRESULT SetFeedbackByPoint(IHostPoint* Point) = 0;
  virtual HRESULT SetFeedbackText(BSTR Text, IHostPoint* Position) = 0;
  virtual HRESULT NextFeedbackPhase(voskSurveyCircleFeedbackPhase* Phase) = 0;
  virtual HRESULT get_Radius(double* Radius) = 0;  // map units
  virtual HRESULT get_LineSymbol(IHostSymbol** LineSymbol) = 0;
  virtual HRESULT get_TextSymbol(IHostSymbol** TextSymbol) = 0;
};

struct IAngleFeedback : ISurveyFeedback {
  using Base = ISurveyFeedback;
  static constexpr GUID iid = "{DEE33587-F409-11D4-9BEC-00C04F5B9529}"_guid;
  virtual HRESULT SetFeedbackByPoints(IHostPoint* Point, VARIANT_BOOL StartPoint,
                                      VARIANT_BOOL MouseMove) = 0;  // does nothing
  virtual HRESULT SetFeedbackBySegment(IHostSegment* Segment) = 0;
  virtual HRESULT SetFeedbackText(BSTR Text, IHostPoint* Position) = 0;
  virtual HRESULT NextFeedbackPhase(voskSurveyAngleFeedbackPhase* Phase) = 0;
  // Radians, clockwise from the first line to the second, below pi.
  virtual HRESULT get_Angle(double* Angle) = 0;
  virtual HRESULT get_LineSymbol(IHostSymbol** LineSymbol) = 0;
  virtual HRESULT get_TextSymbol(IHostSymbol** TextSymbol) = 0;
};

// Marks the place to which the pointer snaps.
struct ISnapAgentFeedback : ISurveyFeedback {
  using Base = ISurveyFeedback;
  static constexpr GUID iid = "{DEE33589-F409-11D4-9BEC-00C04F5B9529}"_guid;
  virtual HRESULT SetFeedbackByPoint(BSTR Text, IHostPoint* SnapPosition) = 0;
  virtual HRESULT get_SnapSymbol(IHostSymbol** SnapSymbol) = 0;  // not handed out: E_FAIL
};

inline constexpr CLSID CLSID_SnapAgentFeedback = "{DEE3358A-F409-11D4-9BEC-00C04F5B9529}"_guid;
inline constexpr CLSID CLSID_StraightLineFeedback = "{DEE33586-F409-11D4-9BEC-00C04F5B9529}"_guid;
inline constexpr CLSID CLSID_CircleFeedback = "{DEE33584-F409-11D4-9BEC-00C04F5B9529}"_guid;
inline constexpr CLSID CLSID_AngleFeedback = "{DEE33588-F409-11D4-9BEC-00C04F5B9529}"_guid;
inline constexpr GUID LIBID_Rubberband = "{4A030F38-F710-11D4-9BED-00C04F5B9529}"_guid;
