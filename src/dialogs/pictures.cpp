#include "dialogs/pictures.h"

#include <set>

#include "application/ToKOVA.h"
#include "dialogs/ToDlgUtil.h"
#include "foundation/files/Files.h"
#include "foundation/files/TGxDEBUG.h"
#include "foundation/files/TGxDirMgr.h"
#include "foundation/files/numbered_files.h"

std::optional<ui::Canvas> GetImageBitmap(int picture) {
  const std::string name = TGxU::PictureFileName(picture);
  if (name.empty()) return std::nullopt;
  const std::string copy = TGxDirMgr::TempFilePath("IMAGE\\" + name);
  const auto times = Files::FileTimes(copy);
  ui::Canvas canvas;
  Bytes bytes;
  if (times && TGxUnionDate::DateTimeToWord(times->written) == TGxUnionDate::Today() &&
      Files::Load(copy, bytes) == Files::Loaded::Yes && canvas.Decode(bytes))
    return canvas;
  bytes = KOVA().GetImageFileData(picture);
  if (!canvas.Decode(bytes)) return std::nullopt;
  Files::Rewrite(copy, bytes);
  return canvas;
}

void DrawImage(ui::Canvas& canvas, const ui::Rect& rect, int picture) {
  if (const auto image = GetImageBitmap(picture)) return canvas.Draw(rect, *image);
  const std::string name = TGxU::PictureFileName(picture);
  if (!name.ends_with(".JPG")) return;
  const std::string message = Files::Native(TGxDirMgr::MainFilePath("IMAGE\\" + name)) + " 不存在";
  static std::set<std::string> told;
  if (!told.insert(message).second) return;
  TGxDEBUG::LogExcept(message);
  ToDlgUtil::ShowProgressMessage(message, 1000);
}
