// The exchange's parameter files have an entry for each code, a "Security" in most of them.
#pragma once

#include <functional>

#include "v5source/parameters/xml_document.h"
#include "v5source/settings/options.h"

namespace v5 {

std::string ParameterFilePath(const MOptionIO& options, uint32_t marketDate, const char* name);

using SecurityReader = std::function<void(std::string_view code, const XmlElement& security)>;
// Passes over securities without a code, and those with a longer one than the market's, as options have.
void ForEachSecurity(const XmlDocument& file, const SecurityReader& read);

// Each gives 0 without the element. A malformed number counts up to where it goes wrong.
int ReadInteger(const XmlElement& element, std::string_view name);
double ReadDecimal(const XmlElement& element, std::string_view name);
char ReadLetter(const XmlElement& element, std::string_view name);

// Decimals as records hold them, with 0 for what is negative. Prices count in 1/factor yuan, and are rounded;
// the tolerance helps up a half that became a little less on its way.
uint32_t PriceOf(double yuan, double factor, double tolerance = 1e-6);
// Rounded.
int32_t CountOf(double quantity);
int64_t LongCountOf(double quantity);

}  // namespace v5
