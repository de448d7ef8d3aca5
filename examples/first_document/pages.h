#pragma once

#include <corvane.h>

// The crow is a template, drawn once and placed on several pages. It stands on the lower edge of its box, and its feet
// are 100 units from the left.
constexpr double kCrowWidth = 226, kCrowHeight = 130, kCrowFeet = 100;
int32_t CreateCrow(IPDF* pdf);

// Each of these adds one part of the document.
void AddCover(IPDF* pdf, int32_t crow);
void AddLetter(IPDF* pdf, int32_t crow);
void AddDrawing(IPDF* pdf, int32_t crow);
void AddLettering(IPDF* pdf);
void AddScripts(IPDF* pdf);
void AddPictures(IPDF* pdf);
void AddPriceList(IPDF* pdf);
void AddColorCharts(IPDF* pdf);
void AddForm(IPDF* pdf);
