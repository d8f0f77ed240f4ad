#include <gtest/gtest.h>

#include "ui/theme/app_colors.h"
#include "ui/theme/app_theme.h"

using namespace app;

TEST(AppColors, GiveANameItsColour) {
  EXPECT_EQ(AppColors::cameraOffColor("abc"), 0xFF283A35);
  EXPECT_EQ(AppColors::cameraOffColor(""), 0xFF28353A);
  EXPECT_NE(AppColors::cameraOffColor("Abc"), AppColors::cameraOffColor("abc"));
}

TEST(Layout, IsWideFromNineHundredBySixHundred) {
  EXPECT_TRUE(isWideLayout({900, 600}));
  for (const ui::Size narrow : {ui::Size{899, 800}, {1280, 599}, {600, 900}}) {
    EXPECT_FALSE(isWideLayout(narrow)) << narrow.width << "x" << narrow.height;
  }
}
