/*
 * Numbers of the library's strings, which os::Text takes.
 */
#pragma once

// Strings
constexpr int IDS_ANALYZING = 4520;
constexpr int IDS_JEX16 = 4531;
constexpr int IDS_JEX16_DESCRIPTION = 4532;
constexpr int IDS_JEX8 = 4533;
constexpr int IDS_JEX8_DESCRIPTION = 4534;
