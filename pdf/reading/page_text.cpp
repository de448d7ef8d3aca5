/*
 * Lets the host walk through the texts of the open page, exchange some and write the result back.
 * Begin collects them in a TReading, Next moves Current through them, and Replace encodes the new
 * text for Current without touching the page yet. Flush then rewrites the objects concerned. A
 * reading ends with Flush, Free or new content on the page, and is refused while another page is
 * open.
 */
#include "pdf/reading/page_text.h"

#include "pdf/content/drawing.h"
#include "pdf/pages/page.h"
#include "pdf/reading/found_texts.h"
#include "pdf/reading/open_page.h"
#include "pdf/reading/text_encoder.h"
#include "pdf/reading/text_replacement.h"
#include "pdf/rewriting/content_rewriter.h"

#include <list>
#include <map>
#include <string>

namespace Corvane {

using namespace DOCDRV;
using DRV_FONT::TEncodingMode;

struct CPDFPageText::TReading {
    TReading(CPDFCore& core, CPDFPage& page) : Page(page), Texts(core, page) {}

    // Making an encoder can mean trying all codes of a font, so a font keeps its one for the whole
    // reading.
    CTextEncoder& EncoderOf(IFont& font) { return Encoders.try_emplace(&font, font).first->second; }

    CPDFPage& Page;
    const CFoundTexts Texts;
    size_t NextIndex = 0;
    const TFoundText* Current = nullptr;
    std::map<IFont*, CTextEncoder> Encoders;
    std::map<CPDFTemplate*, TReplacements> Replacements;
};

CPDFPageText::CPDFPageText(CPDFCore& core) : CPDFArea(core)
{}

CPDFPageText::~CPDFPageText() = default;

void CPDFPageText::Begin()
{
    // Drops the old reading first, so that it's gone even when OpenPageToRead throws.
    m_reading.reset();
    m_reading = std::make_unique<TReading>(m_core, OpenPageToRead(m_core));
}

CPDFPageText::TReading& CPDFPageText::Reading() const
{
    if (!m_reading || &m_reading->Page != m_core.In<CPDFDrawing>().Page())
        throw CDrvException(Error::StackNotInitialized);
    return *m_reading;
}

TPageTextRecord CPDFPageText::Next()
{
    TReading& reading = Reading();
    const auto texts = reading.Texts.All();
    // Past the last text Current becomes null, which makes Replace refuse, and NextIndex stays at
    // the end.
    reading.Current = reading.NextIndex < texts.size() ? &texts[reading.NextIndex++] : nullptr;
    return reading.Current ? reading.Texts.RecordOf(*reading.Current) : TPageTextRecord{};
}

void CPDFPageText::Replace(std::u16string_view text, TFonts fonts)
{
    TReading& reading = Reading();
    if (!reading.Current) throw CDrvException(Error::StackNotInitialized);
    const TFoundText& old = *reading.Current;
    if (old.Object->IsWritten()) throw CDrvException(Error::NotSupported);

    TReplacement replacement{&old, reading.Texts.CodesOf(old), old.Record.Font};
    if (!text.empty()) {
        const DRV_FONT::TFontInfo& info = old.Record.Font->Info();
        if (fonts == TFonts::OwnOfOneByte) {
            if (!info.HasSingleByteCodes()) throw CDrvException(Error::MultibyteNotReplaceable);
        } else {
            // A font that the host selected for glyph indexes, for one, would take the characters for such.
            const bool takesCharacters = info.HasSingleByteCodes() || info.EncodingMode == TEncodingMode::Unicode;
            // A replacement has a single font, so one lacking character moves the whole text to
            // the active font.
            if (!takesCharacters || reading.EncoderOf(*old.Record.Font).CountLacking(text) > 0)
                replacement.Font = &m_core.In<CPDFDrawing>().State().Font.Get();
        }
        CTextEncoder& encoder = reading.EncoderOf(*replacement.Font);
        if (const size_t lacking = encoder.CountLacking(text))
            throw CDetailedException(Error::GlyphsNotFound, {replacement.Font->Info().Name, std::to_string(lacking)});
        replacement.Codes = encoder.Encode(text);
    }
    // The ordinal is the key, so a second replacement of the same text takes the place of the
    // first.
    reading.Replacements[old.Object].insert_or_assign(old.Ordinal, std::move(replacement));
}

void CPDFPageText::Flush()
{
    const TReading& reading = Reading();
    CPDFPage& page = OpenPageToRead(m_core);
    std::list<CContentRewriter> rewriters;
    for (const auto& [object, replacements] : reading.Replacements) {
        // Replace fills an entry as it creates it, so there is a first replacement to take the
        // resources from.
        const CResourceList& around = *replacements.begin()->second.Old->Resources;
        ReplaceTexts(rewriters.emplace_back(*object, around), replacements);
    }

    // What draws on the page begins anew behind the new content.
    if (reading.Replacements.contains(&page)) m_core.In<CPDFDrawing>().Stack().ReplaceContent({});
    // The commits wait until the last object has been worked out, so a failure in the loop above
    // leaves the contents unchanged.
    for (CContentRewriter& rewriter : rewriters) rewriter.Commit(m_core.Settings.CompressionLevel);
    m_reading.reset();
}

// The page that was read has ended, even if it's the same one that opens now.
void CPDFPageText::BeginContent(CPDFStack& stack)
{
    if (&stack.Object() == m_core.In<CPDFDrawing>().Page()) m_reading.reset();
}

void CPDFPageText::Free() noexcept
{
    m_reading.reset();
}

} // namespace Corvane
