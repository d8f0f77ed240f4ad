// Observable state. A notifier holds one immutable record; screens watch it; a provider creates it
// when the first watcher comes and lets it go with the last one.
#pragma once

#include <algorithm>
#include <functional>
#include <map>
#include <memory>
#include <tuple>
#include <utility>
#include <vector>

#include "toolkit/async/task.h"

namespace app {

/// Ends the subscription when it goes out of scope.
class Subscription {
 public:
  Subscription() = default;
  explicit Subscription(std::function<void()> cancel) : cancel_(std::move(cancel)) {}
  Subscription(Subscription&& other) noexcept : cancel_(std::exchange(other.cancel_, nullptr)) {}
  Subscription& operator=(Subscription&& other) noexcept {
    std::swap(cancel_, other.cancel_);
    return *this;
  }
  ~Subscription() {
    if (cancel_) cancel_();
  }

 private:
  std::function<void()> cancel_;
};

/// Base of all notifiers. Subclasses change the state with set(); equal states notify nobody.
/// Coroutines that are members of a notifier end with it, as those of a Component do.
template <class T>
class StateNotifier : public std::enable_shared_from_this<StateNotifier<T>> {
 public:
  using State = T;
  using Listener = std::function<void(const T&)>;

  explicit StateNotifier(T initial) : state_(std::move(initial)) {}
  StateNotifier(const StateNotifier&) = delete;
  virtual ~StateNotifier() = default;

  const T& state() const { return state_; }
  Lifetime::Flag lifetime() const { return lifetime_.flag(); }

  Subscription listen(Listener listener) {
    auto entry = std::make_shared<Listener>(std::move(listener));
    listeners_.push_back(entry);
    return Subscription([this, entry, alive = lifetime()] {
      *entry = nullptr;
      if (*alive) std::erase(listeners_, entry);
    });
  }

 protected:
  /// A listener may drop the last user of this notifier (a screen that leaves); it then goes only
  /// after the code that called set().
  void set(T next) {
    if (next == state_) return;
    auto self = this->weak_from_this().lock();
    state_ = std::move(next);
    const auto current = listeners_;  // a listener may subscribe or unsubscribe
    for (const auto& listener : current) {
      if (const Listener call = *listener) call(state_);
    }
    if (self.use_count() == 1) releaseSoon(std::move(self));
  }
  /// update([](auto& s) { s.muted = true; });
  template <class Change>
  void update(Change change) {
    T next = state_;
    change(next);
    set(std::move(next));
  }

 private:
  using Self = std::shared_ptr<StateNotifier<T>>;
  static void releaseSoon(Self self) {
    g_idle_add(
        [](gpointer last) -> gboolean {
          delete static_cast<Self*>(last);
          return G_SOURCE_REMOVE;
        },
        new Self(std::move(self)));
  }

  T state_;
  std::vector<std::shared_ptr<Listener>> listeners_;
  Lifetime lifetime_;
};

/// One value that whoever holds its notifier may change.
template <class T>
class ValueNotifier : public StateNotifier<T> {
 public:
  explicit ValueNotifier(T initial = {}) : StateNotifier<T>(std::move(initial)) {}
  using StateNotifier<T>::set;
  using StateNotifier<T>::update;
};

/// A family of notifiers by key: meetingProvider("abc"). The same key gives the same notifier for
/// as long as anybody holds it.
template <class Notifier, class... Key>
class Provider {
 public:
  using Create = std::function<std::shared_ptr<Notifier>(const Key&...)>;
  Provider() : create_([](const Key&... key) { return std::make_shared<Notifier>(key...); }) {}
  explicit Provider(Create create) : create_(std::move(create)) {}

  std::shared_ptr<Notifier> operator()(const Key&... key) {
    std::erase_if(alive_, [](const auto& entry) { return entry.second.expired(); });
    auto& slot = alive_[std::tuple<Key...>(key...)];
    auto notifier = slot.lock();
    if (!notifier) slot = notifier = create_(key...);
    return notifier;
  }
  void overrideForTest(Create create) { create_ = std::move(create); }
  std::size_t size() const {
    return std::count_if(alive_.begin(), alive_.end(), [](auto& e) { return !e.second.expired(); });
  }

 private:
  Create create_;
  std::map<std::tuple<Key...>, std::weak_ptr<Notifier>> alive_;
};

namespace detail {
inline std::vector<std::function<void()>> keptObjects;
}

/// One object for as long as the app runs, created when it is first asked for: storageProvider().
template <class T>
class KeptProvider {
 public:
  using Create = std::function<std::shared_ptr<T>()>;
  KeptProvider() : create_([] { return std::make_shared<T>(); }) {}
  explicit KeptProvider(Create create) : create_(std::move(create)) {}

  std::shared_ptr<T> operator()() {
    if (!object_) {
      object_ = create_();
      detail::keptObjects.push_back([this] { object_ = nullptr; });
    }
    return object_;
  }
  void overrideForTest(Create create) { create_ = std::move(create); }

 private:
  Create create_;
  std::shared_ptr<T> object_;
};

/// Lets go of what KeptProviders hold, the latest first: when the app ends, and between tests.
inline void releaseKeptObjects() {
  while (!detail::keptObjects.empty()) {
    const auto release = std::move(detail::keptObjects.back());
    detail::keptObjects.pop_back();
    release();
  }
}

}  // namespace app
