#pragma once

#include "core/base/bytes.h"
#include "core/codecs/flate.h"
#include "pdf/content/stack.h"
#include "pdf/ground/core.h"

#include <cstdint>
#include <functional>
#include <memory>
#include <span>
#include <vector>

namespace Corvane {

class CPDFPage;

// What is open for drawing: a page, or a template or pattern, which may have been begun while another object was open.
class CPDFDrawing : public CPDFArea
{
public:
    explicit CPDFDrawing(CPDFCore& core) : CPDFArea(core) {}

    // Opens an object above those that are open.
    CPDFStack& Open(CPDFTemplate& object);
    // Tells the areas that the host is going to draw on the object opened last.
    void BeginContent();
    // Ends the object opened last and returns to the one below. Fails while something still draws on it, and so does
    // Drop.
    void End();
    // Ends whatever is open.
    void EndAll();
    // Forgets all open objects without ending them.
    void Drop();

    // Draws on an object for the library itself, as on the appearance of an annotation: in the coordinates of its
    // content, whatever the host has set. The object is ended on every way out and leaves no trace in what is open.
    void DrawPlain(CPDFTemplate& object, const std::function<void(CPDFStack&)>& draw);

    bool IsOpen() const { return !m_stacks.empty(); }
    bool IsOpen(const CPDFTemplate& object) const;
    void RequireClosed() const override;

    // Of the object opened last. Throws when there is none.
    CPDFStack& Stack() const;
    CPDFTemplate& Object() const { return Stack().Object(); }
    // The open page, also while templates are open on it, or null.
    CPDFPage* Page() const;
    // The same for work that needs one: throws when there is none.
    CPDFPage& OpenPage() const;
    // How far that page is turned, if the host's coordinates were turned with it, else 0.
    int32_t PageOrientation() const;

    // The current graphics state, which between two pages is that of the last one without its font.
    TGraphicsState& State() { return IsOpen() ? Stack().State : m_state; }
    const TGraphicsState& State() const { return IsOpen() ? Stack().State : m_state; }

    // Writes the text that an object, if it's open, still holds back.
    void EndText(const CPDFTemplate& object);
    // The decoded content of the open object, valid until the next call or the end of a page.
    std::span<const uint8_t> GetContent();
    void SetContent(std::span<const uint8_t> content);

    void Free() noexcept override;

private:
    void RequireIdle() const;

    std::vector<std::unique_ptr<CPDFStack>> m_stacks;
    TGraphicsState m_state;
    DOCDRV::Bytes m_content;
    DOCDRV::TFlateMemory m_flateMemory;
};

} // namespace Corvane
