/*
 * Reports errors under the name of the exported function at work, and empties the document once no
 * such function needs it. A CPDFCall takes the lock, sets the name and raises the count of calls.
 * Failures and warnings pass through SetError, which keeps the code, builds the message and hands
 * it to the log or the callback. If the work has to stop, the document is only marked as gone, and
 * the outermost CPDFCall frees it at its end.
 */
#include "pdf/ground/core.h"

#include "core/base/restore.h"
#include "core/syntax/format.h"

#include <algorithm>
#include <cstring>
#include <exception>
#include <ranges>
#include <string_view>

namespace Corvane {

using namespace DOCDRV;

namespace {

constexpr int32_t kFirstMessages = 100;
constexpr int32_t kSecondMessages = 1100;
constexpr size_t kMethodPrefix = 4; // "%s: " at the start of every message

constexpr struct {
    ErrorClass kind;
    int32_t stopBit;
} kStopBits[] = {
    {ErrorClass::State, PDF_ERROR_MODE_STOP_STATE},     {ErrorClass::Argument, PDF_ERROR_MODE_STOP_VALUE},
    {ErrorClass::Warning, PDF_ERROR_MODE_STOP_WARNING}, {ErrorClass::File, PDF_ERROR_MODE_STOP_FILE},
    {ErrorClass::Font, PDF_ERROR_MODE_STOP_FONT},
};

void CopyText(std::array<char, 160>& target, std::string_view text)
{
    const size_t length = std::min(text.size(), target.size() - 1);
    std::memcpy(target.data(), text.data(), length);
    target[length] = '\0';
}

// Calls take turns and other threads only read the count, which saves the processor's lock on it.
int CountCall(std::atomic<int>& count, int change)
{
    const int changed = count.load(std::memory_order_relaxed) + change;
    count.store(changed, std::memory_order_release);
    return changed;
}

} // namespace

CPDFCore::CPDFCore() = default;

// A vector promises no order in which it destroys its items, so they go one by one, the last made
// first.
CPDFCore::~CPDFCore()
{
    while (!m_areas.empty()) m_areas.pop_back();
}

void CPDFCore::AddArea(std::unique_ptr<CPDFArea> area)
{
    m_areas.push_back(std::move(area));
}

void CPDFCore::Warn(int32_t code, const std::vector<std::string>& details)
{
    const Restore before(m_isWarning);
    m_isWarning = true;
    SetError(code, details);
    // TryOrWarn passes this exception on, so a stop isn't taken for one more warning.
    if (m_isGone) throw CStoppedException(code);
}

int32_t CPDFCore::SetError(int32_t code, const std::vector<std::string>& details)
{
    // After a fatal error every call fails with it. The same error twice in a row is reported once.
    if (m_lastError != 0 && IsOfClass(m_lastError, ErrorClass::Fatal)) return m_lastError;
    if (code == m_lastError) return code;

    m_lastError = code;
    BuildMessage(code, details);
    const bool stops = StopsWork(code);
    if (stops) EmptyLater(); // the callback finds no document any more
    // AsksToStop comes first, so that the host hears of the error even if the mode stops the work
    // anyway.
    if (AsksToStop(code) || stops) {
        EmptyLater();
        m_lastError = MadeFatal(code);
    }
    // The caller gets the code as it came, while LastError has the fatal form.
    return code;
}

void CPDFCore::BuildMessage(int32_t code, const std::vector<std::string>& details)
{
    const char* text = MessageText(MessageNumber(code));
    if (!text) text = MessageText(MessageNumber(Error::UnknownError));
    const bool withMethod = (Settings.ErrorMode & PDF_ERROR_MODE_NO_FUNCTION_NAME) == 0;
    try {
        std::vector<FormatArg> args;
        if (withMethod) args.emplace_back(m_method);
        args.insert(args.end(), details.begin(), details.end());
        // Without the method, both its placeholder and its argument are left out, so the details
        // still meet their own placeholders.
        CopyText(m_message, FormatText(withMethod ? text : text + kMethodPrefix, args));
    } catch (const std::exception&) { // the error may be that no memory is left
        CopyText(m_message, text + kMethodPrefix);
    }
}

bool CPDFCore::StopsWork(int32_t code) const
{
    if (IsOfClass(code, ErrorClass::Fatal)) return true;
    return std::ranges::any_of(
        kStopBits, [&](const auto& rule) { return IsOfClass(code, rule.kind) && (Settings.ErrorMode & rule.stopBit); });
}

// Hands the message to the host and tells whether its callback wants the work to stop.
bool CPDFCore::AsksToStop(int32_t code)
{
    const int32_t number = MessageNumber(code);
    const char* const text = MessageText(number);
    if (Settings.ErrorMode & PDF_ERROR_MODE_USE_ERROR_LOG) {
        ErrorLog.Add({}, LogText(code));
        // With the log in use the callback isn't asked, and only StopsWork can end the work.
        return false;
    }
    if (!Settings.OnError) return false;
    // With a text, 1105 becomes 5; without one it's counted from the first messages and becomes
    // 1005.
    const int32_t index = number - (text && number >= kSecondMessages ? kSecondMessages : kFirstMessages);
    return Settings.OnError(Settings.OnErrorData, index, m_message.data(), ClassBits(code)) != 0;
}

const char* CPDFCore::GetErrorMessage() const
{
    if (m_lastError == 0) return nullptr;
    // This overwrites the buffer that BuildMessage fills, so the pointer shows another text after
    // the next error.
    CopyText(m_message, LogText(m_lastError));
    return m_message.data();
}

void CPDFCore::FreePDF() noexcept
{
    for (const auto& area : m_areas | std::views::reverse) area->Free();
    Settings.Document = {};
    m_isGone = false;
}

CPDFCall::CPDFCall(CPDFCore& core, const char* method)
    : m_core(core), m_turn(core.Lock.Hold()), m_outer(std::exchange(core.m_method, method))
{
    CountCall(core.m_callCount, 1);
}

CPDFCall::~CPDFCall()
{
    m_core.m_method = m_outer;
    // A call made from a callback brings the count from 2 to 1 and frees nothing. The lock is
    // still held here, as m_turn goes after this body.
    if (CountCall(m_core.m_callCount, -1) == 0 && m_core.m_isGone) m_core.FreePDF();
}

} // namespace Corvane
