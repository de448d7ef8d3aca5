/*
 * Checks how page content is cut into operations and how foreign content is made fit to stand
 * among other content. COperatorReader hands out operations one by one, with operands, image data
 * and the range of bytes. FindEnclosure returns the content without what would do harm behind it,
 * the operators that close what it leaves open, and the next free marked content number.
 */
#include "pdf/operators/enclosure.h"
#include "pdf/operators/operator_reader.h"
#include "pdf/pages/content_streams.h"
#include "pdf/pages/resource_list.h"

#include <gtest/gtest.h>
#include <sstream>

using namespace Corvane;
using namespace DOCDRV;

namespace {

// Each operation with its operands or the data of its image, behind a "!" when they don't fit.
std::string Read(const std::string& content)
{
    std::ostringstream out;
    const auto print = [&](const TOperand& operand) {
        if (operand.Is(TOperand::TKind::Number))
            out << operand.Number << ',';
        else
            out << operand.Text << ',';
    };
    const CResourceList resources;
    COperatorReader reader(BytesOf(content), resources);
    // Next gives null at the end of the content. Begin is the first byte of the first operand and
    // End the one behind the operator: "1 .5m" from byte 5 on prints as 1,0.5,@5-10.
    while (const TOperation* const operation = reader.Next()) {
        if (!operation->HasItsOperands) out << '!';
        for (const TOperand& operand : operation->Operands) {
            // An array is a single operand, whose items are asked of the operation; here they
            // print like operands.
            if (operand.Is(TOperand::TKind::Array))
                std::ranges::for_each(operation->Items(operand), print);
            else
                print(operand);
        }
        if (operation->Image) out << std::string(operation->Image->Data.begin(), operation->Image->Data.end());
        out << '@' << operation->Begin << '-' << operation->End << ' ';
    }
    return out.str();
}

} // namespace

TEST(OperatorReader, ReadsWhatProducersWrite)
{
    // The three images contain an EI that isn't their end. The first has 4 pixels of 8 bits, so 4
    // bytes are data, whatever they spell. In the run-length data, 3 announces 4 bytes to copy and
    // 128 ends it. The last would need 9 rows of 13 bytes, 117, more than there are; its data goes
    // on to the EI before Q, past the one that \xFF follows.
    const std::pair<std::string, std::string> kCases[] = {
        {"%a\nq 1 .5m/A#20B gs", "@3-4 1,0.5,@5-10 /A B,@10-19 "},
        {"[(a\\051)-2<62>(c(d))]TJ", "a),-2,b,c(d),@0-23 "},
        {"[(a)TJ Q", "a,@0-6 @7-8 "},
        {"9 --1 - l (a) w", "-1,0,@0-9 !a,@10-15 "},
        {"/P<</A(>>)>>BDC", "/P,<</A(>>)>>,@0-15 "},
        {"BI/W 4/H 1/BPC 8/CS/G ID  EI EI Q", " EI @0-31 @32-33 "},
        {"BI/W 4/H 1/BPC 8/CS/G/F/RL ID \3 EI \x80 EI Q", "\3 EI \x80@0-39 @40-41 "},
        {"BI/W 99/H 9/IM true ID a EI \xFF EI Q", "a EI \xFF @0-32 @33-34 "},
    };
    for (const auto& [content, operations] : kCases) EXPECT_EQ(Read(content), operations);
}

TEST(OperatorReader, PassesOverOperandsOfManyMegabytes)
{
    const std::string spaces(5 << 20, ' ');
    // The array is given up where the 5,242,880 blanks end, 4 bytes more with "[(a)". What follows
    // is read anew, and TJ stands without its array, hence the "!".
    EXPECT_EQ(Read("[(a)" + spaces + "1]TJ"), "a,@0-5242884 1,@5242884-5242886 !@5242886-5242888 ");
}

TEST(Enclosure, ClosesWhatContentLeavesOpen)
{
    CContentStreams content;
    content.Replace(BytesOf("Q Q q /P<</Lang(a)/MCID 7>>BDC q BT (Q) Tj /S<</MCID 2>>BDC EMC 0 0 m"));
    const TEnclosure enclosure = FindEnclosure(content, {});
    // The first two Q have no q to end and go, while the Q within the string stays.
    EXPECT_EQ(TextOf(enclosure.Content.value()), "  q /P<</Lang(a)/MCID 7>>BDC q BT (Q) Tj /S<</MCID 2>>BDC EMC 0 0 m");
    // Closes in reverse order: n drops the path, ET ends the text, then Q, EMC and Q answer the
    // inner q, the BDC and the outer q. One more Q follows, for which the content has no q.
    EXPECT_EQ(enclosure.Behind, "\nn\nET\nQ\nEMC\nQ\nQ\n");
    // One above the highest number, 7, not above the last one, 2.
    EXPECT_EQ(enclosure.NextMarkedNumber, 8);
}

TEST(Enclosure, LeavesOutWhatWouldSwallowTheRest)
{
    // An unfinished string, array, dictionary or image would take the operators behind it for its
    // own data.
    for (const std::string_view end : {"(a", "[1 2", "<</A 1", "BI/W 9/H 9/BPC 8/CS/G ID abc"}) {
        CContentStreams content;
        content.Replace(BytesOf("0 g " + std::string(end)));
        // Offset 2 is the g, so at most blanks are left behind it.
        EXPECT_EQ(TextOf(FindEnclosure(content, {}).Content.value()).find_last_not_of(' '), 2u) << end;
    }

    CContentStreams damaged;
    damaged.Replace(BytesOf("0 g 9 re"));
    // The bytes claim to be deflated but aren't, so this stream adds nothing. The re before it
    // goes as well, having one operand instead of four.
    auto garbage = std::make_shared<CStreamObj>();
    garbage->Stream = CComprStream(Bytes(99, 'x'), {FilterByName("/FlateDecode")});
    damaged.Append(std::move(garbage));
    EXPECT_EQ(TextOf(FindEnclosure(damaged, {}).Content.value()), "0 g ");
}
