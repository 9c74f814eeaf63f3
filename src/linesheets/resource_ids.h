/*
 * Numbers of the text resources that the COGO reports refer to, for their titles and for the words
 * chosen by `Choice`.
 */
#pragma once

constexpr int IDS_PROJECT = 3800;
constexpr int IDS_STATION_AND_OFFSET = 3801;
constexpr int IDS_SEGMENT_DISTANCE = 3802;
constexpr int IDS_SEGMENT_DELTA_ANGLE = 3803;
constexpr int IDS_SEGMENT_CHORD = 3804;
constexpr int IDS_SEGMENT_TANGENT = 3805;
constexpr int IDS_TRAVERSE = 3806;
constexpr int IDS_CLOSED_TRAVERSE = 3807;
constexpr int IDS_OPEN_TRAVERSE = 3808;
constexpr int IDS_LEG = 3809;
constexpr int IDS_SIDESHOT = 3810;
/* `Choice` goes by the place in its caller's list, not by these numbers, so a new text needs an
   entry there too. */
constexpr int IDS_FROM_STRAIGHT = 3811;
constexpr int IDS_FROM_TANGENT = 3812;
constexpr int IDS_FROM_CENTRE_POINT = 3813;
constexpr int IDS_FROM_CHORD = 3814;
constexpr int IDS_DISTANCE = 3815;
constexpr int IDS_ARC_LENGTH = 3816;
constexpr int IDS_DELTA_ANGLE = 3817;
constexpr int IDS_RADIUS = 3818;
constexpr int IDS_HALF_DELTA_ANGLE = 3819;
constexpr int IDS_CHORD = 3820;
constexpr int IDS_LEFT = 3821;
constexpr int IDS_RIGHT = 3822;
