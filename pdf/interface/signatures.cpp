#include "pdf/content/drawing.h"
#include "pdf/forms/fields.h"
#include "pdf/forms/fields/sig_field.h"
#include "pdf/forms/signing.h"
#include "pdf/interface/arguments.h"
#include "pdf/interface/guard.h"
#include "pdf/interface/passwords.h"
#include "pdf/pages/templates.h"
#include "pdf/writer/output.h"

using namespace Corvane;

namespace {

CPDFSigning::TRequest RequestOf(CPDFCore& core, const TSigningParams& params)
{
    if (params.StructSize != sizeof params) throw CDrvException(Error::StructSizeNotSet);
    CPDFSigning::TRequest request{params.SignatureSize, params.DigestMode};
    request.Texts.ContactInfo = FirstText(&core, params.ContactInfoA, params.ContactInfoW);
    request.Texts.Location = FirstText(&core, params.LocationA, params.LocationW);
    request.Texts.Reason = FirstText(&core, params.ReasonA, params.ReasonW);
    request.Texts.Signer = FirstText(&core, params.SignerA, params.SignerW);
    if (!params.Encrypt) return request;
    request.Encrypt = [&] {
        core.In<CPDFOutput>().Encrypt(Password(&core, params.OpenPassword), Password(&core, params.OwnerPassword),
                                      params.KeyLength, params.Restrictions);
    };
    return request;
}

} // namespace

int32_t pdfCloseAndSignFileExt(IPDF* pdf, TSigningParams* params)
{
    return Succeeded(pdf, "CloseAndSignFileExt", [&](CPDFCore& core) {
        core.In<CPDFDrawing>().RequireClosed();
        core.In<CPDFOutput>().RequireOpen();
        const auto [first, second] = core.In<CPDFSigning>().Begin(RequestOf(core, Required(params)));
        params->Data1 = first.data();
        params->Length1 = static_cast<uint32_t>(first.size());
        params->Data2 = second.data();
        params->Length2 = static_cast<uint32_t>(second.size());
    });
}

int32_t pdfFinishSignature(IPDF* pdf, const void* signature, uint32_t length)
{
    return Succeeded(pdf, "FinishSignature", [&](CPDFSigning& signing) {
        signing.Finish({&Required(static_cast<const uint8_t*>(signature)), length});
    });
}

int32_t pdfCreateSigFieldAP(IPDF* pdf, int32_t sigField)
{
    return Value(pdf, "CreateSigFieldAP", [&](CPDFCore& core) {
        auto& field = core.In<CPDFFields>().Get<CPDFSigField>(sigField);
        const auto [width, height] = field.WidgetSize();
        CPDFTemplate& layer =
            core.In<CPDFTemplates>().Begin({0, 0, static_cast<float>(width), static_cast<float>(height)});
        field.SetTextLayer(layer);
        return layer.Handle;
    });
}

int32_t pdfPlaceSigFieldValidateIcon(IPDF* pdf, int32_t sigField, double x, double y, double width, double height)
{
    return Succeeded(pdf, "PlaceSigFieldValidateIcon", [&](CPDFFields& fields) {
        fields.Get<CPDFSigField>(sigField, Error::PropertyNotDefinedForField)
            .SetIconArea({static_cast<float>(x), static_cast<float>(y), static_cast<float>(x + width),
                          static_cast<float>(y + height)});
    });
}
