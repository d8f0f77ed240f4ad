// What the service keeps for the signed-in user: preferences, contacts, the limits of the plan.
//
//   class PlanLimitsNotifier : public AccountNotifier<PlanLimits> {
//    public:
//     PlanLimitsNotifier() : AccountNotifier(fetchPlan) {}
//   };
#pragma once

#include "providers/auth/auth_provider.h"
#include "services/api_error_text.h"
#include "toolkit/async/turns.h"

namespace app {

template <class T>
struct AccountData {
  std::optional<T> value;  ///< none before the first load
  bool loading = false;
  std::string error;  ///< why the last load has failed; the value stays

  bool operator==(const AccountData&) const = default;
};

/// Asks the service when it is first needed, and anew for every other user, who sees nothing of the one before.
template <class T>
class AccountNotifier : public StateNotifier<AccountData<T>> {
 public:
  using Fetch = std::function<Task<Result<T>>()>;

  explicit AccountNotifier(Fetch fetch) : StateNotifier<AccountData<T>>({}), fetch_(std::move(fetch)) {
    followUser(auth_->state());
    signIns_ = auth_->listen([this](const AuthState& auth) { followUser(auth); });
  }

  /// Asks again. Every page that shows the value calls this when it opens, and so does "Retry". The state tells how it
  /// went.
  void load() {
    if (userId_ && !this->state().loading) spawn(loadInTurn());
  }

  /// What is known once everything that is on its way has been answered.
  Task<std::optional<T>> latest() {
    const auto turns = turns_;
    const auto turn = co_await turns->next();
    co_return this->state().value;
  }

 protected:
  using Edit = std::function<void(T&)>;

  /// Makes a call when those before it have been answered, so that the last answer is the newest. If somebody else is
  /// signed in by then, the call isn't made, and the coroutine that waits for it ends.
  template <class R>
  Task<Result<R>> inTurn(Task<Result<R>> call) {
    const auto turns = turns_;
    const auto turn = co_await turns->next();
    if (turns != turns_) throw Cancelled{};
    auto reply = co_await call;
    if (turns != turns_) throw Cancelled{};
    co_return reply;
  }

  /// Takes over a change that the service has made. Loads if there is no value yet.
  void apply(const Edit& edit) {
    if (!stored_) return load();
    edit(*stored_);
    show(this->state());
  }

  /// Shows a change that the service has yet to make, for as long as the result is kept.
  Subscription expect(Edit edit) {
    const auto expected = std::make_shared<Edit>(std::move(edit));
    expected_.push_back(expected);
    show(this->state());
    return Subscription([this, expected, alive = this->lifetime()] {
      if (*alive && std::erase(expected_, expected)) show(this->state());
    });
  }

 private:
  void followUser(const AuthState& auth) {
    const UserModel* user = auth.user();
    const auto id = user ? std::optional(user->id) : std::nullopt;
    if (id == userId_) return;
    userId_ = id;
    turns_ = std::make_shared<Turns>();
    stored_.reset();
    expected_.clear();
    show({});
    load();
  }

  Task<void> loadInTurn() {
    show({.loading = true});
    auto loaded = co_await inTurn(fetch_());
    if (loaded) stored_ = std::move(*loaded);
    show({.error = loaded ? "" : apiErrorText(loaded.error())});
  }

  void show(AccountData<T> next) {
    next.value = stored_;
    for (const auto& edit : expected_)
      if (next.value) (*edit)(*next.value);
    this->set(std::move(next));
  }

  const Fetch fetch_;
  const std::shared_ptr<AuthNotifier> auth_ = authNotifierProvider();
  Subscription signIns_;
  // All that follows belongs to this user.
  std::optional<std::int64_t> userId_;
  std::shared_ptr<Turns> turns_ = std::make_shared<Turns>();
  std::optional<T> stored_;                      // as the service has it
  std::vector<std::shared_ptr<Edit>> expected_;  // in the order in which they were asked for
};

}  // namespace app
