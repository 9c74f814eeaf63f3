// Property pages of survey layers and their sublayers, and the view of what is found in them.
#pragma once

#include "idl/types.h"

inline constexpr GUID LIBID_Layerpages = "{A06D3A53-42E2-11D4-BA17-8C0219000000}"_guid;

inline constexpr CLSID CLSID_SurveyLayerSubLayersPP = "{FFA0F316-42F1-11D4-BA17-8C0219000000}"_guid;
inline constexpr CLSID CLSID_SurveyLayerDisplayPP = "{FFA0F322-42F1-11D4-BA17-8C0219000000}"_guid;
inline constexpr CLSID CLSID_FeatureSurveyLinkSettingsPP = "{6AFD044C-947E-11D4-91F5-00508B48AE82}"_guid;
inline constexpr CLSID CLSID_SimpleSurveyObjectIdentifyView = "{7971CD79-68EA-11D4-BA41-EC1B04000000}"_guid;
inline constexpr CLSID CLSID_SurveyLayerProjectsPP = "{2500675F-FBB3-11D4-BACB-BCF0C1000000}"_guid;
inline constexpr CLSID CLSID_SurveySubLayerDrawingPP = "{1137FAA8-10A8-11D5-BAE9-C8AA62000000}"_guid;
inline constexpr CLSID CLSID_SurveySubLayerDisplayPP = "{69D3F679-10F1-11D5-BAE9-C8AA62000000}"_guid;
// Pages that renderers show for their labels.
inline constexpr CLSID CLSID_SurveyClassLabelsPP = "{4ED855D6-E566-11D4-9202-00508B48AE82}"_guid;
inline constexpr CLSID CLSID_ExpressionPP = "{E0FBFAB1-F68E-11D4-9FC2-00104B4C8512}"_guid;
inline constexpr CLSID CLSID_SurveyLayerDataSourcePP = "{4D96352C-28F7-4F84-9FEB-08642955F797}"_guid;

// In HKEY_LOCAL_MACHINE: the class that shows what is found in survey layers, REG_BINARY.
inline constexpr char16_t kHostSettingsKey[] = u"Software\\Vosk\\Kelvar\\Corvane\\Configuration\\1.0";
inline constexpr char16_t kDefaultIdentifyView[] = u"DefaultIdentifyView";
