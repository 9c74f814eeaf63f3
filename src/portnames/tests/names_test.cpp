/*
 * Checks the converter names as a caller meets them, found by category or created by CLSID: which
 * lists they stand in, when they make their converter and how long the format object lives.
 */
#include <gtest/gtest.h>

#include <set>

#include "com/module.h"
#include "common/categories.h"
#include "idl/portnames.h"
#include "idl/transfercore.h"

namespace {

using com::Ref;
using com::String;

std::set<std::u16string> NamesIn(const CATID& category) {
  std::set<std::u16string> names;
  common::CategoryEnumerator classes(category);
  for (Ref<ISurveyConverterName> each; classes.Next(&each);) {
    String name;
    EXPECT_EQ(each->get_Name(name.Out()), S_OK);
    names.insert(name.str());
  }
  return names;
}

TEST(Portnames, ListsWhatCanBeReadAndWritten) {
  std::set<std::u16string> names = {u"AsciiConverter", u"Geodimeter Converter",     u"JEX Converter",
                                    u"SDR Converter",  u"TDS Coordinate Converter", u"TDS Raw Converter"};
  EXPECT_EQ(NamesIn(CATID_SurveyImportConverters), names);
  // Raw TDS data can only be read, so its name is registered for import alone.
  names.erase(u"TDS Raw Converter");
  EXPECT_EQ(NamesIn(CATID_SurveyExportConverters), names);
}

TEST(Portnames, AConverterIsMadeOnceWhenItIsAskedFor) {
  Ref<ISurveyConverterName> name, other;
  Ref<ISurveyConverter> first, second, third;
  ASSERT_EQ(com::CreateObject(CLSID_AsciiConverterName, &name), S_OK);
  ASSERT_EQ(com::CreateObject(CLSID_AsciiConverterName, &other), S_OK);
  EXPECT_EQ(name->get_SurveyConverter(first.Out()), S_OK);
  EXPECT_EQ(name->get_SurveyConverter(second.Out()), S_OK);
  EXPECT_EQ(other->get_SurveyConverter(third.Out()), S_OK);
  EXPECT_TRUE(com::SameObject(first, second));
  // Each name keeps the converter it made, so two calls on one name give the same object and
  // another name gives its own.
  EXPECT_FALSE(com::SameObject(first, third));
}

TEST(Portnames, NamesNeedNoConverter) {
  Ref<ISurveyConverterName> name;
  Ref<ISurveyConverter> converter;
  String text;
  ASSERT_EQ(com::CreateObject(CLSID_SDRConverterName, &name), S_OK);
  // The SDR converter isn't installed here, yet its name must still answer with its strings.
  EXPECT_EQ(name->get_SurveyConverter(converter.Out()), E_FAIL);
  Ref<ISurveyFormatName> format = name.As<ISurveyFormatName>();
  // The format counts its references on the name, so it keeps the name alive after this.
  name.Reset();
  ASSERT_TRUE(format);
  EXPECT_FALSE(format.As<ISurveyConverterName>());  // it has names of its own
  EXPECT_EQ(format->get_Name(text.Out()), S_OK);
  EXPECT_EQ(text, u"SDR Data");
  EXPECT_EQ(format->get_DefaultFileFilter(text.Out()), S_OK);
  EXPECT_EQ(text, u"SDR Files (*.raw)|*.raw");
}

}  // namespace
