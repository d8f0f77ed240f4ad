// The whole client in a window of its own, against a practice server, and a person who uses it.
#pragma once

#include "app/app.h"
#include "support/driver.h"
#include "support/memory_secrets.h"
#include "support/practice_server.h"

namespace app {

class SignInTest : public testing::Test {
 public:
  /// Started with the first test; EnvConfig knows it for good.
  static PracticeServer& server();

 protected:
  SignInTest();
  ~SignInTest() override;

  void start(std::vector<std::string> arguments = {});
  void stop();
  /// As if the program was closed and started again: only what is stored is left.
  void restart(std::vector<std::string> arguments = {}) { stop(), start(std::move(arguments)); }
  /// A link that the desktop hands to the running program.
  void openLink(std::string link) { await(messenger->call(kLaunchChannel, "open", ValueList{std::move(link)})); }

  GtkWidget* find(const char* id) { return driver::find(window, id); }
  bool sees(const char* id) {
    return waitFor([&] { return find(id) != nullptr; });
  }
  /// Whether the text can be read somewhere, soon.
  bool reads(const std::string& text);
  bool reaches(const std::string& location) {
    return waitFor([&] { return appRouterProvider()->location() == location; });
  }
  void fill(const char* id, const std::string& text);
  void click(const char* id);
  std::string valueOf(const char* id) { return gtk_entry_get_text(GTK_ENTRY(find(id))); }

  void signIn(const std::string& name, const std::string& password = "practice");
  void signOut();
  /// Nobody can reach the server, for three seconds from now.
  void loseServer();
  /// What the latest mail to an address says: its "code" or "link".
  std::string mail(const std::string& address, const std::string& part);

  /// What the client remembers outside the secret store.
  const std::string preferences = std::string(g_get_user_config_dir()) + "/qarn-meeting/preferences.json";
  std::shared_ptr<Messenger> messenger;
  GtkWidget* window = nullptr;
  const std::shared_ptr<MemorySecrets> secrets = std::make_shared<MemorySecrets>();

 private:
  bool serverAway_ = false;
  Subscription secretStore_ = secretStoreProvider.replace([this] { return secrets; });
};

}  // namespace app
