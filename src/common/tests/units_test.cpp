// Values with units, against small stand-ins for the unit classes.
#include <gtest/gtest.h>

#include <cmath>

#include "com/answer.h"
#include "common/tests/fakes.h"
#include "common/values/unit_converter.h"
#include "common/values/units.h"

namespace common {
namespace {

class Unit final : public com::Object<Unit, IUnitbase> {
 public:
  HRESULT FinalConstruct(double factor) {
    factor_ = factor;
    return S_OK;
  }
  HRESULT get_BaseUnitsPerUnit(double* Factor) override { return com::Answer(factor_, Factor); }
  HRESULT get_ID(BSTR*) override { return E_NOTIMPL; }
  HRESULT get_Name(BSTR*) override { return E_NOTIMPL; }
  HRESULT get_Base(IUnitbaseBase**) override { return E_NOTIMPL; }
  HRESULT get_ValueAtBaseOrigin(double*) override { return E_NOTIMPL; }
  HRESULT IsEqual(IUnitbase*, VARIANT_BOOL*) override { return E_NOTIMPL; }

 private:
  double factor_ = 1;
};

int preparations = 0;
bool refuse = false;

class Converter final : public com::Object<Converter, IScalarValueConverter> {
 public:
  HRESULT SetRefs(IUnitbase* Source, IUnitbase* Target) override {
    ++preparations;
    if (refuse) return E_INVALIDARG;
    double from = 1, to = 1;
    if (Source) Source->get_BaseUnitsPerUnit(&from);
    if (Target) Target->get_BaseUnitsPerUnit(&to);
    factor_ = from / to;
    return S_OK;
  }
  HRESULT Convert(VARIANT, double Value, double* Result) override {
    return com::Answer(Value * factor_, Result);
  }
  HRESULT get_SourceRef(IUnitbase**) override { return E_NOTIMPL; }
  HRESULT get_TargetRef(IUnitbase**) override { return E_NOTIMPL; }

 private:
  double factor_ = 1;
};

// Shows lengths in kilometres.
class Manager final : public com::Object<Manager, IUnitManager> {
 public:
  HRESULT GetUnitFromUI(voskSurveyUOMType, IUnitbase** Unit) override {
    ++questions;
    return com::Make<common::Unit>(1000.0).CopyTo(Unit);
  }
  int questions = 0;
  HRESULT putref_SurveyEditor(ISurveyEditor*) override { return E_NOTIMPL; }
  HRESULT get_SurveyEditor(ISurveyEditor**) override { return E_NOTIMPL; }
  HRESULT GetUnitFromDB(ISurveyObject*, int32_t, IUnitbase**) override { return E_NOTIMPL; }
  HRESULT GetUnitFromSI(voskSurveyUOMType, IUnitbase**) override { return E_NOTIMPL; }
  HRESULT ConvertDB2UI(ISurveyObject*, int32_t, voskSurveyUOMType, VARIANT*, VARIANT_BOOL) override {
    return E_NOTIMPL;
  }
  HRESULT ConvertDB2SI(ISurveyObject*, int32_t, voskSurveyUOMType, VARIANT*, VARIANT_BOOL) override {
    return E_NOTIMPL;
  }
  HRESULT ConvertUI2SI(VARIANT, voskSurveyUOMType, VARIANT*, VARIANT_BOOL) override { return E_NOTIMPL; }
};

void OfferConverter() {
  Offer({com::Class<Converter>(CLSID_ScalarValueConverter, u"Test.Converter.1")});
  preparations = 0;
  refuse = false;
}

TEST(Units, CompareAcrossUnitsAndWithMissingValues) {
  OfferConverter();
  const com::Ref<Unit> metre = com::Make<Unit>(1.0), centimetre = com::Make<Unit>(0.01);
  const std::tuple<com::Variant, com::Variant, int> cases[] = {
      {com::Variant(1.0), com::Variant(100.0), 0},   {com::Variant(1.0), com::Variant(int32_t{99}), 1},
      {com::Variant::Null(), com::Variant(3.0), -2}, {com::Variant(3.0), com::Variant(), 2},
      {com::Variant(), com::Variant::Null(), 0},     {com::Variant(NAN), com::Variant(3.0), -2},
  };
  for (const auto& [a, b, expected] : cases) {
    int result = 9;
    EXPECT_EQ(CompareValues(metre, a, centimetre, b, &result), S_OK);
    EXPECT_EQ(result, expected);
  }
}

TEST(UnitConverter, AsksAndPreparesOnlyWhenSomethingChanged) {
  OfferConverter();
  const com::Ref<Manager> manager = com::Make<Manager>();
  const com::Ref<Unit> metre = com::Make<Unit>(1.0), foot = com::Make<Unit>(0.3048);
  UnitConverter converter(manager);
  com::Variant value(1000.0);
  EXPECT_EQ(converter.ConvertToUIUnit(metre, voskSurveyUOMLength, &value), S_OK);
  EXPECT_EQ(value.dblVal, 1);
  EXPECT_EQ(converter.ConvertToUIUnit(metre, voskSurveyUOMLength, &value), S_OK);
  EXPECT_EQ(preparations, 1);
  EXPECT_EQ(converter.ConvertToUIUnit(foot, voskSurveyUOMLength, &value, true), S_OK);
  EXPECT_EQ(preparations, 2);
  EXPECT_EQ(manager->questions, 1);
  converter.ResetCache(-1);
  EXPECT_EQ(converter.ConvertToUIUnit(foot, voskSurveyUOMLength, &value), S_OK);
  EXPECT_EQ(manager->questions, 2);
}

TEST(UnitConverter, FailuresLeaveValuesAlone) {
  OfferConverter();
  UnitConverter converter(com::Make<Manager>());
  const com::Ref<Unit> metre = com::Make<Unit>(1.0);
  com::Variant text(u"no number"), value(5.0);
  EXPECT_EQ(converter.ConvertToUIUnit(metre, -1, &value), E_INVALIDARG);
  EXPECT_EQ(converter.ConvertToUIUnit(metre, voskSurveyUOMLength, &text), E_FAIL);
  EXPECT_EQ(text.Text(), u"no number");
  refuse = true;  // and the refused pair isn't taken for prepared
  EXPECT_EQ(converter.ConvertToUIUnit(nullptr, voskSurveyUOMLength, &value), E_INVALIDARG);
  EXPECT_EQ(converter.ConvertToUIUnit(nullptr, voskSurveyUOMLength, &value), E_INVALIDARG);
  EXPECT_EQ(value.dblVal, 5);
}

}  // namespace
}  // namespace common
