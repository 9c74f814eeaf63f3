/*
 * Tests what the object base does for a class: answering queries, keeping one identity and
 * surviving failed construction. Square combines listed interfaces, one that it can hide, and one
 * answered by a separate member object. Broken throws while it is being built, to show that
 * nothing stays behind.
 */
#include "com/object.h"

#include <gtest/gtest.h>

#include "com/stream.h"

namespace com {
namespace {

struct IShape : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{00000001-0000-0000-0000-000000000001}"_guid;
  virtual int32_t Corners() = 0;
};

// Base links this interface to IShape, so a class that lists only ISquare answers IShape too.
struct ISquare : IShape {
  using Base = IShape;
  static constexpr GUID iid = "{00000001-0000-0000-0000-000000000002}"_guid;
  virtual double Side() = 0;
};

struct INamed : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{00000001-0000-0000-0000-000000000003}"_guid;
  virtual bool MayRename() = 0;
};

struct IPainted : IUnknown {
  using Base = IUnknown;
  static constexpr GUID iid = "{00000001-0000-0000-0000-000000000004}"_guid;
  virtual int32_t Colour() = 0;
};

// A member object that answers for Square. It is given Square's IUnknown, so queries and
// references on it go to the whole object.
class Paint final : public Face<IPainted> {
 public:
  using Face::Face;
  int32_t Colour() override { return 7; }
};

class Square final : public Object<Square, ISquare, INamed> {
 public:
  HRESULT FinalConstruct() {
    Ref<IUnknown> self(Unknown());  // references taken before anybody has the object must not end it
    return S_OK;
  }
  // This reference is taken and dropped when the count has already run out; it must not start the
  // destruction a second time.
  void FinalRelease() { Ref<IUnknown> self(Unknown()); }
  // Asked for each interface: INamed is denied until named is set, and the others pass.
  bool Answers(const GUID& iid) { return iid != INamed::iid || named; }
  int32_t Corners() override { return 4; }
  double Side() override { return 2.5; }
  bool MayRename() override { return false; }
  // Square doesn't list IPainted, so a query for it ends here and is answered by paint_.
  void* FindFace(const GUID& iid) { return paint_.Find(iid); }
  bool named = false;

 private:
  Paint paint_{Unknown()};
};

class Broken final : public Object<Broken, IShape> {
 public:
  HRESULT FinalConstruct() { throw std::bad_alloc(); }
  int32_t Corners() override { return 0; }
};

TEST(Object, AnswersItsInterfacesAndWhatTheyExtend) {
  Ref<Square> square = Make<Square>();
  Ref<IShape> shape = Query<IShape>(square->Unknown());
  ASSERT_TRUE(shape);
  EXPECT_EQ(shape->Corners(), 4);
  EXPECT_EQ(shape.As<ISquare>()->Side(), 2.5);
  // The denial must hold for a query through another interface, not just on the object itself.
  EXPECT_FALSE(shape.As<INamed>());
  square->named = true;
  Ref<INamed> named = shape.As<INamed>();
  ASSERT_TRUE(named);
  EXPECT_TRUE(SameObject(named, shape));
  // The way leads from one interface through the object to its face, and the identity check below
  // leads back.
  Ref<IPainted> painted = named.As<IPainted>();
  ASSERT_TRUE(painted);
  EXPECT_EQ(painted->Colour(), 7);
  EXPECT_TRUE(SameObject(painted, shape));
  // Its own address makes the pointer non-null, so the later check proves that the failed query
  // cleared it.
  void* none = &none;
  EXPECT_EQ(square->QueryInterface(IStream::iid, &none), E_NOINTERFACE);
  EXPECT_EQ(none, nullptr);
}

TEST(Object, FailedConstructionIsTheResultAndLeavesNothing) {
  // The count is compared with its value before, since other objects of this module might be
  // alive.
  const int32_t before = thisModule.liveObjects;
  Ref<IShape> shape;
  // The exception must not cross the interface: bad_alloc becomes E_OUTOFMEMORY, both here and
  // through Create below.
  EXPECT_EQ(Broken::CreateInstance(nullptr, IShape::iid, shape.OutVoid()), E_OUTOFMEMORY);
  Ref<Broken> broken;
  EXPECT_EQ(Create(&broken), E_OUTOFMEMORY);
  EXPECT_EQ(thisModule.liveObjects, before);
}

}  // namespace
}  // namespace com
