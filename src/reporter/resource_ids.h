#pragma once

constexpr int IDS_XML_VERSION = 115;
constexpr int IDS_XML_STYLE_SHEET = 116;
