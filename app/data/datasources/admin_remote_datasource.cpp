/*
 * Sends the administrators' requests and turns the replies into typed results. An action makes one
 * request through client_ and waits for the reply; then done leaves only success or failure,
 * objectIn gives the whole object, and listIn, settingsIn or platformsIn take one part out of it.
 * Settings are texts both ways: textsOf makes them from a reply, and toValues puts them into the
 * body of a request.
 */
#include "data/datasources/admin_remote_datasource.h"

#include <algorithm>

#include "core/utils/json.h"
#include "data/datasources/replies.h"

namespace app {
namespace {

/// The objects in a list of the reply.
Result<ValueList> listIn(const Result<Value>& reply, const char* name) {
  return andThen(objectIn(reply), [=](const Value& body) -> Result<ValueList> {
    const auto* list = body.get<ValueList>(name);
    // A missing list, or a value of another kind under this name, counts as an empty list and not
    // as an error.
    if (!list) return ValueList();
    // One item that is no object spoils the whole list. Whoever gets the list can therefore take
    // each item as a ValueMap.
    if (std::ranges::all_of(*list, [](const Value& item) { return item.as<ValueMap>(); })) return *list;
    return std::unexpected(unreadable());
  });
}

/// Every value as a text.
AdminApi::Settings textsOf(const Value* map) {
  AdminApi::Settings texts;
  // Both a null pointer and a value that is no object give an empty map.
  const auto* values = map ? map->as<ValueMap>() : nullptr;
  if (!values) return texts;
  for (const auto& [key, value] : *values) {
    const auto* text = value.as<std::string>();
    // A text stays as it is and null becomes an empty one. Numbers, switches and nested values go
    // through toJsonText, so they aren't lost.
    texts[key] = text ? *text : value.isNull() ? "" : toJsonText(value);
  }
  return texts;
}

Result<AdminApi::Settings> settingsIn(const Result<Value>& reply) {
  return andThen(objectIn(reply),
                 [](const Value& body) -> Result<AdminApi::Settings> { return textsOf(body.at("settings")); });
}

Result<AdminApi::AppUpdates> platformsIn(const Result<Value>& reply) {
  return andThen(objectIn(reply), [](const Value& body) -> Result<AdminApi::AppUpdates> {
    AdminApi::AppUpdates updates;
    const auto* platforms = body.get<ValueMap>("platforms");
    if (!platforms) return updates;
    // A platform whose value is no object still gets its entry, with no texts in it.
    for (const auto& [platform, versions] : *platforms) updates[platform] = textsOf(&versions);
    return updates;
  });
}

// The way back from textsOf, except that the kinds of the values are gone: what came as the number
// 5 is sent as the text "5".
ValueMap toValues(const AdminApi::Settings& texts) { return {texts.begin(), texts.end()}; }

ValueMap describe(const AdminApi::SsoClient& client) {
  ValueMap body{{"clientName", client.clientName}, {"allowedIps", client.allowedIps}, {"active", client.active}};
  // An empty secret is left out rather than sent as an empty text. The clientKey isn't here
  // either: only createSsoClient sends it, while an update names the client by the id in its path.
  if (!client.secret.empty()) body["secret"] = client.secret;
  return body;
}

}  // namespace

Task<Result<ValueList>> AdminApi::listUsers(std::string search) {
  ApiClient::Options options;
  // Without a search, the query has no "q" at all.
  if (!search.empty()) options.query.emplace_back("q", search);
  co_return listIn(co_await client_->get("/admin/users", options), "users");
}

Task<Result<>> AdminApi::setUserActive(std::int64_t userId, bool active) {
  co_return done(co_await client_->put({"/admin/users/{}/active", userId}, ValueMap{{"active", active}}));
}

// The text is taken by value because the coroutine may still be waiting when the caller's own is
// gone. Its copy lives as long as the coroutine does.
Task<Result<>> AdminApi::setUserRole(std::int64_t userId, std::string role) {
  co_return done(co_await client_->put({"/admin/users/{}/role", userId}, ValueMap{{"role", role}}));
}

Task<Result<>> AdminApi::setUserName(std::int64_t userId, std::string name) {
  co_return done(co_await client_->put({"/admin/users/{}/name", userId}, ValueMap{{"name", name}}));
}

Task<Result<>> AdminApi::sendPasswordReset(std::int64_t userId) {
  co_return done(co_await client_->post({"/admin/users/{}/password-reset", userId}));
}

Task<Result<std::int64_t>> AdminApi::deleteHost(std::int64_t userId) {
  const auto reply = co_await client_->remove({"/admin/users/{}", userId});
  co_return andThen(reply, [](const Value& body) -> Result<std::int64_t> {
    // A reply without a whole number here still counts as a success and gives 30 days.
    const auto* days = body.get<std::int64_t>("graceDays");
    return days ? *days : 30;
  });
}

Task<Result<>> AdminApi::inviteUser(std::string email, std::string name) {
  co_return done(co_await client_->post("/admin/users/invite", ValueMap{{"name", name}, {"email", email}}));
}

Task<Result<ValueList>> AdminApi::listInvitations() {
  co_return listIn(co_await client_->get("/admin/users/invitations"), "invitations");
}

// The id is that of the invitation, not of a user. The same goes for reinvite.
Task<Result<>> AdminApi::revokeInvitation(std::int64_t invitationId) {
  co_return done(co_await client_->remove({"/admin/users/invitations/{}", invitationId}));
}

Task<Result<>> AdminApi::reinvite(std::int64_t invitationId) {
  co_return done(co_await client_->post({"/admin/users/invitations/{}/reinvite", invitationId}));
}

Task<Result<Value>> AdminApi::listHosts(HostFilter filter) {
  HttpRequest::Pairs query{{"q", filter.search}, {"status", filter.status}, {"from", filter.from}, {"to", filter.to}};
  // Filters that aren't set are dropped before the page and the size are added, so these two are
  // sent each time. A search for "ann" alone gives q, page and size.
  std::erase_if(query, [](const auto& member) { return member.second.empty(); });
  query.emplace_back("page", std::to_string(filter.page));
  query.emplace_back("size", std::to_string(filter.size));
  co_return objectIn(co_await client_->get("/admin/hosts", {.query = query}));
}

Task<Result<Value>> AdminApi::getAnalytics(std::string range) {
  co_return objectIn(co_await client_->get("/admin/analytics", {.query = {{"range", range}}}));
}

Task<Result<Value>> AdminApi::getStorageStats() { co_return objectIn(co_await client_->get("/admin/storage-stats")); }

Task<Result<Value>> AdminApi::getServiceHealth() { co_return objectIn(co_await client_->get("/admin/service-health")); }

Task<Result<AdminApi::Settings>> AdminApi::getSettings() {
  co_return settingsIn(co_await client_->get("/platform/settings"));
}

// The body is the bare map of settings, while the reply has them under "settings". The result is
// what the reply says, which may differ from what was sent.
Task<Result<AdminApi::Settings>> AdminApi::updateSettings(Settings settings) {
  co_return settingsIn(co_await client_->put("/platform/settings", toValues(settings)));
}

Task<Result<AdminApi::TestEmail>> AdminApi::sendTestEmail(std::string recipient) {
  const auto reply = co_await client_->post("/platform/settings/test-email", ValueMap{{"to", recipient}});
  co_return andThen(objectIn(reply), [](const Value& body) -> Result<TestEmail> {
    // There are two ways to fail. An error means that there was no usable reply; a TestEmail
    // without success means that the service answered but didn't report one. A missing "success"
    // counts as false.
    const bool* success = body.get<bool>("success");
    // textsOf gives a map of its own, so [] may add an empty text when there is no message.
    return TestEmail{success && *success, textsOf(&body)["message"]};
  });
}

Task<Result<AdminApi::AppUpdates>> AdminApi::getAppUpdates() {
  co_return platformsIn(co_await client_->get("/platform/app-updates"));
}

Task<Result<AdminApi::AppUpdates>> AdminApi::updateAppUpdates(AppUpdates updates) {
  ValueMap platforms;
  // The platforms stand at the top of the body, each with its own map of texts. In the reply,
  // platformsIn looks for them one level deeper, under "platforms".
  for (const auto& [platform, versions] : updates) platforms[platform] = toValues(versions);
  co_return platformsIn(co_await client_->put("/platform/app-updates", platforms));
}

Task<Result<ValueList>> AdminApi::listSsoClients() {
  co_return listIn(co_await client_->get("/platform/sso-clients"), "clients");
}

Task<Result<>> AdminApi::createSsoClient(SsoClient client) {
  ValueMap body = describe(client);
  // The key goes out only here, so updateSsoClient doesn't pass on a changed one.
  body["clientKey"] = client.clientKey;
  co_return done(co_await client_->post("/platform/sso-clients", body));
}

Task<Result<>> AdminApi::updateSsoClient(std::int64_t clientId, SsoClient client) {
  co_return done(co_await client_->put({"/platform/sso-clients/{}", clientId}, describe(client)));
}

Task<Result<>> AdminApi::deleteSsoClient(std::int64_t clientId) {
  co_return done(co_await client_->remove({"/platform/sso-clients/{}", clientId}));
}

Task<Result<ValueList>> AdminApi::listAudit() {
  // The entries are under "events" in the reply. With any other name, listIn would find no list
  // and give an empty one without an error.
  co_return listIn(co_await client_->get("/platform/sso-audit"), "events");
}

}  // namespace app
