// Names of converters: what lists show of them before any of them is made.
#pragma once

#include "idl/types.h"

// Marks, one for each name.
struct IAsciiConverterName : IUnknown {
  using Base = IUnknown;
  // A mark adds no methods to IUnknown, so the answer to QueryInterface for this id is all that it
  // tells a caller. Names and descriptions have to come through the other interfaces of the
  // object.
  static constexpr GUID iid = "{79A3323E-D68A-11D4-A970-0050043026D0}"_guid;
};

struct IJobportName : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{B55417C6-FCF9-11D4-9FCD-00104B4C8512}"_guid;
};

struct IWordportName : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{FDFE447D-A9B4-11D4-91FA-00508B48AE82}"_guid;
};

struct ISDRConverterName : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{FC730E7B-07C2-11D5-9FDE-00104B4C8512}"_guid;
};

struct ITDSCoordConverterName : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{AD72FCA2-69D0-11D4-AC8F-00A024CFF299}"_guid;
};

struct ITDSRawConverterName : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{7284A105-EB1B-11D4-974F-00105A46CDDF}"_guid;
};

// Each answers ISurveyConverterName, and ISurveyFormatName by an object of its own.
inline constexpr GUID LIBID_Portnames = "{20906BB7-E902-4F22-9B55-FBE167CDF948}"_guid;
// Class ids and the ids of the marks are separate values and can't be computed from each other.
// The Ascii pair differs by one in its first group, 79A3323E and 79A3323F, but the SDR pair
// differs by four, FC730E7B and FC730E7F, and the two Wordport ids have nothing in common.
inline constexpr CLSID CLSID_AsciiConverterName = "{79A3323F-D68A-11D4-A970-0050043026D0}"_guid;
inline constexpr CLSID CLSID_JobportName = "{B55417C7-FCF9-11D4-9FCD-00104B4C8512}"_guid;
inline constexpr CLSID CLSID_WordportName = "{C9D74E53-0A83-40A9-939C-8A4817DA90C8}"_guid;
inline constexpr CLSID CLSID_SDRConverterName = "{FC730E7F-07C2-11D5-9FDE-00104B4C8512}"_guid;
inline constexpr CLSID CLSID_TDSCoordConverterName = "{AD72FCA3-69D0-11D4-AC8F-00A024CFF299}"_guid;
inline constexpr CLSID CLSID_TDSRawConverterName = "{7284A106-EB1B-11D4-974F-00105A46CDDF}"_guid;
