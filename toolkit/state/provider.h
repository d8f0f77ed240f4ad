// Observable state. A notifier holds one immutable record; screens watch it; a provider creates it
// when the first watcher comes and lets it go with the last one.
#pragma once

#include <algorithm>
#include <concepts>
#include <functional>
#include <map>
#include <memory>
#include <string>
#include <utility>
#include <vector>

#include "toolkit/async/task.h"

namespace app {

/// Ends what it stands for (a listener, a handler, a stand-in for tests) when it goes out of scope.
class [[nodiscard]] Subscription {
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

/// Base of all notifiers: one value, replaced whole. Subclasses change it with set() or update();
/// equal values notify nobody. Member coroutines end with the notifier.
template <class T>
class StateNotifier : public Lifetime, public std::enable_shared_from_this<StateNotifier<T>> {
 public:
  using State = T;
  using Listener = std::function<void(const T&)>;

  explicit StateNotifier(T initial) : state_(std::move(initial)) {}
  virtual ~StateNotifier() = default;

  /// The value as it is now. Copy what must still hold after a co_await.
  const T& state() const { return state_; }

  /// Calls back after every change. To hear of a part only, see ui::watch().
  Subscription listen(Listener listener) {
    auto entry = std::make_shared<Entry>(std::move(listener));
    listeners_.push_back(entry);
    return Subscription([this, entry, alive = lifetime()] {
      entry->active = false;
      if (*alive) std::erase(listeners_, entry);
    });
  }

 protected:
  /// A listener may end any subscription. It may also drop the last reference to this notifier, for example by closing
  /// a screen: the notifier is then destroyed a little later, when set() has returned.
  void set(T next) {
    if (next == state_) return;
    auto self = this->weak_from_this().lock();
    state_ = std::move(next);
    for (const auto& entry : std::vector(listeners_)) {
      if (entry->active) entry->call(state_);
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
  struct Entry {
    Listener call;
    bool active = true;
  };
  using Self = std::shared_ptr<StateNotifier<T>>;
  static void releaseSoon(Self self) {
    g_idle_add_full(
        G_PRIORITY_DEFAULT, [](gpointer) -> gboolean { return G_SOURCE_REMOVE; }, new Self(std::move(self)),
        [](gpointer last) { delete static_cast<Self*>(last); });
  }

  T state_;
  std::vector<std::shared_ptr<Entry>> listeners_;
};

/// A notifier of one value, which anybody who holds it may change.
template <class T>
class ValueNotifier : public StateNotifier<T> {
 public:
  explicit ValueNotifier(T initial = {}) : StateNotifier<T>(std::move(initial)) {}
  using StateNotifier<T>::set;
  using StateNotifier<T>::update;
};

enum class Keep { whileUsed, always };

/// Drops the objects that providers keep with Keep::always: before the program ends, and between tests. Afterwards
/// providers make new objects, even if an unfinished task still holds the old ones.
void releaseKept();

namespace detail {
/// The objects of one provider, by key, whatever they are.
class SharedObjects {
 public:
  explicit SharedObjects(Keep keep);
  ~SharedObjects();
  std::shared_ptr<void> find(const std::string& key);
  void add(const std::string& key, std::shared_ptr<void> object);
  void clear();
  Keep keep() const { return keep_; }

 private:
  struct Entry {
    std::weak_ptr<void> alive;
    std::shared_ptr<void> kept;
  };
  Keep keep_;
  std::map<std::string, Entry> objects_;
};
}  // namespace detail

/// Shared objects by key, made when first asked for: meetingProvider("abc"). The same key gives the
/// same object for as long as anybody holds it, or until releaseKept().
///
///   inline app::Provider<MeetingNotifier, std::string> meetingProvider;
///   inline app::Provider<AuthNotifier> authProvider{app::Keep::always};
template <class Object, std::same_as<std::string>... Key>  // one text, or nothing
class Provider {
 public:
  using Create = std::function<std::shared_ptr<Object>(const Key&...)>;

  explicit Provider(Keep keep = Keep::whileUsed) : objects_(keep) {}
  explicit Provider(Create create, Keep keep = Keep::whileUsed) : create_(std::move(create)), objects_(keep) {}
  Provider(const Provider&) = delete;

  std::shared_ptr<Object> operator()(const Key&... key) {
    const std::string name = (std::string() + ... + key);
    if (auto object = objects_.find(name)) return std::static_pointer_cast<Object>(object);
    // Making it may itself ask this provider for another key.
    auto object = create_ ? create_(key...) : std::make_shared<Object>(key...);
    objects_.add(name, object);
    return object;
  }

  /// Replaces the real objects until the subscription ends, for tests and pictures of the screens. Objects from before
  /// are dropped when it begins, and the replacements when it ends.
  Subscription replace(Create create) {
    objects_.clear();
    std::swap(create_, create);
    return Subscription([this, original = std::move(create)]() mutable {
      objects_.clear();
      create_ = std::move(original);
    });
  }

 private:
  Create create_;
  detail::SharedObjects objects_;
};

}  // namespace app
