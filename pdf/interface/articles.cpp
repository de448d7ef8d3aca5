#include "pdf/interface/arguments.h"
#include "pdf/interface/guard.h"
#include "pdf/navigation/threads.h"

using namespace Corvane;

int32_t pdfCreateArticleThreadA(IPDF* pdf, const char* title)
{
    return Value(pdf, "CreateArticleThread", [&](CPDFThreads& threads) { return threads.Create(Text(pdf, title)); });
}

int32_t pdfCreateArticleThreadW(IPDF* pdf, const char16_t* title)
{
    return Value(pdf, "CreateArticleThread", [&](CPDFThreads& threads) { return threads.Create(Text(pdf, title)); });
}

int32_t pdfAddArticle(IPDF* pdf, double x, double y, double width, double height)
{
    return Value(pdf, "AddArticle", [&](CPDFThreads& threads) {
        threads.AddArticle({static_cast<float>(x), static_cast<float>(y), static_cast<float>(x + width),
                            static_cast<float>(y + height)});
        return 0;
    });
}
