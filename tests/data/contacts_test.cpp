// What belongs to a user: contacts, preferences, name and picture.
#include "data/models/user_settings.h"
#include "data/repositories/contact_repository.h"
#include "support/device.h"
#include "support/practice_server.h"

namespace app {
namespace {

TEST(Contacts, AreKeptAndFound) {
  PracticeServer server;
  Device anna(server.api());
  anna.signIn();
  ContactRepository contacts(anna.client);
  // The account has contacts from the start, so the later check is made against this number.
  const auto count = await(contacts.getContacts())->size();

  const auto zoe = await(contacts.addContact("Zoë", "zoe@example.com")).value();
  EXPECT_FALSE(zoe.registered);
  // Addresses are compared without regard to capitals, so this is a duplicate despite the other
  // name.
  EXPECT_EQ(await(contacts.addContact("Zoë again", "ZOE@example.com")).error().message,
            "This address is in your contacts already.");
  // Changing the address looks it up again: the new one belongs to a user, so the contact now
  // counts as registered.
  EXPECT_EQ(await(contacts.updateContact(zoe.id, "Uma", "uma@example.org"))->registered, true);
  EXPECT_EQ(await(contacts.getContacts())->size(), count + 1);
  EXPECT_TRUE(await(contacts.deleteContact(zoe.id)));
  EXPECT_TRUE(await(contacts.deleteContact(zoe.id)));  // is gone already
  EXPECT_EQ(await(contacts.searchUsers("oka"))->at(0).username, "ben");

  // The message is a number where text is expected, so the repository has to fall back on words of
  // its own.
  server.act("rest/fail", {{"call", "GET /users/me/contacts"}, {"message", 5}});
  EXPECT_EQ(await(contacts.getContacts()).error().message, "Failed to load contacts");
}

TEST(Profile, ChangesWhatTheUserChanges) {
  PracticeServer server;
  Device anna(server.api());
  anna.signIn();
  EXPECT_EQ(await(anna.auth.updateUserProfile("Anne", ""))->fullName(), "Anne");
  EXPECT_EQ(await(anna.auth.updateUserProfile("", "")).error().message, "Enter your name.");
  const auto address = await(anna.auth.uploadAvatar("picture", "image/png", "me.png"))->profilePictureUrl.value();
  // Fetches the picture with a client that never signed in: the address alone has to be enough.
  EXPECT_EQ(await(HttpClient({.baseUrl = address, .log = false}).send({}))->data, "picture");
  EXPECT_EQ(await(anna.auth.uploadAvatar("text", "text/plain", "me.txt")).error().status, 422);

  // Sends a single setting and reads the answer as the whole set; a refusal by the server is
  // passed on as the error.
  const auto set = [&](ValueMap change) {
    return andThen(await(anna.client->put("/users/me/settings", change)), UserSettings::fromJson);
  };
  // Before any change, the server's answer must equal the defaults of the app.
  EXPECT_EQ(andThen(await(anna.client->get("/users/me/settings")), UserSettings::fromJson), UserSettings());
  EXPECT_EQ(set({{"retentionDays", 30}})->retentionDays, 30);
  // An explicit null clears the value, which is not the same as leaving the key out.
  EXPECT_EQ(set({{"retentionDays", Value()}})->retentionDays, std::nullopt);
  EXPECT_EQ(set({{"waitingRoomScope", "NOBODY"}}).error().status, 422);

  EXPECT_TRUE(await(anna.auth.deleteAccount()).value().has_value());
  // Tried from a new device, which has no session left over: the account itself must refuse the
  // right password.
  EXPECT_EQ(await(Device(server.api()).auth.login("anna", "practice")).error().code, "ACCOUNT_DISABLED");
}

}  // namespace
}  // namespace app
