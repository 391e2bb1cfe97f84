#pragma once
// What the user's drawings ask of the chart that they stand on. A chart has one for each pane; it lives as long as the
// pane. Positions count back from the newest bar (0); below 0 lie the free places right of it.
#include <optional>
#include <span>

#include "foundation/market/TGxSTKPRC.h"
#include "foundation/time/TGxUnionDate.h"

struct TrCalcParam;
struct TrDispInfo;

class TGenericGraphEnv {
 public:
  virtual ~TGenericGraphEnv() = default;
  virtual int XToBar(int x) const = 0;  // the position under a pixel
  virtual int GetBarWidth() const = 0;  // in pixels
  virtual int GetLeftPosition() const = 0;
  virtual int GetShownCount() const = 0;                            // places from there to the right edge
  virtual const TrDispInfo* GetPaneParams() const = 0;              // null: the pane shows nothing
  virtual bool GetScaleMode() const = 0;                            // the user wants prices on a logarithmic scale
  virtual std::span<const TArrayOfSingle> GetPaneData() const = 0;  // date-times, then series; newest first
  virtual int GetFirstIndex() const = 0;                            // the position of element 0 of each
  // The bar of that time among all that the security has, or the next one after it; none: it is older than all. Lines
  // ask it whose beginning has left the pane's data.
  virtual std::optional<int> FindBar(PackedDateTime when) const = 0;
  virtual PackedDateTime DateOfBar(int position) const = 0;  // of any that the security has; kNoValueBits: it has none
  // The result is in any order; false: there is none.
  virtual bool CalcSeries(TArrayOfSingle& series, const TrCalcParam& request) const = 0;
  virtual TGxSTKPRC::Grid GetPriceGrid() const { return TGxSTKPRC::Grid::kStocks; }  // of the security
};
