#include "pdf/conformance/content_rules.h"

#include "pdf/color/colors.h"
#include "pdf/conformance/findings.h"
#include "pdf/conformance/pdfa_limits.h"
#include "pdf/images/image.h"
#include "pdf/interpreter/content_objects.h"
#include "pdf/pages/group.h"
#include "pdf/pages/page.h"
#include "pdf/paint/pattern.h"
#include "pdf/paint/state_names.h"
#include "pdf/rewriting/content_walk.h"
#include "pdf/rewriting/document_content.h"
#include "pdf/rewriting/resource_names.h"

#include <utility>

namespace Corvane {

using namespace DOCDRV;

namespace {

class CContentCheck
{
public:
    explicit CContentCheck(CFindings& findings) : m_findings(findings), m_walk(findings.Core, {.FollowsFonts = true}) {}

    TContentUse Run();

private:
    // Answers whether the content names resources.
    bool CheckContent();
    void CloseStates(Bytes content);
    void MendContent(bool namesResources);
    void CheckSyntax(const TOperation& operation);
    void CheckOperands(std::span<const TOperand> operands);
    void CheckInlineImage(const TInlineImage& image);
    void NoteColors(const TOperation& operation);
    void Note(const IPDFColorSpace* space);

    CFindings& m_findings;
    CContentWalk m_walk;
    TContentUse m_use;
    size_t m_savedStates = 0; // before the operator
};

TContentUse CContentCheck::Run()
{
    for (CPDFPage* const page : AllPages(m_findings.Core)) {
        for (m_walk.BeginPage(*page); m_walk.NextContent();) MendContent(CheckContent());
    }
    return std::move(m_use);
}

bool CContentCheck::CheckContent()
{
    const CContentOwner& owner = m_walk.Owner();
    const auto [content, damage] = owner.Read();
    if (damage != 0) m_findings.Add(damage);

    bool namesResources = false;
    m_savedStates = 0;
    const bool isComplete = m_walk.Read(content, [&](const TOperation& operation) {
        CheckSyntax(operation);
        NoteColors(operation);
        m_use.Codes.See(m_walk, operation);
        namesResources |= m_walk.NamedResource() != nullptr;
        m_savedStates = m_walk.SavedStates();
    });
    if (!isComplete) m_findings.Add(Error::UnconsumedOperands);
    if (m_savedStates != 0) CloseStates(content);

    // Part 1 leaves no group in the file.
    if (m_findings.Part > 1 && owner.Template() && owner.Template()->Group) Note(owner.Template()->Group->ColorSpace);
    return namesResources;
}

void CContentCheck::CloseStates(Bytes content)
{
    for (; m_savedStates != 0; --m_savedStates) content.insert(content.end(), {'\n', 'Q'});
    m_walk.Owner().SetContent(std::move(content), m_findings.Core.Settings.CompressionLevel);
    m_findings.Mended(InClass(ErrorClass::Warning, Error::UnbalancedSaveRestore));
}

// Content that relies on the resources around it gets them as its own.
void CContentCheck::MendContent(bool namesResources)
{
    const CContentOwner& owner = m_walk.Owner();
    owner.Edit();
    if (namesResources && owner.Resources().IsEmpty()) owner.Resources() = m_walk.Resources();
}

void CContentCheck::CheckSyntax(const TOperation& operation)
{
    if (operation.Operator == TOperator::Unknown) return m_findings.Add(Error::UndefinedOperators);
    if (!operation.HasItsOperands) return m_findings.Add(Error::WrongOperandCount);
    CheckOperands(operation.Operands);
    CheckOperands(operation.AllItems);
    // One that is there but damaged is found among the objects.
    if (const auto name = ResourceNameOf(operation, m_walk.Resources());
        name && !m_walk.Resources().FindAny(name->Kind, name->Name))
        m_findings.Add(Error::ResourceObjectNotFound, name->Name);

    switch (operation.Operator) {
    case TOperator::Save:
        if (m_walk.SavedStates() > kMostSavedStatesInPDFA) m_findings.Add(Error::TooManyNestedGraphicsStates);
        return;
    case TOperator::Restore:
        if (m_savedStates == 0) m_findings.Add(Error::UnbalancedGraphicsStates);
        return;
    case TOperator::Concat:
        if (operation.Number(0) * operation.Number(3) == operation.Number(1) * operation.Number(2))
            m_findings.Add(Error::InvalidTransformation);
        return;
    case TOperator::Intent:
        if (!IntentNamed(operation.Operands[0].Text)) m_findings.Add(Error::InvalidRenderingIntentFound);
        return;
    case TOperator::InlineImage:
        return operation.Image ? CheckInlineImage(*operation.Image) : m_findings.Add(Error::InvalidInlineImage);
    default: return;
    }
}

void CContentCheck::CheckOperands(std::span<const TOperand> operands)
{
    for (const TOperand& operand : operands) {
        if (operand.Is(TOperand::TKind::Number) && IsTooLarge(operand.Number, m_findings.Part))
            m_findings.Add(Error::NumberExceedsPdfLimits);
        if (operand.Is(TOperand::TKind::Name) && IsTooLong(operand.Text))
            m_findings.Add(Error::NameLengthExceedsPDFLimits);
        if (operand.Is(TOperand::TKind::String) && operand.Text.size() > LongestString(m_findings.Part))
            m_findings.Add(Error::NameLengthExceedsPDFLimits, "string");
    }
}

void CContentCheck::CheckInlineImage(const TInlineImage& image)
{
    if (image.Interpolate) m_findings.Add(Error::InterploateKeyOfInlineImageSetToTrue);
    if (HasFilter(image.Filters, TFilterKind::LZW)) m_findings.Add(Error::LZWCompressedInlineImageFound);
    if (HasFilter(image.Filters, TFilterKind::Other) || HasFilter(image.Filters, TFilterKind::Crypt))
        m_findings.Add(Error::UnsupportedFilter);
    if (image.IsImageMask && !image.ColorSpace.empty()) m_findings.Add(Error::InvalidImageMaskFoundInInlineImage);
    if (!image.Intent.empty() && !IntentNamed(image.Intent)) m_findings.Add(Error::InvalidRenderingIntentFound);
}

void CContentCheck::NoteColors(const TOperation& operation)
{
    if (operation.Operator >= TOperator::StrokeSpace && operation.Operator <= TOperator::FillCMYK) {
        Note(m_walk.State().FillSpace);
        Note(m_walk.State().StrokeSpace);
    }
    if (operation.Image)
        Note(FindColorSpace(operation.Image->ColorSpace, m_findings.Core.In<CPDFColors>(), m_walk.Resources()));

    const CBaseResource* resource = m_walk.NamedResource();
    if (const auto* const pattern = dynamic_cast<const CPDFPattern*>(resource)) resource = pattern->Shading;
    if (const auto* const shading = dynamic_cast<const CPDFShading*>(resource)) Note(shading->ColorSpace);
    if (const auto* const image = dynamic_cast<const CPDFImage*>(resource)) Note(image->ColorSpace);
}

void CContentCheck::Note(const IPDFColorSpace* space)
{
    // A profile stands for itself, whatever its alternate is.
    while (space && space->Type() > TColorSpaceType::ICCBased) space = space->Base();
    if (space && space->IsDevice())
        m_use.Colors[static_cast<size_t>(space->DeviceModel())].insert(&m_walk.Owner().Object());
}

} // namespace

TContentUse MendAndCheckContent(CFindings& findings)
{
    return CContentCheck(findings).Run();
}

} // namespace Corvane
