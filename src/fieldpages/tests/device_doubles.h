// A list of devices, types, and a dataset that keeps the list: what the survey database hasn't.
#pragma once

#include "com/answer.h"
#include "com/object.h"
#include "common/objects/testing/dataset_stub.h"
#include "fieldpages/testing/survey_database.h"

namespace fieldpages::testing {

// One object answers both the reading and the editing interface from the same public fields, so a
// test can set up a device directly and later see what was written through COM.
class DeviceDouble final : public com::Object<DeviceDouble, ISurveyDevice, ISurveyDeviceEdit> {
 public:
  HRESULT FinalConstruct(int32_t itsNumber = -1, const char16_t* itsName = u"", int32_t itsType = 0,
                         std::vector<double> values = {}) {
    number = itsNumber;
    name = itsName;
    type = itsType;
    parameters = std::move(values);
    return S_OK;
  }
  int32_t number = -1, type = 0;
  String name, serial, comment;
  std::vector<double> parameters;

  HRESULT get_Number(int32_t* Number) override { return com::Answer(number, Number); }
  HRESULT get_Name(BSTR* Name) override { return name.CopyTo(Name); }
  HRESULT get_DeviceType(int32_t* DeviceType) override { return com::Answer(type, DeviceType); }
  HRESULT get_SerialNumber(BSTR* SerialNumber) override { return serial.CopyTo(SerialNumber); }
  HRESULT get_Comment(BSTR* Comment) override { return comment.CopyTo(Comment); }
  // The caller gets a new array of VT_R8 filled from the vector, one element per parameter, so
  // changing that array doesn't touch the device. Without parameters it is an array of no
  // elements, not an error.
  HRESULT get_Arguments(VARIANT* Arguments) override {
    com::Array<double> values(VT_R8, static_cast<uint32_t>(parameters.size()));
    std::copy(parameters.begin(), parameters.end(), values.items().begin());
    return values.ToVariant().CopyTo(Arguments);
  }
  HRESULT put_Number(int32_t Number) override { return com::Answer(Number, &number); }
  HRESULT put_Name(BSTR Name) override { return Keep(Name, &name); }
  HRESULT put_DeviceType(int32_t DeviceType) override { return com::Answer(DeviceType, &type); }
  HRESULT put_SerialNumber(BSTR SerialNumber) override { return Keep(SerialNumber, &serial); }
  HRESULT put_Comment(BSTR Comment) override { return Keep(Comment, &comment); }
  // The old parameters are replaced as a whole and the count follows the array: one value given to
  // a device of three leaves it with one.
  HRESULT put_Arguments(VARIANT Arguments) override {
    const auto values = com::ArrayItems<double>(Arguments, VT_R8);
    parameters.assign(values.begin(), values.end());
    return S_OK;
  }

 private:
  static HRESULT Keep(BSTR text, String* member) {
    *member = com::View(text);
    return S_OK;
  }
};

class DeviceList final : public com::Object<DeviceList, IEnumSurveyDevices, ISurveyDevicesEdit> {
 public:
  std::vector<Ref<ISurveyDevice>> devices;
  // Static because the list that loads from another dataset is created by class id, where a test
  // has no hold on the instance. Whoever fills it must clear it again, as it outlives the test.
  static inline std::vector<Ref<ISurveyDevice>> ofOthers;  // of the dataset that is loaded

  // After the last device the answer is S_FALSE and Device isn't written. The position is kept
  // between calls, so a second reading needs Reset first.
  HRESULT Next(ISurveyDevice** Device) override {
    if (next_ >= devices.size()) return S_FALSE;
    return devices[next_++].CopyTo(Device);
  }
  HRESULT Reset() override {
    next_ = 0;
    return S_OK;
  }
  HRESULT Add(ISurveyDevice* Device) override {
    devices.emplace_back(Device);
    return S_OK;
  }
  HRESULT Member2() override { return E_NOTIMPL; }
  // The reading position stays where it was; only Reset puts it back to the first device.
  HRESULT RemoveAll() override {
    devices.clear();
    return S_OK;
  }
  HRESULT Member4() override { return E_NOTIMPL; }
  HRESULT Member5() override { return E_NOTIMPL; }
  // The given dataset isn't looked at. What was in the list is replaced by references to the same
  // device objects that ofOthers holds, not by copies of them.
  HRESULT Load(ISurveyDataset*) override {
    devices = ofOthers;
    return S_OK;
  }

 private:
  std::size_t next_ = 0;
};

class DeviceTypes final : public com::Object<DeviceTypes, ISurveyDeviceTypes> {
 public:
  HRESULT get_Count(int32_t* Count) override { return com::Answer(std::size(kTypes), Count); }
  HRESULT get_Name(int32_t Type, BSTR* Name) override { return com::CopyText(kTypes[Type].first, Name); }
  // A type beyond the table, such as 77, is refused with E_INVALIDARG; tests use that for a device
  // whose type isn't known.
  HRESULT get_ArgumentCount(int32_t Type, int32_t* Count) override {
    return Type < std::ssize(kTypes) ? com::Answer(kTypes[Type].second, Count) : E_INVALIDARG;
  }

 private:
  // The position is the type number and the second member its count of parameters: type 1 is
  // "Level" with one. The first letters differ, so that one typed letter can choose a type.
  static constexpr std::pair<const char16_t*, int32_t> kTypes[] = {
      {u"Total station", 2}, {u"Level", 1}, {u"GPS receiver", 3}};
};

class DeviceWorkspace final : public com::Object<DeviceWorkspace, IHostWorkspace, IHostWorkspaceExtensions> {
 public:
  // The types have no state, so a new object for each call does no harm. Another class id than the
  // expected one fails the test but still gets the types.
  HRESULT FindExtension(IHostIdentifier* Clsid, IUnknown** Extension) override {
    EXPECT_EQ(common::GuidFromUID(Clsid), CLSID_SurveyDatasetExtension);
    return com::Make<DeviceTypes>().CopyTo(Extension);
  }

  HRESULT get_ConnectionProperties(IHostPropertySet**) override { return E_NOTIMPL; }
  HRESULT get_PathName(BSTR*) override { return E_NOTIMPL; }
  HRESULT get_WorkspaceFactory(IHostWorkspaceFactory**) override { return E_NOTIMPL; }
  HRESULT get_DatasetNames(HostDatasetType, IHostEnumDatasetName**) override { return E_NOTIMPL; }
  HRESULT get_FullName(IHostName**) override { return E_NOTIMPL; }
  HRESULT get_Type(HostWorkspaceType*) override { return E_NOTIMPL; }
  HRESULT get_Datasets(HostDatasetType, IHostEnumDataset**) override { return E_NOTIMPL; }
  HRESULT ExecuteSQL(BSTR) override { return E_NOTIMPL; }
};

class DeviceDataset final : public common::DatasetStub<DeviceDataset, ISurveyDatasetDevices> {
 public:
  HRESULT result = S_OK;
  std::vector<Ref<ISurveyDevice>> stored;

  // The cast holds only for a DeviceList, which is what the tests offer under the class id.
  // References are copied, so later edits of a device show in stored too. With a failing result
  // stored keeps what it had.
  HRESULT StoreDevices(IEnumSurveyDevices* Devices) override {
    if (SUCCEEDED(result)) stored = static_cast<DeviceList*>(Devices)->devices;
    return result;
  }
  HRESULT GetWorkspace(IHostWorkspace** Workspace) override {
    return com::Make<DeviceWorkspace>().CopyTo(Workspace);
  }
};

}  // namespace fieldpages::testing
