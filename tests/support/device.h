#pragma once

#include "data/repositories/auth_repository.h"
#include "support/await.h"
#include "support/memory_secrets.h"

/// A device with a client of its own: several in one test are several people, or one person twice.
struct Device {
  explicit Device(std::string api, bool log = false, std::chrono::milliseconds silence = std::chrono::seconds(30))
      : http(std::make_shared<app::HttpClient>(
            app::HttpClient::Options{.baseUrl = std::move(api), .silence = silence, .log = log})) {}

  std::shared_ptr<app::HttpClient> http;
  std::shared_ptr<MemorySecrets> secrets = std::make_shared<MemorySecrets>();
  std::shared_ptr<app::Session> session = std::make_shared<app::Session>(http, secrets);
  std::shared_ptr<app::ApiClient> client = std::make_shared<app::ApiClient>(http, session);
  app::AuthRepository auth{client, session};

  void signIn(const char* name = "anna") { ASSERT_TRUE(await(auth.login(name, "practice"))); }
};
