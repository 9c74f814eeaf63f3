/*
 * Marks what stays visible outside a library built with hidden symbols.
 */
#pragma once

#define HTML_EXPORT __attribute__((visibility("default")))
