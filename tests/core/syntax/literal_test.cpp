/*
 * Checks that AppendLiteral wraps raw bytes in parentheses and puts a backslash before
 * parentheses, backslashes and control characters, while byte 0x80 passes unchanged.
 */
#include "core/syntax/literal.h"

#include <gtest/gtest.h>
#include <string>
#include <string_view>

using namespace DOCDRV;

TEST(Literal, EscapesWhatAReaderWouldTakeForSyntax)
{
    constexpr std::string_view text = "a(b)\\c\b\t\n\f\r\x80";
    Bytes out;
    AppendLiteral(out, {reinterpret_cast<const uint8_t*>(text.data()), text.size()});
    EXPECT_EQ(std::string(out.begin(), out.end()), "(a\\(b\\)\\\\c\\b\\t\\n\\f\\r\x80)");
}
