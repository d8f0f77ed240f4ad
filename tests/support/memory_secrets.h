#pragma once

#include <map>

#include "core/storage/secret_store.h"

/// A Secret Service that is quick, and that can be out of order.
class MemorySecrets : public app::SecretStore {
 public:
  std::map<std::string, std::string> entries;
  bool broken = false;
  std::chrono::milliseconds delay{1};

  app::Task<std::optional<std::string>> read(std::string key) override {
    co_await answer();
    const auto entry = entries.find(key);
    if (entry == entries.end()) co_return std::nullopt;
    co_return entry->second;
  }
  app::Task<void> write(std::string key, std::string value) override {
    co_await answer();
    entries[key] = value;
  }
  app::Task<void> remove(std::string key) override {
    co_await answer();
    entries.erase(key);
  }

 private:
  app::Task<void> answer() {
    co_await app::sleepFor(delay);
    if (broken) throw std::runtime_error("no Secret Service");
  }
};
