// Help topics have their controls' numbers.
#pragma once

namespace linkwright {

// ---- commands
inline constexpr int IDS_COMMANDS = 3511;
inline constexpr int IDS_HELP_FILE = 3590;

// A command has a plain string, a _TIP and a _MESSAGE. Their distances vary, 3508, 3513 and 3515
// here but 3576, 3577 and 3578 for IDS_AUTO_LINK, so the other two can't be computed from the
// first.
inline constexpr int IDS_LINK_TOOL = 3508;
inline constexpr int IDS_LINK_TOOL_TIP = 3513;
inline constexpr int IDS_LINK_TOOL_MESSAGE = 3515;
inline constexpr int IDS_UPDATE = 3516;
inline constexpr int IDS_UPDATE_TIP = 3518;
inline constexpr int IDS_UPDATE_MESSAGE = 3519;
// Unlinking has two sets of strings, this one and IDS_UNLINK, because the tool and the command are
// registered as separate classes.
inline constexpr int IDS_UNLINK_TOOL = 3523;
inline constexpr int IDS_UNLINK_TOOL_TIP = 3525;
inline constexpr int IDS_UNLINK_TOOL_MESSAGE = 3526;
inline constexpr int IDS_LINK = 3529;
inline constexpr int IDS_LINK_TIP = 3530;
inline constexpr int IDS_LINK_MESSAGE = 3570;
inline constexpr int IDS_UNLINK = 3550;
inline constexpr int IDS_UNLINK_TIP = 3551;
inline constexpr int IDS_UNLINK_MESSAGE = 3553;
inline constexpr int IDS_CONFLICTS = 3558;
inline constexpr int IDS_CONFLICTS_TIP = 3559;
inline constexpr int IDS_CONFLICTS_MESSAGE = 3569;
inline constexpr int IDS_AUTO_LINK = 3576;
inline constexpr int IDS_AUTO_LINK_TIP = 3577;
inline constexpr int IDS_AUTO_LINK_MESSAGE = 3578;
inline constexpr int IDS_COMPUTATIONS = 3580;
inline constexpr int IDS_COMPUTATIONS_TIP = 3582;
inline constexpr int IDS_COMPUTATIONS_MESSAGE = 3584;

// Windows looks resources up by type and number, so a bitmap could share its number with a string.
// In this header each number is used once, which keeps a search for one unambiguous.
inline constexpr int IDB_LINK_TOOL = 3598;
inline constexpr int IDB_UPDATE = 3600;
inline constexpr int IDB_UNLINK_TOOL = 3602;
inline constexpr int IDB_LINK = 3604;
inline constexpr int IDB_CONFLICTS = 3638;
inline constexpr int IDB_UNLINK = 3641;
inline constexpr int IDB_COMPUTATIONS = 3664;

// ---- steps that can be undone
inline constexpr int IDS_LINK_STEP = 3520;
inline constexpr int IDS_UPDATE_STEP = 3521;  // also of link runs
inline constexpr int IDS_UNLINK_TOOL_STEP = 3527;
// Lies between the tip, 3551, and the message, 3553, of the same command.
inline constexpr int IDS_UNLINK_STEP = 3552;

// ---- refusals
inline constexpr int IDS_CLASS_NOT_RELATED = 3571;
inline constexpr int IDS_VERTEX_IS_LINKED = 3572;
inline constexpr int IDS_CLASS_OF_OTHER_DATASET = 3573;
inline constexpr int IDS_POINT_OF_OTHER_DATASET = 3574;
inline constexpr int IDS_POINT_NOT_EDITED = 3575;
// Doesn't follow 3575 because 3576 to 3578 belong to IDS_AUTO_LINK.
inline constexpr int IDS_POINT_WITHOUT_CLASSES = 3579;
inline constexpr int IDS_NO_COMPUTATIONS = 3586;
inline constexpr int IDS_NO_COMPUTATIONS_CAPTION = 3671;
inline constexpr int IDS_NO_TRANSFORMATION = 3588;
inline constexpr int IDS_NOTHING_LINKED = 3589;

// ---- link run
inline constexpr int IDD_LINK = 3644;
// A control's number is also in its dialog template, and its help topic has the same one, so all
// three change together.
inline constexpr int IDC_COINCIDENT = 3610;
inline constexpr int IDC_TOLERANCE = 3803;
inline constexpr int IDS_BAD_TOLERANCE = 3670;

// ---- conflicts
inline constexpr int IDD_CONFLICTS = 3642;
inline constexpr int IDC_FIRST = 3612;
inline constexpr int IDC_PREVIOUS = 3614;
inline constexpr int IDC_NEXT = 3620;
inline constexpr int IDC_LAST = 3622;
inline constexpr int IDC_COUNTER = 3625;
inline constexpr int IDC_SOLVED = 3609;
inline constexpr int IDC_ALL_SOLVED = 3627;
// The bitmaps have another order than the buttons: IDB_FIRST is IDC_FIRST + 17, but IDB_PREVIOUS
// is IDC_PREVIOUS + 21. Each pair has to be named.
inline constexpr int IDB_FIRST = 3629;
inline constexpr int IDB_LAST = 3631;
inline constexpr int IDB_NEXT = 3633;
inline constexpr int IDB_PREVIOUS = 3635;
inline constexpr int IDM_CONFLICT = 3655;
inline constexpr int ID_FLASH_VERTEX = 3666;
inline constexpr int ID_FLASH_LOCATION = 3667;
inline constexpr int ID_PROPERTIES = 3668;

inline constexpr int IDS_ZOOM_PAGE = 3564;
inline constexpr int IDS_ZOOM_PAGE_HELP = 3565;
inline constexpr int IDS_ZOOM_PAGE_DESCRIPTION = 3566;
inline constexpr int IDS_ZOOM_TITLE = 3567;
// Ends the page's run of numbers; 3569 and 3570 are messages of commands.
inline constexpr int IDD_ZOOM = 3568;
// The three IDC_BY_ numbers aren't a run of their own: the range from 3623 to 3630 also takes in
// IDC_SCALE, 3628.
inline constexpr int IDC_BY_PERCENT = 3623;
inline constexpr int IDC_PERCENT = 3618;
inline constexpr int IDC_BY_SCALE = 3626;
inline constexpr int IDC_SCALE = 3628;
inline constexpr int IDC_BY_FACTOR = 3630;
inline constexpr int IDC_FACTOR = 3632;

// ---- update
inline constexpr int IDD_TRANSFORMATION = 3555;
inline constexpr int IDC_SET_VERTICES = 3804;
inline constexpr int IDC_APPLY = 3805;
// Stands apart from the other numbers here, which lie between 3508 and 3806.
inline constexpr int IDC_TRANSFORMATIONS = 4617;
// Not next to IDS_HELMERT, as 3555 is the dialog's.
inline constexpr int IDS_AFFINE = 3554;
inline constexpr int IDS_HELMERT = 3556;
inline constexpr int IDD_PROGRESS = 3669;
inline constexpr int IDC_PROGRESS = 3806;

}  // namespace linkwright
