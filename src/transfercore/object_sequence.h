// All data objects of a container in the order in which they were made, with one cursor for everybody who
// walks over them. What is added during a walk goes before the object that was returned last; the walk
// doesn't come to it.
#pragma once

#include <list>
#include <unordered_map>

#include "com/ref.h"
#include "idl/transfercore.h"

namespace transfercore {

class ObjectSequence {
 public:
  std::size_t size() const { return objects_.size(); }

  // The cursor goes along; what was returned last stays the object to continue after.
  IDXDataObject* At(std::size_t index);
  void Reset() {
    at_ = objects_.begin();
    returned_ = false;
  }
  // Null at the end and at the start.
  IDXDataObject* Next();
  IDXDataObject* Previous();

  void Add(IDXDataObject* object);
  bool Remove(IDXDataObject* object);  // false: it isn't there
  void Clear();

 private:
  using Objects = std::list<com::Ref<IDXDataObject>>;
  void FindPlaces();

  Objects objects_;
  Objects::iterator at_ = objects_.end();
  bool returned_ = false;  // the object at the cursor
  // Made when an object is looked for the first time: imports hardly ever remove any.
  std::unordered_map<IDXDataObject*, Objects::iterator> places_;
};

}  // namespace transfercore
