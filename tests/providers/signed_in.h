// The state of a client whose user is signed in to a practice server.
#pragma once

#include "providers/auth/auth_provider.h"
#include "support/memory_secrets.h"
#include "support/practice_server.h"
#include "support/temp_folder.h"

namespace app {

class SignedIn : public testing::Test {
 protected:
  SignedIn() {
    releaseKept();  // whatever earlier tests have left talks to servers that are gone
    signIn("anna");
  }
  ~SignedIn() override { releaseKept(); }

  static void signIn(const char* name) {
    await(authNotifierProvider()->login(name, "practice"));
    if (!authNotifierProvider()->state().user()) throw std::runtime_error(authNotifierProvider()->state().error());
  }
  /// The next calls of this kind fail.
  void refuse(const char* call, int times = 1) { server.act("rest/fail", {{"call", call}, {"times", times}}); }

  PracticeServer server;

 private:
  TempFolder folder_;
  Subscription storage_ =
      storageServiceProvider.replace([this] { return std::make_shared<StorageService>(folder_ / "preferences.json"); });
  Subscription secrets_ = secretStoreProvider.replace([] { return std::make_shared<MemorySecrets>(); });
  Subscription http_ = httpClientProvider.replace(
      [this] { return std::make_shared<HttpClient>(HttpClient::Options{.baseUrl = server.api(), .log = false}); });
};

}  // namespace app
