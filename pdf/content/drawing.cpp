/*
 * Keeps the stack of objects that are open for drawing and hands work to the topmost one. Open
 * puts an object on top and End takes it off, closes its content and then reports what was left
 * open; DrawPlain does both around a callback. Coordinate settings pass from one object to the
 * next, and m_state holds the graphics state while nothing is open.
 */
#include "pdf/content/drawing.h"

#include "core/base/restore.h"
#include "core/text/text_string.h"
#include "core/text/utf.h"
#include "pdf/pages/page.h"

#include <algorithm>
#include <string>
#include <string_view>
#include <utility>

namespace Corvane {

using namespace DOCDRV;

namespace {

// UTF-8 text in the encoding of content. What isn't, such as content from a file with images in it, stays as it is.
std::string FromUTF8(std::span<const uint8_t> bytes)
{
    const std::string_view text = TextOf(bytes);
    bool isOther = false;
    const CString converted(ConvUTF8ToUTF16(text, &isOther));
    return isOther || !converted.IsAnsiCompatible() ? std::string(text) : converted.Ansi();
}

} // namespace

CPDFStack& CPDFDrawing::Open(CPDFTemplate& object)
{
    auto stack = std::make_unique<CPDFStack>(object, m_core.Settings);
    // State still means the object below here; after the push it would be the new one's own.
    stack->State.KeepCoords(State());
    m_stacks.push_back(std::move(stack));
    return *m_stacks.back();
}

void CPDFDrawing::BeginContent()
{
    for (const auto& area : m_core.Areas()) area->BeginContent(Stack());
}

// The callback for errors runs in the middle of drawing.
void CPDFDrawing::RequireIdle() const
{
    if (m_core.IsWarning()) throw CDrvException(Error::NotSupported);
}

void CPDFDrawing::Drop()
{
    RequireIdle();
    // Read before the stacks go, as State then falls back to m_state itself.
    m_state.KeepCoords(State());
    m_stacks.clear();
}

void CPDFDrawing::End()
{
    RequireIdle();
    // Taken off before it's closed, so an exception from closing doesn't leave it open.
    const auto ended = std::move(m_stacks.back());
    m_stacks.pop_back();
    m_content = {};

    // Both are asked now, because CloseContent clears the path.
    const bool hasOpenPath = !ended->Path().IsEmpty();
    const bool hasOpenTag = ended->Tagger() && ended->Tagger()->HasOpenTag();
    ended->CloseContent(m_flateMemory);
    const bool isPage = dynamic_cast<CPDFPage*>(&ended->Object()) != nullptr;
    if (isPage) {
        m_state = ended->State;
        m_state.Font = {};
    }
    // Warnings come last, when the object is closed and off the stack, because they may call the
    // host.
    if (hasOpenTag) m_core.Warn(InClass(ErrorClass::State, Error::OpenTagFound));
    if (hasOpenPath) m_core.Warn(Error::OpenPath);
}

void CPDFDrawing::EndAll()
{
    while (IsOpen()) End();
}

void CPDFDrawing::DrawPlain(CPDFTemplate& object, const std::function<void(CPDFStack&)>& draw)
{
    const Restore origin(m_core.Settings.UseVisibleCoords);
    m_core.Settings.UseVisibleCoords = false;
    // Closes down to the depth at the start, so objects that the callback opened and left go too.
    // It doesn't call Warn and leaves m_state alone.
    const auto end = [this, depth = m_stacks.size()] {
        while (m_stacks.size() > depth) {
            const auto ended = std::move(m_stacks.back());
            m_stacks.pop_back();
            ended->CloseContent(m_flateMemory);
        }
    };
    CPDFStack& stack = Open(object);
    stack.State.KeepCoords({});
    try {
        draw(stack);
    } catch (...) {
        end();
        throw;
    }
    end();
}

bool CPDFDrawing::IsOpen(const CPDFTemplate& object) const
{
    return std::ranges::any_of(m_stacks, [&](const auto& stack) { return &stack->Object() == &object; });
}

void CPDFDrawing::RequireClosed() const
{
    if (IsOpen()) throw CDrvException(Error::OpenPageDetected);
}

CPDFStack& CPDFDrawing::Stack() const
{
    if (!IsOpen()) throw CDrvException(Error::NoOpenPage);
    return *m_stacks.back();
}

CPDFPage* CPDFDrawing::Page() const
{
    // The front is the object opened first; a template opened on its own gives null.
    return IsOpen() ? dynamic_cast<CPDFPage*>(&m_stacks.front()->Object()) : nullptr;
}

CPDFPage& CPDFDrawing::OpenPage() const
{
    CPDFPage* const page = Page();
    if (!page) throw CDrvException(Error::NoOpenPage);
    return *page;
}

int32_t CPDFDrawing::PageOrientation() const
{
    const CPDFPage* const page = Page();
    return page && m_stacks.front()->Orientation() != 0 ? page->Rotation : 0;
}

void CPDFDrawing::EndText(const CPDFTemplate& object)
{
    for (const auto& stack : m_stacks) {
        if (&stack->Object() == &object) stack->EndSequence();
    }
}

std::span<const uint8_t> CPDFDrawing::GetContent()
{
    // Kept in a member, since the span returned points into it.
    m_content = Stack().Content();
    return m_content;
}

void CPDFDrawing::SetContent(std::span<const uint8_t> content)
{
    if (m_core.Settings.IsUTF8())
        Stack().ReplaceContent(BytesOf(FromUTF8(content)));
    else
        Stack().ReplaceContent(content);
}

void CPDFDrawing::Free() noexcept
{
    m_stacks.clear();
    // A fresh state takes over nothing but the coordinate settings.
    TGraphicsState state;
    state.KeepCoords(m_state);
    m_state = state;
    m_flateMemory = {};
    m_content = {};
}

} // namespace Corvane
