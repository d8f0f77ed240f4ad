/*
 * Adds the addresses of the legal pages to the brand's defaults, once, at the first call.
 */
#include "config/brand_config.h"

#include "config/env_config.h"

namespace app {

const BrandConfig& BrandConfig::current() {
  const std::string& website = EnvConfig::current().webAppBaseUrl;
  static const BrandConfig brand{.termsUrl = website + "/terms", .privacyPolicyUrl = website + "/privacy-policy"};
  return brand;
}

}  // namespace app
