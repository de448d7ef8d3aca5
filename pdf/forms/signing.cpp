/*
 * Signs a document in two steps. Begin finds or adds a signature field, gives it a signature with
 * a gap of the requested size, writes the file and answers a digest or the bytes on both sides of
 * the gap. Finish then writes the host's signature into that gap and closes the output. In
 * between, m_signature points to an object that the field owns, and m_signed holds bytes that the
 * answer may point into.
 */
#include "pdf/forms/signing.h"

#include "core/crypto/sha1.h"
#include "pdf/content/drawing.h"
#include "pdf/forms/fields/sig_field.h"
#include "pdf/forms/new_fields.h"
#include "pdf/pages/pages.h"
#include "pdf/writer/output.h"

#include <algorithm>
#include <ctime>
#include <limits>
#include <string>
#include <utility>

namespace Corvane {

using namespace DOCDRV;

namespace {

constexpr size_t kBlockSize = 64 * 1024;

// The end is exclusive, and an empty range adds nothing. A range of 150000 bytes is read as 65536,
// 65536 and 18928.
void AddRange(SHA1& digest, CStream& file, uint64_t begin, uint64_t end)
{
    for (Bytes block; begin < end; begin += block.size()) {
        block.resize(static_cast<size_t>(std::min<uint64_t>(kBlockSize, end - begin)));
        file.ReadBack(begin, block);
        digest.Update(block);
    }
}

} // namespace

// Null when there is none yet. Throws when none can be added.
CPDFSigField* CPDFSigning::FindField() const
{
    const auto& fields = m_core.In<CPDFFields>();
    for (const auto& field : fields.All()) {
        if (field->IsUsed() && field->FieldType() == PDF_FIELD_SIGNATURE)
            return static_cast<CPDFSigField*>(field.get());
    }
    // These two checks concern only a field that has to be added, so a field that exists can be
    // signed without them.
    if (m_core.Settings.Document.PDFVersion == PDF_VERSION_A1B) throw CDrvException(Error::HiddenSignatureNotAllowed);
    fields.RequireEditable();
    return nullptr;
}

CPDFSigField& CPDFSigning::AddHiddenField()
{
    auto& fields = m_core.In<CPDFFields>();
    auto& drawing = m_core.In<CPDFDrawing>();
    m_core.In<CPDFPages>().Edit(1);
    try {
        // No place is given, so CreateSigField makes a hidden field.
        const int32_t handle = CreateSigField(m_core, {fields.FreeName(nullptr, CString("Signature"))});
        drawing.EndAll();
        auto& field = fields.Get<CPDFSigField>(handle);
        // PDF/A allows no hidden field. This one has no size, and shows nothing either way.
        if (IsPDFA(m_core.Settings.Document.PDFVersion)) field.Flags = PDF_ANNOT_FLAG_PRINT | PDF_ANNOT_FLAG_LOCKED;
        return field;
    } catch (const CDrvException&) {
        drawing.EndAll();
        throw;
    }
}

CPDFSigning::TSigned CPDFSigning::Begin(TRequest request)
{
    if (request.Size == 0 || request.Size > std::numeric_limits<int32_t>::max())
        throw CDrvException(Error::InvalidValue);
    auto& output = m_core.In<CPDFOutput>();
    output.RequireIdle();
    CPDFSigField* const known = FindField();
    if (request.Encrypt) request.Encrypt(); // a field that was added before would stay when this fails
    CPDFSigField& field = known ? *known : AddHiddenField();

    auto signature = std::make_unique<CPDFNewSignature>(std::move(request.Texts), request.Size,
                                                        request.DigestMode == PDF_DIGEST_CALLER);
    signature->Time = LocalTimeWithOffset(std::time(nullptr)).value_or(TPDFDate());
    // Kept before the move below hands the signature to the field.
    m_signature = signature.get();
    field.Sign(std::move(signature));
    field.Form.SigFlags |= CPDFAcroForm::SignaturesExist | CPDFAcroForm::AppendOnly;

    TSigned result;
    output.WriteForSigning([&](CStream& file) {
        // The byte range lies in the signed part of the file, so it must be written before the
        // digest is taken.
        m_signature->WriteByteRange(file);
        result = request.DigestMode == PDF_DIGEST_SHA1 ? DigestOf(file) : RangesOf(file);
    });
    return result;
}

CPDFSigning::TSigned CPDFSigning::DigestOf(CStream& file)
{
    SHA1 sha1;
    AddRange(sha1, file, 0, m_signature->GapBegin());
    // The position is taken as the end of the file, so WriteByteRange must leave the stream there.
    // With a gap from 4000 to 6000 in 10000 bytes, 8000 are digested.
    AddRange(sha1, file, m_signature->GapEnd(), file.Tell());
    const auto digest = sha1.Final();
    m_signed.assign(digest.begin(), digest.end());
    return {m_signed};
}

CPDFSigning::TSigned CPDFSigning::RangesOf(CStream& file)
{
    const uint64_t longest = std::max(m_signature->GapBegin(), file.Tell() - m_signature->GapEnd());
    if (longest > std::numeric_limits<uint32_t>::max() || file.Tell() > m_signed.max_size())
        throw CDrvException(Error::NotSupported);
    // The answer needs memory to point to: a file is read back whole, while a stream in memory is
    // used in place.
    if (file.IsFile()) {
        m_signed.resize(static_cast<size_t>(file.Tell()));
        file.ReadBack(0, m_signed);
    }
    const std::span<const uint8_t> bytes = file.IsFile() ? std::span(m_signed) : file.Data();
    return {bytes.first(static_cast<size_t>(m_signature->GapBegin())),
            bytes.subspan(static_cast<size_t>(m_signature->GapEnd()))};
}

void CPDFSigning::Finish(std::span<const uint8_t> signature)
{
    auto& output = m_core.In<CPDFOutput>();
    // Must come before m_signature is used, which is null after Free.
    if (!output.IsSigning()) throw CDrvException(Error::NotClosedForSigning);
    if (signature.size() > m_signature->Size())
        throw CDetailedException(Error::SignatureTooLong,
                                 {std::to_string(m_signature->Size()), std::to_string(signature.size())});
    // Both refusals come before this, so the output stays open and Finish can be called again with
    // a shorter signature.
    output.CloseSigned([&](CStream& file) { m_signature->WriteContents(file, signature); });
}

void CPDFSigning::Free() noexcept
{
    // Only forgotten, not deleted, as the field owns it.
    m_signature = nullptr;
    m_signed = {};
}

} // namespace Corvane
