// Numbers for objects that cross interfaces as 32-bit integers. A number holds a slot and a count of its
// uses, so that a stale one finds nothing; it is never 0 and never negative as an int32_t. Looking up takes
// no lock; the table doesn't own the objects.
#pragma once

#include <array>
#include <atomic>
#include <cstdint>
#include <memory>
#include <mutex>
#include <vector>

namespace ui {

template <class T>
class HandleTable {
 public:
  // 0 when all 65,280 slots are taken.
  uint32_t Add(T* object) {
    std::lock_guard lock(mutex_);
    uint32_t slot;
    if (free_.size() > kKeepFree || (used_ == kSlots && !free_.empty())) {
      slot = free_[firstFree_];
      free_[firstFree_] = free_.back();
      free_.pop_back();
      firstFree_ = free_.empty() ? 0 : (firstFree_ + 1) % free_.size();
    } else if (used_ < kSlots) {
      slot = used_++;
      if (!chunks_[slot / kChunk].load(std::memory_order_relaxed)) {
        storage_.push_back(std::make_unique<Chunk>());
        chunks_[slot / kChunk].store(storage_.back().get(), std::memory_order_release);
      }
    } else {
      return 0;
    }
    Entry& entry = At(slot);
    uint32_t handle = entry.uses << 16 | (slot + 1);
    entry.handle.store(handle, std::memory_order_relaxed);
    entry.object.store(object, std::memory_order_release);
    ++live_;
    return handle;
  }

  T* Find(uint32_t handle) const {
    uint32_t slot = (handle & 0xFFFF) - 1;
    if (slot >= kSlots) return nullptr;
    Chunk* chunk = chunks_[slot / kChunk].load(std::memory_order_acquire);
    if (!chunk) return nullptr;
    Entry& entry = (*chunk)[slot % kChunk];
    T* object = entry.object.load(std::memory_order_acquire);
    return entry.handle.load(std::memory_order_relaxed) == handle ? object : nullptr;
  }

  // The object, which is the caller's again; null for a stale number.
  T* Remove(uint32_t handle) {
    std::lock_guard lock(mutex_);
    T* object = Find(handle);
    if (!object) return nullptr;
    uint32_t slot = (handle & 0xFFFF) - 1;
    Entry& entry = At(slot);
    entry.object.store(nullptr, std::memory_order_release);
    entry.handle.store(0, std::memory_order_relaxed);
    entry.uses = (entry.uses + 1) & 0x7FFF;
    free_.push_back(slot);
    --live_;
    return object;
  }

  uint32_t Count() const { return live_; }

 private:
  struct Entry {
    std::atomic<T*> object{nullptr};
    std::atomic<uint32_t> handle{0};
    uint32_t uses = 0;
  };
  static constexpr uint32_t kChunk = 256;
  static constexpr uint32_t kSlots = 255 * kChunk;
  static constexpr std::size_t kKeepFree = 64;
  using Chunk = std::array<Entry, kChunk>;

  Entry& At(uint32_t slot) {
    return (*chunks_[slot / kChunk].load(std::memory_order_relaxed))[slot % kChunk];
  }

  std::mutex mutex_;
  std::array<std::atomic<Chunk*>, kSlots / kChunk> chunks_{};
  std::vector<std::unique_ptr<Chunk>> storage_;
  std::vector<uint32_t> free_;
  std::size_t firstFree_ = 0;
  uint32_t used_ = 0;
  std::atomic<uint32_t> live_{0};
};

}  // namespace ui
