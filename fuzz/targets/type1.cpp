// A Type 1 program, as the host's file or as that in a PDF file: read, drawn and written with other widths.
//
// One changed byte garbles all the encrypted part behind it, so an input may have that part in plain, after kPlainPart.

#include "font/type1/type1.h"

#include "core/base/bytes.h"
#include "fuzz/fonts.h"
#include "fuzz/syntax_mutator.h"
#include "fuzz/target.h"

using namespace DRV_FONT;
using namespace Fuzz;

namespace {

constexpr std::string_view kPlainPart = "eexec\nplain";

DOCDRV::Bytes ProgramOf(TInput input)
{
    DOCDRV::Bytes program(input.begin(), input.end());
    if (const size_t at = DOCDRV::TextOf(input).find(kPlainPart); at != kPlainPart.npos)
        EncryptType1(std::span(program).subspan(at + kPlainPart.find('\n') + 1), kEexecKey);
    return program;
}

} // namespace

void Fuzz::Run(TInput input)
{
    TLog errors;
    const DOCDRV::Bytes program = ProgramOf(input);
    MayRefuse([&] { ReadType1HeaderInfo(program); });
    MayRefuse([&] {
        const CType1 font(program, errors.Log, input.size() % 2 ? TType1Origin::File : TType1Origin::Embedded);
        font.WriteFontProgram(UseGlyphs(font));
    });
}

size_t LLVMFuzzerCustomMutator(uint8_t* data, size_t size, size_t capacity, unsigned seed)
{
    return MutateSyntax({data, capacity}, size, seed);
}
