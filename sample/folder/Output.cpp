#include "sample/folder/Output.h"

#include <filesystem>
#include <fstream>

namespace sample {
namespace {

constexpr char kMark[] = "SAMPLE.TXT";

std::filesystem::path Native(const std::string& path) { return std::u8string(path.begin(), path.end()); }

}  // namespace

void Output::Claim() {
  if (!Has("") || std::filesystem::is_empty(Native(folder_)))
    Text(kMark, "範例資料：這個資料夾裡的公司、券商與價格全屬虛構，不可作為投資依據。\n");
  RequireOwn();
}

void Output::RequireOwn() const {
  if (!Has(kMark))
    throw std::runtime_error(folder_ + " holds files that are not the sample market's: nothing was written");
}

void Output::File(const std::string& name, std::span<const std::uint8_t> bytes, const TArrayOfWord& header) {
  const std::string path = Path(name), folder = path.substr(0, path.rfind('/'));
  if (made_.insert(folder).second) std::filesystem::create_directories(Native(folder));
  std::ofstream file(Native(path), std::ios::binary);
  file.write(reinterpret_cast<const char*>(header.data()), std::ssize(header) * 2);
  file.write(reinterpret_cast<const char*>(bytes.data()), std::ssize(bytes));
  file.close();
  if (!file) throw std::runtime_error("cannot write " + path);
}

void Output::Text(const std::string& name, std::string_view text) { File(name, ToBig5(Replace(text, "\n", "\r\n"))); }
bool Output::Has(const std::string& name) const { return std::filesystem::exists(Native(Path(name))); }

void Output::Remove(const std::string& name) {
  std::filesystem::remove_all(Native(Path(name)));
  made_.clear();
}

std::string Output::NameOf(std::string_view family, const Security& security, std::string_view extension) {
  return Format("%s/%.2s/%s%s", family, security.id, security.id, extension);
}

}  // namespace sample
