/*
 * Numbers the resources for the reports' texts; the first five ids are carried by the report specs
 * in module.cpp, so a new report needs one too.
 */
#pragma once

constexpr int IDS_TACHEOMETRY = 6802;
constexpr int IDS_FREE_STATION = 6803;
constexpr int IDS_RESECTION = 6804;
constexpr int IDS_TRAVERSE = 6805;
constexpr int IDS_ADJUSTMENT = 6806;
constexpr int IDS_FREE_NETWORK = 6811;
constexpr int IDS_ABSOLUTELY_CONSTRAINED = 6812;
constexpr int IDS_WEIGHTED_CONSTRAINED = 6813;
constexpr int IDS_ACCEPTED = 6814;
constexpr int IDS_FIXED_3D = 6815;
constexpr int IDS_FIXED_2D = 6816;
constexpr int IDS_FIXED_1D = 6817;
constexpr int IDS_REJECTED = 6818;
constexpr int IDS_NOT_TESTED = 6819;
