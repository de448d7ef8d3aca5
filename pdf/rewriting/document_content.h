#pragma once

#include "pdf/rewriting/content_owner.h"

#include <vector>

// Where the content of a document is.
namespace Corvane {

class CPDFBaseAnnot;
class CPDFCore;
class CPDFPage;

// Throws unless all content is complete and none of it is in the file yet.
void RequireRewritable(CPDFCore& core);
void RequireUnwrittenImages(CPDFCore& core);

// With those that are hidden until a script shows them.
std::vector<CPDFPage*> AllPages(CPDFCore& core);

// Those that the file will have, widgets too.
std::vector<CPDFBaseAnnot*> UsedAnnots(const CPDFPage& page);
// All that the annotations of a page can show. Appearances that are due are built first.
std::vector<CPDFTemplate*> AppearancesOf(CPDFCore& core, const CPDFPage& page);

// The content that runs where a resource is used: of a form or pattern, of the glyphs of a font, of a soft mask.
std::vector<CContentOwner> ContentOf(DOCDRV::CBaseObject& resource, bool withSoftMasks = true);

} // namespace Corvane
