/*
 * Closes a document that was given no page and checks that the file still has one, 595 by 842,
 * without contents.
 */
#include "tests/content/pages_test.h"

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::Not;

TEST_F(PagesTest, WritesAnEmptyPageWhenItHasNone)
{
    Close();
    EXPECT_THAT(Widths(), ElementsAre(595));
    EXPECT_THAT(file.Bytes(), HasSubstr("/MediaBox[0 0 595 842]/Resources<<>>>>"));
    EXPECT_THAT(file.Bytes(), Not(HasSubstr("/Contents")));
}
