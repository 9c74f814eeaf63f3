#pragma once

constexpr int IDR_LANGUAGE = 1;  // the language id of the texts
constexpr int IDR_LANGUAGE_KIND = 255;

constexpr int IDD_PROGRESS = 16102;
constexpr int IDC_PROGRESS_TEXT = 1000;
constexpr int IDC_PROGRESS_BAR = 1001;
