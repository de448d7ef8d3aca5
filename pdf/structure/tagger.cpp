/*
 * Keeps the tags that are open on one page or template and assigns marked content, annotations and
 * placed templates to their elements. Mark returns the operator that starts a sequence and records
 * its number on both sides, in the element and in the content's list. Without an open tag,
 * elements of a page go straight to the tree, while those of a template wait in its own list.
 */
#include "pdf/structure/tagger.h"

#include "core/errors/error.h"

#include <utility>

namespace Corvane {

using namespace DOCDRV;

namespace {

constexpr size_t kMostOpenTags = 31;

bool HoldsAnnots(int32_t type)
{
    return type == PDF_TAG_ANNOT || type == PDF_TAG_FORM || type == PDF_TAG_LINK;
}

} // namespace

std::vector<TStructKid>& CTagger::Siblings()
{
    if (!m_open.empty()) return m_open.back()->Kids;
    return m_content.Page ? m_root.Kids : m_content.Top;
}

CPDFStructElem& CTagger::AddElement(int32_t type)
{
    CPDFStructElem& element = m_root.CreateElement(type, m_content);
    Siblings().emplace_back(&element);
    return element;
}

void CTagger::Open(TTag tag)
{
    if (m_open.size() == kMostOpenTags) throw CDrvException(Error::TooManyNestedMarkedContentOperators);
    // Tags inside an artifact push a null as well, so that each Close takes off exactly one level.
    if (tag.Type == PDF_TAG_ARTIFACT || IsInArtifact()) return m_open.push_back(nullptr);
    CPDFStructElem& element = AddElement(tag.Type);
    element.Language = std::move(tag.Language);
    element.AltText = std::move(tag.AltText);
    element.Expansion = std::move(tag.Expansion);
    m_open.push_back(&element);
}

void CTagger::Close()
{
    if (m_open.empty()) throw CDrvException(Error::NoOpenTagFound);
    m_open.pop_back();
}

void CTagger::AddAnnot(CBaseObject& annot, int32_t type)
{
    if (IsInArtifact()) return;
    // An open link, form or annotation element is reused and takes on the new type; otherwise the
    // annotation gets an element of its own.
    CPDFStructElem& element = !m_open.empty() && HoldsAnnots(m_open.back()->Tag) ? *m_open.back() : AddElement(type);
    element.Tag = type;
    m_root.AddAnnot(annot, element);
}

void CTagger::ContinueAt(int32_t number)
{
    auto& sequences = m_content.Sequences();
    // With 2 sequences and the number 5, three empty places are added and the next sequence gets
    // 5. The list never shrinks.
    if (IsActive() && std::cmp_less(sequences.size(), number)) sequences.resize(static_cast<size_t>(number));
}

std::string CTagger::Mark(int32_t type)
{
    if (!IsActive()) return {};
    if (IsInArtifact()) return "/Artifact\nBMC\n";
    CPDFStructElem& element = m_open.empty() ? AddElement(type) : *m_open.back();
    // Taken before the list grows, so the number is also the index of the element in it.
    const auto id = static_cast<int32_t>(m_content.Sequences().size());
    m_content.Sequences().emplace_back(&element);
    element.Kids.emplace_back(TMarkedSequence{id});
    return Format("%s<</MCID %d>>BDC\n", TagName(element.Tag), id);
}

std::string CTagger::MarkXObject(CBaseResource& xObject)
{
    if (xObject.Kind() == TResourceKind::Image) return Mark(PDF_TAG_FIGURE);
    TTaggedContent* const content = IsActive() && !IsInArtifact() ? m_root.Find(xObject) : nullptr;
    if (!content || content->Top.empty()) return MarkGraphics();
    Siblings().emplace_back(TPlacedTemplate{content, &m_content});
    return {};
}

} // namespace Corvane
