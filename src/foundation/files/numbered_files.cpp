#include "foundation/files/numbered_files.h"

#include <algorithm>
#include <iterator>

#include "foundation/text/Text.h"

namespace {

constexpr std::pair<int, const char*> kPictures[] = {
    {0, "KOVAMAIN"},    {1, "EDIT"},        {2, "KV_IN"},       {3, "KV_OUT"},       {4, "KV_CLEAR"},
    {5, "PROCNAME"},    {6, "WINVOR-F8"},   {20, "SCRTYPE"},    {256, "K_TYPE_10"},  {257, "K_TYPE_21"},
    {258, "K_TYPE_22"}, {259, "K_TYPE_23"}, {260, "K_TYPE_24"}, {261, "K_TYPE_31"},  {262, "K_TYPE_32"},
    {263, "K_TYPE_33"}, {264, "K_TYPE_41"}, {265, "K_TYPE_42"}, {266, "K_TYPE_43"},  {267, "K_TYPE_44"},
    {268, "K_TYPE_51"}, {269, "K_TYPE_52"}, {270, "K_TYPE_53"}, {271, "K_TYPE_61"},  {272, "K_TYPE_62"},
    {273, "K_TYPE_63"}, {274, "K_TYPE_64"}, {512, "PANEL_A"},   {513, "PANEL_MAIN"}, {514, "PANEL_PROC"},
    {768, "MAINV10"},   {770, "INV10"},     {771, "OUTV10"},    {773, "PROCV10"},
};

constexpr std::pair<int, const char*> kTextFiles[] = {
    {4096, "INITFILE.TXT"}, {4097, "IDXINFO.TXT"},  {4098, "HELPMAP.TXT"},  {4099, "FUNCINFO.TXT"},
    {4101, "FCCODE.TXT"},   {4102, "HELPURL.TXT"},  {4104, "FUNCIMG.TXT"},  {4105, "VZFCCODE.TXT"},
    {4106, "HELPVZ.TXT"},   {4107, "FCCODEK.TXT"},  {4108, "RQFCCODE.TXT"}, {4109, "FCCODE.TAB"},
    {4110, "RQFCCODE.TAB"}, {4111, "VZFCCODE.TAB"}, {4112, "FCCODEK.TAB"},  {5096, "WARRANT.ID"},
    {5097, "FUND.DOC"},     {5098, "PRODUCT.INX"},
};

std::string NameOf(const auto& table, int code) {
  const auto found = std::ranges::find_if(table, [code](const auto& row) { return row.first == code; });
  return found == std::end(table) ? "" : found->second;
}

}  // namespace

std::string TGxU::PictureFileName(int code) {
  if (code >= 7 && code <= 18) return Format("F0%.6d.BMP", 100000 + code - 7);
  const bool jpeg = (code >= 1280 && code <= 1286) || code == 1312 || (code >= 1536 && code <= 1554);
  const std::string name = NameOf(kPictures, code == 1312 ? 20 : jpeg ? code - 1280 : code);
  return name.empty() ? name : name + (jpeg ? ".JPG" : ".BMP");
}

std::string TGxU::SystemTextFileName(int code) { return NameOf(kTextFiles, code); }
