// Somebody who looks after their profile, settings and contacts, against a practice server.
#pragma once

#include "first_meeting/client.h"

namespace app {

class ProfileTest : public ClientTest {
 protected:
  void type(const char* field, const std::string& text) {
    ASSERT_TRUE(waitFor([&] { return find(field); })) << field;
    gtk_entry_set_text(GTK_ENTRY(find(field)), text.c_str());
  }
  /// As from a portal, where somebody is signed in already.
  bool signInByLink(const char* user) {
    const Value answer = server->act("portal-link", {{"user", user}});
    const std::string link = *answer.get<std::string>("link");
    return await(authNotifierProvider()->loginWithSsoTicket(link.substr(link.find('=') + 1))).has_value();
  }
  /// As if the program was closed and opened again.
  void restart() {
    gtk_widget_destroy(std::exchange(window, nullptr));
    releaseKept();
    authNotifierProvider()->restore();
    openAt("/home");
  }
  /// For people to look at, in build/pictures/.
  void keep(const std::string& name) {
    driver::settle();
    g_mkdir_with_parents("build/pictures", 0755);
    cairo_surface_t* picture = driver::picture(window);
    cairo_surface_write_to_png(picture, ("build/pictures/profile-" + name + ".png").c_str());
    cairo_surface_destroy(picture);
  }

 private:
  const std::shared_ptr<MemorySecrets> secrets_ = std::make_shared<MemorySecrets>();  // outlast a restart
  Subscription secretStore_ = secretStoreProvider.replace([this] { return secrets_; });
};

}  // namespace app
