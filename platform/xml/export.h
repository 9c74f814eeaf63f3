/*
 * Makes what carries the mark visible outside its shared library.
 */
#pragma once

#define XML_EXPORT __attribute__((visibility("default")))
