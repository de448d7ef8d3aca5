/*
 * Switches tagging on and off for a document and passes tags on to the tagger of the open content.
 * BeginContent registers an opened object with the tree and gives its stack a tagger, which
 * OpenTag, CloseTag and TagAnnotation then use. Delete and a refused import bar tagging until Free
 * resets the state. PrepareFile has to run before the tree is written, as it drops an empty one or
 * completes it.
 */
#include "pdf/structure/structure.h"

#include "pdf/content/drawing.h"
#include "pdf/pages/pages.h"
#include "pdf/structure/tagger.h"
#include "pdf/writer/writer.h"

#include <utility>

namespace Corvane {

using namespace DOCDRV;

CPDFStructure::CPDFStructure(CPDFCore& core) : CPDFArea(core)
{}
CPDFStructure::~CPDFStructure() = default;

CPDFStructTreeRoot* CPDFStructure::Root() const
{
    return m_root && m_root->IsUsed() ? m_root.get() : nullptr;
}

CPDFStructTreeRoot* CPDFStructure::RootForImport()
{
    // A tree that Enable made is still accepted as long as it has no elements and has given out no
    // key.
    if (m_isDisabled || (m_root && !m_root->IsBlank())) {
        m_isEnabled = false;
        m_isDisabled = true;
        return nullptr;
    }
    if (!m_root) m_root = std::make_unique<CPDFStructTreeRoot>();
    m_root->IsImported = true;
    return m_root.get();
}

void CPDFStructure::Enable()
{
    if (m_isDisabled) throw CDrvException(Error::TaggingDisabled);
    if (!m_root) m_root = std::make_unique<CPDFStructTreeRoot>();
    m_isEnabled = m_isMarked = true;
}

void CPDFStructure::BeginContent(CPDFStack& stack)
{
    if (!m_isEnabled) return;
    if (TTaggedContent* const content = m_root->Register(stack.Object()))
        return stack.SetTagger(std::make_unique<CTagger>(*m_root, *content));
    // Later objects get no tagger either, but Enable can turn tagging on again, since it isn't
    // barred.
    m_isEnabled = false;
    m_core.Warn(Error::MissingStructParents);
}

CTagger* CPDFStructure::Tagger() const
{
    auto* const tagger = static_cast<CTagger*>(m_core.In<CPDFDrawing>().Stack().Tagger());
    return tagger && tagger->IsActive() ? tagger : nullptr;
}

bool CPDFStructure::IsEnabled() const
{
    // An open object answers for itself: a page opened before Enable has no tagger and stays
    // untagged.
    return m_core.In<CPDFDrawing>().IsOpen() ? Tagger() != nullptr : m_isEnabled;
}

void CPDFStructure::Delete()
{
    if (CPDFStructTreeRoot* const root = Root()) {
        root->Withdraw();
        MarkInfo = nullptr;
        const auto& pages = m_core.In<CPDFPages>();
        for (int32_t number = 1; number <= pages.Count(); ++number) { // imported ones brought their keys along
            pages.Page(number).RemoveEntry("/StructParents");
            for (CBaseObject* const annot : pages.Page(number).Annots) annot->RemoveEntry("/StructParent");
        }
    }
    m_isEnabled = false;
    m_isDisabled = true;
}

void CPDFStructure::OpenTag(TTag tag)
{
    if (tag.Type < PDF_TAG_ART || tag.Type > PDF_TAG_TOCI) throw CDrvException(Error::EnumConstantNotDefined);
    CTagger* const tagger = Tagger();
    if (!tagger && !m_isEnabled) throw CDrvException(Error::NoStructure);
    if (!tagger) return; // as in a pattern
    tagger->Open(std::move(tag));
    // Content drawn next must start a sequence of its own, or it would run on in that of the tag
    // before.
    m_core.In<CPDFDrawing>().Stack().EndSequence();
}

void CPDFStructure::CloseTag()
{
    CTagger* const tagger = Tagger();
    if (!tagger) return;
    CPDFStack& stack = m_core.In<CPDFDrawing>().Stack();
    // A path still pending is painted while its tag is open, so that it's marked as part of that
    // tag and not of the one around it.
    if (tagger->HasOpenTag() && stack.HasPath()) stack.PaintPath(PDF_PAINT_STROKE);
    tagger->Close();
    stack.EndSequence();
}

void CPDFStructure::TagAnnotation(CBaseObject& annot, int32_t type)
{
    auto& drawing = m_core.In<CPDFDrawing>();
    // Templates and patterns are excluded, even when they're drawn while a page is open.
    const bool isOnPage = drawing.IsOpen() && drawing.Page() == &drawing.Object();
    CTagger* const tagger = isOnPage ? Tagger() : nullptr;
    if (!tagger) return;
    drawing.Stack().EndSequence();
    tagger->AddAnnot(annot, type);
}

void CPDFStructure::ForgetAnnotation(CBaseObject& annot)
{
    if (Root()) m_root->RemoveAnnot(annot);
}

void CPDFStructure::PrepareFile()
{
    // After this Root gives null, so an empty tree isn't completed.
    if (Root() && m_root->IsEmpty()) Delete();
    if (Root()) m_root->Complete();
}

void CPDFStructure::ForEachRoot(TFileSection section, const CBaseObject::Visitor& visit)
{
    if (section != TFileSection::StructureTree) return;
    if (Root()) visit(*m_root);
    if (MarkInfo) visit(*MarkInfo);
}

void CPDFStructure::WriteCatalogEntries(CPDFWriter& writer) const
{
    if (MarkInfo)
        writer.WriteReference("/MarkInfo", MarkInfo);
    else if (m_isMarked && Root())
        writer.Out().Write("/MarkInfo<</Marked true>>");
    writer.WriteReference("/StructTreeRoot", m_root.get());
}

void CPDFStructure::Free() noexcept
{
    MarkInfo = nullptr;
    m_root.reset();
    m_isEnabled = m_isMarked = m_isDisabled = false;
}

} // namespace Corvane
