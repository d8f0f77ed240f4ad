/*
 * Lists host accounts and invitations, with filters, pages and actions for each row. The filters
 * and the pager go through find(), which changes a copy of the current search and hands it to
 * hosts_; clearing the filters starts from a fresh search instead. Whatever changes in hosts_
 * comes back through the watch, and refresh() derives the counts, the rows, the pager and the
 * notices from it. Resending, revoking and deleting also go to hosts_, and tell the outcome in a
 * toast.
 */
#include "ui/pages/hosts/hosts_page.h"

#include "core/utils/text.h"
#include "l10n/dates.h"
#include "services/api_error_text.h"
#include "toolkit/widgets/fitting.h"
#include "toolkit/widgets/flow.h"
#include "ui/widgets/common/search_field.h"
#include "ui/widgets/common/table.h"
#include "ui/widgets/hosts/host_forms.h"

using namespace ui;

namespace app {

namespace {

constexpr int kDeletedFor = 30;  // days in which an account can be restored
// The head and the rows are all laid out by this one description, which keeps their columns in
// line.
WideTable table() {
  return {.columns = {{.width = 40}, {140}, {150}, {116}, {100}, {.width = 88}},
          .titles = {texts.hosts_colSl, texts.hosts_colName, texts.hosts_colEmail, texts.hosts_colCreated,
                     texts.hosts_colStatus, texts.hosts_colAction},
          .from = 620};
}

struct Status {
  const char *value, *name, *look;
};
/// The statuses that one can search for. The last one also stands for those that the client doesn't know.
std::vector<Status> statuses() {
  return {{"ACTIVE", texts.hosts_statusActive, "status-running"},
          {"BLOCKED", texts.hosts_statusBlocked, "status-over"},
          {"PENDING", texts.hosts_statusPending, "status-scheduled"},
          {"EXPIRED", texts.hosts_statusExpired, "status-ended"},
          {"REJECTED", texts.hosts_rejected, "status-over"},
          {"REVOKED", texts.hosts_statusRevoked, "status-ended"}};
}
// ACCEPTED is handled apart because the menu doesn't offer it for a search. Since an unknown value
// gets the last entry, a status added at the end of the list would change how such hosts look.
Status statusOf(const std::string& value) {
  if (value == "ACCEPTED") return {"ACCEPTED", texts.hosts_statusAccepted, "status-running"};
  for (const Status& status : statuses()) {
    if (status.value == value) return status;
  }
  return statuses().back();
}

El count(const char* name, El number) {
  return column(4, {paragraph(name, "secondary"), number}).css("details-card host-count").expand();
}

// The key names the host alone, but equality takes in the number as well: a host that moves from
// row 3 to row 2 keeps its key and still counts as different.
struct Numbered {
  HostModel host;
  int number = 0;
  std::string key() const { return host.key(); }
  bool operator==(const Numbered&) const = default;
};

}  // namespace

HostsPage::HostsPage()
    : text_(searchField("field-host-search", texts.hosts_searchHint)),
      pager_(new Pager(
          [this](int page, int size) { find([=](HostSearch& search) { search.page = page, search.size = size; }); })),
      created_(new DateRangeFilter(
          {.name = texts.hosts_filterCreated,
           .onChosen = [this](const auto& range) { find([&](HostSearch& search) { search.created = range; }); }})),
      total_(ui::text("", "headline")),
      active_(ui::text("", "headline")),
      pending_(ui::text("", "headline")),
      clear_(button(texts.hosts_clearFilters, "quiet",
                    [this] {
                      // refresh() shows the date range of the search but doesn't touch this field,
                      // so it has to be emptied here.
                      text_->setValue("");
                      // Only the page size is carried over; the rest of the search falls back to
                      // its defaults.
                      hosts_->find({.size = hosts_->state().search.size});
                    })),
      rows_(El(column(0)).role(ATK_ROLE_LIST).label(texts.hosts_title)),
      table_(column(0, {app::table().head(), rows_})),
      loading_(column(0, {spinner(24).align(kCenter)}).css("meeting-rooms-notice late")),
      empty_(ui::text("", "secondary meeting-rooms-notice").align(kCenter)),
      reason_(paragraph("", "secondary").centered()),
      failure_(column(8, {reason_,
                          button(texts.commonRetry, "quiet", [this] { hosts_->load(); }).id("retry").align(kCenter)})
                   .css("meeting-rooms-notice")) {
  const El invite = button(texts.hosts_sendInvitation, "filled filter-search", [this] { inviteHost(*this); });
  const El counts = row(16, {count(texts.hosts_totalHosts, total_), count(texts.hosts_activeHosts, active_),
                             count(texts.hosts_pendingInvitations, pending_)});
  gtk_box_set_homogeneous(counts.as<GtkBox>(), TRUE);
  const El content = column(16, {ends(12, ui::text(texts.hosts_title, "headline"), invite.id("invite-host")), counts,
                                 filters(), table_, loading_, empty_, failure_, pager_->root()});
  setRoot(column(0, {scroll(content.css("reports")).expand(true, true)}).css("meeting-rooms-page"));
  watch(root(), hosts_, [this](const auto&) { refresh(); });
  // Loads whenever the page comes into view, so that a return to it asks for the current hosts.
  on(root(), "map", [this] { hosts_->load(); });
}

El HostsPage::filters() {
  // Typed text counts only once it's submitted or the search button is pressed. Choosing a status
  // or a range in the meantime searches with the text of the last search.
  const auto search = [this] { find([this](HostSearch& wanted) { wanted.text = trimmed(text_->value()); }); };
  text_->onSubmit(search);
  return flow(
      8, {text_->root().css("compact").size(widthForText(260), -1), created_->root().id("host-range"), statusButton(),
          button(texts.hosts_search, "filled filter-search", search).id("search"), clear_.id("clear-filters")});
}

El HostsPage::statusButton() {
  const El caption = ui::text(texts.hosts_colStatus);
  const El opener = filterButton(nullptr, caption, texts.hosts_colStatus, nullptr);
  // The caption follows the search and not the click in the menu, so it's also right after the
  // filters have been cleared.
  watch(opener, hosts_, [=](const HostList& now) {
    caption.text(now.search.status.empty() ? texts.hosts_colStatus : statusOf(now.search.status).name);
  });
  const auto items = [this] {
    const std::string& chosen = hosts_->state().search.status;
    // The empty value stands for no status in the search, which is why this item is the selected
    // one when none is set.
    std::vector<MenuItem<std::string>> all{{"", texts.hosts_statusAll, "", {.selected = chosen.empty()}}};
    for (const Status& one : statuses()) all.push_back({one.value, one.name, "", {.selected = chosen == one.value}});
    return all;
  };
  return anchoredMenuButton(opener.id("host-status"), items, [this](const std::string& status) {
    find([&](HostSearch& search) { search.status = status; });
  });
}

void HostsPage::find(const std::function<void(HostSearch&)>& change) {
  HostSearch search = hosts_->state().search;
  // A changed filter may leave fewer pages, so the search starts again at the first. This has to
  // precede change(), because the pager sets a page of its own there: from page 3, a new status
  // leads to page 0, but a step forward leads to 4.
  search.page = 0;
  change(search);
  hosts_->find(search);
}

void HostsPage::refresh() {
  const HostList& now = hosts_->state();
  // Until there's a page, a default one takes its place, so the code below needs no case for it.
  const HostPage page = now.page.value_or(HostPage());
  total_.text(std::to_string(page.totalHosts));
  active_.text(std::to_string(page.activeHosts));
  pending_.text(std::to_string(page.pendingInvitations));
  created_->show(now.search.created);
  clear_.visible(now.search.isFiltered());

  std::vector<Numbered> rows;
  // Numbers run on from page to page. With pages counted from 0, page 2 of size 20 starts at 2 *
  // 20 + 0 + 1 = 41; rows.size() is still the count of the rows before this one.
  for (const auto& host : page.hosts) rows.push_back({host, int(page.page * page.size + rows.size() + 1)});
  // During loading the rows still belong to the earlier search, so shownFor_ is left alone; the
  // order of the two conditions sees to that. After loading, the exchange stores the new search
  // and returns the old one, and what rowsAsRead_ remembers is dropped only if they differ.
  if (!now.loading && std::exchange(shownFor_, now.search) != now.search) rowsAsRead_.forget();
  rowsAsRead_.showIn(rows_, rows, &Numbered::key,
                     [this](const Numbered& one) { return hostRow(one.host, one.number); });
  const bool none = rows.empty();
  table_.visible(!none);
  pager_->root().visible(!none);
  // While loading, the pager shows the page that was asked for, so that it responds at once.
  // Afterwards it shows what the answer says.
  pager_->show({.page = int(now.loading ? now.search.page : page.page),
                .size = int(now.loading ? now.search.size : page.size),
                .total = page.totalElements,
                .loading = now.loading});
  // The spinner is for an empty page only; rows that are already there stay visible while others
  // load.
  loading_.visible(none && now.loading);
  empty_.text(now.search.isFiltered() ? texts.hosts_noMatches : texts.hosts_empty)
      .visible(none && !now.loading && now.error.empty());
  reason_.text(now.error);
  // Unlike the other two notices, this one doesn't depend on the rows, so an error can stand below
  // a table that is still shown.
  failure_.visible(!now.error.empty());
}

El HostsPage::hostRow(const HostModel& host, int number) {
  const Status status = statusOf(host.status);
  // An invitation shows when it was sent, an account when it was made. Either date may be missing,
  // and then the cell gets a dash.
  const auto since = host.isInvitation() ? host.invitedAt : host.createdAt;
  const El buttons = row(8);
  const auto add = [&](const char* symbol, const char* name, const char* look, const char* id, Action onClick) {
    // The label adds the address, because the same buttons appear in every row and would otherwise
    // sound alike in a screen reader.
    buttons.add(iconButton(symbol, name, look, std::move(onClick), 16)
                    .css("meeting-do")
                    .label(name + (": " + host.email))
                    .id(id));
  };
  // Accounts can be edited, and deleted unless it's the user's own. An invitation can be sent
  // again until it's accepted, but revoked only while it's pending: an expired one offers just the
  // resending. The handlers keep copies of the host, because the page it comes from is local to
  // refresh().
  if (!host.isInvitation()) {
    add("edit-fill", texts.hosts_edit, "edit", "edit-host", [this, host] { editHost(*this, host); });
    if (!isOwnAccount(host))
      add("delete-fill", texts.hosts_deleteHost, "delete", "delete-host", [this, host] { return remove(host); });
  } else if (host.status != "ACCEPTED") {
    add("send-fill", texts.hosts_resend, "edit", "resend", [this, host] { return resend(host); });
    if (host.status == "PENDING") {
      add("close", texts.hosts_revoke, "delete", "revoke", [this, host] { return revoke(host); });
    }
  }
  return table()
      .line({ui::text(std::to_string(number)), ui::text(host.name, "strong").tooltip(host.name),
             ui::text(host.email).tooltip(host.email),
             paragraph(since ? formatDate(*since, localPattern("yMMMd")) : "—"),
             ui::text(status.name, "details-pill").css(status.look).align(kStart, kCenter), buttons})
      .role(ATK_ROLE_LIST_ITEM)
      .label(host.email);
}

// The copy in the parameter belongs to this task, so it's still there after the wait even if the
// row that started it has been replaced.
Task<void> HostsPage::resend(HostModel invitation) {
  const auto sent = co_await hosts_->resend(invitation);
  showAppToast(root(), sent ? texts.hosts_resentTo(invitation.email) : apiErrorText(sent.error()));
}

Task<void> HostsPage::revoke(HostModel invitation) {
  const auto yes = co_await showAppConfirm(root(), {.title = texts.hosts_revokeTitle,
                                                    .message = texts.hosts_revokeBody(invitation.email),
                                                    .confirmLabel = texts.hosts_revoke,
                                                    .kind = AppModalKind::destructive});
  // Anything but a clear yes leaves the invitation as it is.
  if (yes != true) co_return;
  const auto revoked = co_await hosts_->revoke(invitation);
  showAppToast(root(), revoked ? texts.hosts_revokedFor(invitation.email) : apiErrorText(revoked.error()));
}

Task<void> HostsPage::remove(HostModel account) {
  // The number of days is only told to the user here; it isn't passed on with the deletion.
  const auto yes = co_await showAppConfirm(root(), {.title = texts.hosts_deleteTitle,
                                                    .message = texts.hosts_deleteBody(account.email, kDeletedFor),
                                                    .confirmLabel = texts.hosts_deleteHost,
                                                    .kind = AppModalKind::destructive});
  if (yes != true) co_return;
  // The row isn't taken out here. It goes when hosts_ changes and refresh() runs.
  const auto removed = co_await hosts_->remove(account);
  showAppToast(root(), removed ? texts.hosts_deletedFor(account.email) : apiErrorText(removed.error()));
}

}  // namespace app
