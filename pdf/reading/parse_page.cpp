/*
 * Reports the strings and images of the open page to the host while the interpreter goes through
 * the content. ParseOpenPage makes a CParsePage the interpreter's adaptor, whose ShowText and
 * DrawImage each fill a local record and pass it on with the user data. The host may therefore use
 * a record only during the call. Hear stops the interpreter on a negative answer, and zero means
 * to go on.
 */
#include "pdf/reading/parse_page.h"

#include "core/base/restore.h"
#include "core/errors/work_limits.h"
#include "pdf/ground/core.h"
#include "pdf/ground/host_matrix.h"
#include "pdf/images/image.h"
#include "pdf/images/image_pixels.h"
#include "pdf/images/image_record.h"
#include "pdf/interpreter/content_interpreter.h"
#include "pdf/interpreter/page_colors.h"
#include "pdf/pages/page.h"
#include "pdf/reading/image_pixels.h"
#include "pdf/reading/open_page.h"

namespace Corvane {

using namespace DOCDRV;

namespace {

constexpr double kPointsPerInch = 72;

class CParsePage final : public CBaseAdaptor
{
public:
    CParsePage(CPDFCore& core, const TContentCallbacks& callbacks, void* userData, int32_t flags)
        : m_core(core), m_callbacks(callbacks), m_userData(userData), m_flags(flags)
    {}

    void ShowText(const CTextRun& run, const TContentState& state) override
    {
        if (!m_callbacks.OnText || !Interpreter().Spend(run.Glyphs().size())) return;
        for (const CTextRun::TPiece& piece : run.Pieces()) {
            // The loop runs on after a stop, so this keeps the remaining pieces from the host.
            if (piece.Text.empty() || Interpreter().IsStopped()) continue;
            CMatrix matrix = CMatrix::Product(run.TextMatrixAt(piece.Begin), state.CTM);
            // The rise applies before the text matrix and the CTM: a rise of 3 under a matrix that
            // doubles sizes lifts the origin by 6.
            matrix.PreMultiply({1, 0, 0, 1, 0, state.TextRise});
            const TContentTextRecord record{.Text = piece.Text.data(),
                                            .Length = static_cast<uint32_t>(piece.Text.size()),
                                            .Font = state.Font,
                                            .CharacterSpacing = state.CharSpacing,
                                            .WordSpacing = state.WordSpacing,
                                            .TextScaling = state.HorizontalScaling * 100,
                                            .FontSize = state.FontSize,
                                            .Matrix = ForHost(matrix)};
            Hear(m_callbacks.OnText(m_userData, &record));
        }
    }

    void DrawImage(CPDFImage& image, bool, const TContentState& state) override
    {
        if (!m_callbacks.OnImage || !MayRead(Interpreter(), image)) return;
        RequireData(image);
        TImageObjRecord record = GetImageObj(image, m_flags, m_core.ErrorLog);
        // MayRead has charged for the pixels, and a large buffer costs extra by its bytes.
        if (record.BufSize > Limits::kLargeBlock) Interpreter().Charge(record.BufSize / Limits::kReadBytesPerOperator);
        const double width = ras::Length({state.CTM.a, state.CTM.b}), height = ras::Length({state.CTM.c, state.CTM.d});
        if (width > 1 && height > 1) {
            // An image 600 pixels wide on 144 points has 600 * 72 / 144 = 300 pixels per inch. At
            // one point or less the record keeps its values, which also rules out a division by
            // zero.
            record.ResolutionX = static_cast<float>(record.Width * kPointsPerInch / width);
            record.ResolutionY = static_cast<float>(record.Height * kPointsPerInch / height);
        }
        const int32_t answer = m_callbacks.OnImage(m_userData, &record);
        // Dropped only after the callback has returned, so that buffers don't add up on a page
        // with many images.
        image.ConvBuffer.reset();
        Hear(answer);
    }

private:
    void Hear(int32_t answer)
    {
        if (answer < 0 || m_core.IsGone()) Interpreter().Stop();
    }

    CPDFCore& m_core;
    const TContentCallbacks m_callbacks;
    void* const m_userData;
    const int32_t m_flags;
};

} // namespace

void ParseOpenPage(CPDFCore& core, const TContentCallbacks& callbacks, void* userData, int32_t flags)
{
    // The host has to fill in the size, which also shows that both sides mean the same layout.
    if (callbacks.StructSize != sizeof callbacks) throw CDrvException(Error::StructSizeNotSet);
    CPDFPage& page = OpenPageToRead(core);
    BeginPageColors(core, page);

    // The callbacks may ask about the document, but not take away what is being read.
    const Restore changeable(core.IsBeingWritten);
    core.IsBeingWritten = true;

    CParsePage adaptor(core, callbacks, userData, flags);
    if (!CContentInterpreter(core, adaptor).InterpretContent(page, {})) throw CDrvException(Error::OperationCanceled);
}

} // namespace Corvane
