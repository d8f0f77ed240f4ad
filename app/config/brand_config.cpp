#include "config/brand_config.h"

#include "config/env_config.h"

namespace app {

const BrandConfig& BrandConfig::current() {
  static const BrandConfig brand{.privacyPolicyUrl =
                                     EnvConfig::current().webAppBaseUrl + "/privacy-policy"};
  return brand;
}

}  // namespace app
