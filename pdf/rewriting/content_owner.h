#pragma once

#include "core/base/bytes.h"

#include <cstdint>

namespace DOCDRV {
class CBaseObject;
}

namespace Corvane {

class CPDFTemplate;
class CPDFType3;
struct TReadableContent;
class CResourceList;

// What has content: a page, form or pattern, or one glyph of a Type 3 font.
class CContentOwner
{
public:
    CContentOwner(CPDFTemplate& object) : m_template(&object) {}
    CContentOwner(CPDFType3& font, uint8_t code) : m_font(&font), m_code(code) {}

    DOCDRV::CBaseObject& Object() const;
    // Null for a glyph.
    CPDFTemplate* Template() const { return m_template; }

    // Its own, which the glyphs of a font share. Call Edit when they or the objects in them change.
    CResourceList& Resources() const;
    // What its names mean where it's drawn by content with these resources.
    const CResourceList& ResourcesWithin(const CResourceList& around) const;

    TReadableContent Read() const;

    // From then on it isn't written as it was read any more.
    void Edit() const;
    void SetContent(DOCDRV::Bytes content, int32_t compressionLevel) const;

private:
    CPDFTemplate* m_template = nullptr;
    CPDFType3* m_font = nullptr;
    uint8_t m_code = 0;
};

} // namespace Corvane
