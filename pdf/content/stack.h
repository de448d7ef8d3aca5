#pragma once

#include "core/syntax/stream.h"
#include "core/text/text_view.h"
#include "pdf/content/graphics_state.h"
#include "pdf/content/marked_content.h"
#include "pdf/content/path.h"
#include "pdf/content/text_object.h"
#include "pdf/content/written_state.h"
#include "pdf/ground/settings.h"
#include "pdf/pages/template.h"

#include <cstdint>
#include <memory>
#include <optional>
#include <span>
#include <string_view>
#include <vector>

namespace Corvane {

struct TPainting;

// Leads from the host's page coordinates, whose origin is a corner of the object, to those of its content.
DOCDRV::CMatrix PageMatrix(const CPDFTemplate& object, int32_t pageCoords, const TSettings& settings);

// Writes the content of one page, template or pattern as long as it's open. CPDFDrawing makes one when it opens an
// object and closes it when the object ends. Each has its own graphics state, so that drawing a template leaves that of
// the page below alone.
//
// What the host sets goes into State and waits there. An operation that draws first has CWrittenState write what
// differs from the state that the content has reached.
class CPDFStack
{
public:
    TGraphicsState State;

    struct {
        double X = 0, Y = 0;
    } LastTextPos; // where the text written last ended

    CPDFStack(CPDFTemplate& object, const TSettings& settings);

    CPDFTemplate& Object() const { return m_object; }

    // Leads from the host's coordinates, with its own transformation, to those of the content.
    DOCDRV::CMatrix Matrix() const;
    // Leads from the page's coordinates as a viewer shows them, without the host's own transformation.
    DOCDRV::CMatrix UprightMatrix() const;
    // Leads from bottom-up to top-down page coordinates and back.
    double FlipY(double y) const;
    // Lets the host's coordinates begin at a point of theirs, turned or skewed as the matrix says.
    void MoveCoords(const DOCDRV::CMatrix& change, double x, double y);
    void ScaleCoords(double x, double y);
    // Applies the matrix before the host's own transformation.
    void ConcatMatrix(const DOCDRV::CMatrix& matrix);

    // Has a viewer turn the page clockwise, and turns the host's coordinates back, so that what is drawn stands
    // upright. Until the content is closed, the boxes are those that the viewer shows.
    void SetOrientation(int32_t degrees);
    int32_t Orientation() const { return m_orientation; }

    // For adding to it. Ask for it again when the coordinates have changed.
    CPDFPath& Path();
    bool HasPath() const { return !m_path.IsEmpty(); }
    // End the path by a paint mode (PDF_PAINT_...): as it is, or closed as a whole shape. Two of the modes keep a shape
    // for a longer path.
    void PaintPath(int32_t mode);
    void PaintShape(int32_t mode);
    // Limits drawing to the inside of the path until the graphics state that was saved last comes back.
    void ClipPath(bool isEvenOdd, int32_t mode);

    // Writes text on the line from the origin of the matrix on, which leads to the host's coordinates, and returns how
    // far it moves the position on that line. It stands in the order of its glyphs.
    double WriteText(const DOCDRV::CMatrix& matrix, DOCDRV::TextView text);
    // Underlines such a line and strikes it out, as far as the style of the active font says so.
    void AddTextLines(const DOCDRV::CMatrix& matrix, double length);

    void SaveGraphicState();
    // Does nothing when nothing was saved.
    void RestoreGraphicState();

    // Takes effect at once, as it may add to the one that is in effect.
    void SetExtGState(DOCDRV::CBaseResource& state);

    // Paints everything that the clipping path leaves open.
    void PaintShading(DOCDRV::CBaseResource& shading);

    // Draws a template or image as the matrix maps it into the host's coordinates, or only what lies in a part of it.
    void PlaceXObject(const DOCDRV::CMatrix& matrix, DOCDRV::CBaseResource& xObject, const TFloatRect* part = nullptr);

    // Draws a template by the host's own transformation alone. Does nothing when that leaves nothing to see.
    bool PlaceXObjectByMatrix(CPDFTemplate& templ);

    // A section of marked content, such as a layer, begun by that operator. There may be none to end.
    void BeginSection(std::string_view operation);
    bool EndSection();
    // Null unless the content is tagged.
    ITagger* Tagger() const { return m_marks.Tagger.get(); }
    void SetTagger(std::unique_ptr<ITagger> tagger) { m_marks.Tagger = std::move(tagger); }
    // What is drawn next has another place in the structure than what was drawn so far.
    void EndSequence();

    // The content as far as it's written.
    DOCDRV::Bytes Content();
    // Puts other content in the place of what was written so far.
    void ReplaceContent(std::span<const uint8_t> content);
    // Ends the content with everything that is still to be written.
    void CloseContent(DOCDRV::TFlateMemory& memory);

private:
    // What lies between saving the graphics state and restoring it. The first level is the content as a whole.
    struct TLevel {
        TGraphicsState Saved;
        // Set when the level has a "q" in the content: the state that its "Q" brings back. Clips and transparency end
        // in no other way; everything else is just written anew.
        std::optional<CWrittenState> Outside;
    };

    struct TTextLine {
        TPaint Paint;
        float Width;
        double X1, Y1, X2, Y2; // in the coordinates of the content, like the width
    };

    // For text, and for everything else, which ends the text.
    DOCDRV::CStream& TextOut();
    DOCDRV::CStream& Out();
    void BeginText(bool isClip);
    void SetTextState(int32_t mode, const DOCDRV::CMatrix& coordinates);
    void EndText();
    void AddTextLine(const DOCDRV::CMatrix& matrix, double length, double position, double width);
    void EnterLevel();
    void LeaveLevel();
    void WriteClip();
    // The clip and the transparency of what is drawn next.
    void WriteSurroundings();
    DOCDRV::CStream& BeginPainting();
    void Paint(const TPainting& painting, std::string_view operation);
    void Place(const DOCDRV::CMatrix& matrix, DOCDRV::CBaseResource& xObject, const TFloatRect* part);

    CPDFTemplate& m_object;
    const TSettings& m_settings;
    int32_t m_orientation = 0; // that of the coordinates
    CPDFPath m_path;
    DOCDRV::CStream m_clip; // clipping paths that wait for something to be drawn inside them
    CTextObject m_text;
    CMarkedContent m_marks;
    std::vector<TTextLine> m_textLines; // that are drawn when the text ends
    CWrittenState m_written;
    std::vector<TLevel> m_levels{1};
};

} // namespace Corvane
