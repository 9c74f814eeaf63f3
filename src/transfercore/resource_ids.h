/*
 * Numbers of text resources, such as the one GetErrorInfo loads.
 */
#pragma once

constexpr int IDS_PROJECT = 7000;
constexpr int IDS_MERGE_ERRORS = 7001;
