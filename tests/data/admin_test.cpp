/*
 * Takes an administrator through the life of an account on the practice server: finding, renaming,
 * changing its role, blocking and deleting it, then inviting somebody new. The steps build on each
 * other, since each works on what the ones before left on the server.
 */
#include "data/datasources/admin_remote_datasource.h"
#include "support/device.h"
#include "support/practice_server.h"

namespace app {
namespace {

TEST(Admin, ManagesTheAccountsOfTheOrganisation) {
  PracticeServer server;
  // The role has to be there before ada signs in; anna, who has none like it, is refused with 403.
  server.act("account", {{"username", "ada"}, {"role", "ADMIN"}});
  Device ada(server.api()), anna(server.api());
  ada.signIn("ada");
  anna.signIn("anna");
  AdminApi admin(ada.client);
  EXPECT_EQ(await(AdminApi(anna.client).listUsers()).error().status, 403);

  const auto found = await(admin.listUsers("Okafor")).value();
  ASSERT_EQ(found.size(), 1u);
  const auto ben = *found[0].get<std::int64_t>("id");
  EXPECT_TRUE(await(admin.setUserName(ben, "Benno Okafor")));
  EXPECT_TRUE(await(admin.setUserRole(ben, "MEMBER")));
  EXPECT_EQ(await(admin.setUserRole(ben, "KING")).error().status, 422);
  EXPECT_TRUE(await(admin.sendPasswordReset(ben)));
  EXPECT_TRUE(await(admin.setUserActive(ben, false)));
  // Finds him only because both changes took effect: the new name matches the search, and being
  // set inactive shows as BLOCKED.
  const auto blocked = await(admin.listHosts({.search = "benno", .status = "BLOCKED"})).value();
  EXPECT_EQ(blocked.get<ValueList>("hosts")->size(), 1u);
  EXPECT_EQ(await(admin.deleteHost(ben)), 30);

  EXPECT_TRUE(await(admin.inviteUser("zoe@example.com", "Zoë")));
  const auto invitation = *await(admin.listInvitations())->at(0).get<std::int64_t>("id");
  // A revoked invitation keeps its id, by which it can be sent again.
  EXPECT_TRUE(await(admin.revokeInvitation(invitation)));
  EXPECT_TRUE(await(admin.reinvite(invitation)));
  EXPECT_EQ(await(admin.getSettings()).error().status, 404);  // the practice server has none
}

}  // namespace
}  // namespace app
