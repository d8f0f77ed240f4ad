/*
 * Shows administrators one page of hosts and keeps it up to date. find() puts the search into the
 * state, and fetch() reads it from there, asks the server and stores the page or an error. Actions
 * that change the list go to the server first and then reload it through listed().
 */
#include "providers/hosts/host_list_provider.h"

#include "l10n/texts.h"
#include "providers/auth/auth_provider.h"

namespace app {

void HostListNotifier::find(HostSearch search) {
  update([&](auto& now) { now.search = std::move(search), now.loading = true; });
  load();
}

Task<void> HostListNotifier::fetch() {
  const auto isLatest = fetches_.next();
  update([](auto& now) {
    now.loading = true;
    now.error.clear();
  });
  const HostSearch search = state().search;
  AdminApi::HostFilter filter{.search = search.text, .status = search.status, .page = search.page, .size = search.size};
  if (search.created) filter.from = isoDay(search.created->start), filter.to = isoDay(search.created->end);
  const auto page = andThen(co_await admin_->listHosts(filter), HostPage::fromJson);
  if (!isLatest()) co_return;                            // the administrator wants something else by now
  // If page 2 held one host and that was removed, page 2 comes back empty, so page 1 is asked for,
  // and so on. On page 0 an empty list is a valid answer, which ends the recursion.
  if (page && page->hosts.empty() && search.page > 0) {  // the last one there is gone
    update([](auto& now) { --now.search.page; });
    co_return co_await fetch();
  }
  update([&](auto& now) {
    now.loading = false;
    if (page) now.page = *page;
    if (!page) now.error = texts.hosts_loadFailed;
  });
}

// Hands the result through unchanged and doesn't wait for the reload.
Result<> HostListNotifier::listed(Result<> done) {
  if (done) load();
  return done;
}

Task<Result<>> HostListNotifier::invite(std::string name, std::string email) {
  co_return listed(co_await admin_->inviteUser(std::move(email), std::move(name)));
}

Task<Result<>> HostListNotifier::resend(HostModel invitation) {
  co_return listed(co_await admin_->reinvite(invitation.id));
}

Task<Result<>> HostListNotifier::revoke(HostModel invitation) {
  co_return listed(co_await admin_->revokeInvitation(invitation.id));
}

Task<Result<>> HostListNotifier::remove(HostModel account) {
  const auto removed = co_await admin_->deleteHost(account.id);
  co_return listed(done(removed));
}

Task<Result<>> HostListNotifier::sendPasswordReset(HostModel account) { return admin_->sendPasswordReset(account.id); }

Task<Result<>> HostListNotifier::change(HostModel account, std::string name, bool active) {
  if (name != account.name) {
    const auto renamed = co_await admin_->setUserName(account.id, name);
    if (!renamed) co_return renamed;
  }
  if (active != (account.status == "ACTIVE")) {
    const auto changed = co_await admin_->setUserActive(account.id, active);
    // The new name may already be in force, so the list is reloaded although this half failed; the
    // caller still gets the error.
    if (!changed) co_return listed({}), changed;
  }
  co_return listed({});
}

// False for invitations, whatever their id, and while there is no user.
bool isOwnAccount(const HostModel& host) {
  const UserModel* user = authNotifierProvider()->state().user();
  return user && !host.isInvitation() && host.id == user->id;
}

}  // namespace app
