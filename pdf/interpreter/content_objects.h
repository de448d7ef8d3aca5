#pragma once

#include <string_view>

// The objects of the document for what content names or spells out.
namespace Corvane {

class CPDFColors;
class CPDFImage;
class CResourceList;
class IPDFColorSpace;
struct TInlineImage;

// A device colour space or one of the resources. When there is none, the first answers null and the second throws.
IPDFColorSpace* FindColorSpace(std::string_view name, CPDFColors& colors, const CResourceList& resources);
IPDFColorSpace& NamedColorSpace(std::string_view name, CPDFColors& colors, const CResourceList& resources);

// Makes an empty image what an inline image is.
void FillImage(CPDFImage& image, const TInlineImage& source, CPDFColors& colors, const CResourceList& resources);

} // namespace Corvane
