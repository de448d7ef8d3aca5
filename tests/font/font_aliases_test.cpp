/*
 * Looks up substitutes by font name: a hit gives a family and a style, even for a lower-case name,
 * and an unlisted name gives nothing.
 */
#include "font/font_aliases.h"

#include <gtest/gtest.h>

using namespace DRV_FONT;

TEST(FontAliases, NameTheHostFontsThatStandInForOthers)
{
    EXPECT_EQ(FindFontAlias("helvetica-boldoblique")->Family, "Arial");
    EXPECT_EQ(FindFontAlias("helvetica-boldoblique")->Style, (DOCDRV::TFontStyle{700, true}));
    EXPECT_EQ(FindFontAlias("Courier Std")->Family, "Courier New");
    EXPECT_EQ(FindFontAlias("ZapfDingbats")->Family, "Zapf Dingbats");
    EXPECT_FALSE(FindFontAlias("Helvetica-Black"));
}
