// The packets that update a quote item by item.
#include "feed/decoders/QuoteDecoder.h"
#include "foundation/files/Files.h"
#include "foundation/files/TGxDEBUG.h"
#include "foundation/text/utility_text.h"

namespace {

const char* Flag(const QuoteEffects& effects) { return effects.changed ? ",1" : ",0"; }

// finish(quote, effects) runs while the security is still locked.
template <class Kind, class Finish>
QuoteEffects ApplyItems(KernelState& kernel, Kind& security, ByteView frame, TrClockTime time,
                        std::span<const typename QuoteDecoder<Kind>::Item> items, Finish finish) {
  const QuoteEffects effects = security.Edit([&](typename Kind::Area& quote, TickStore& ticks) {
    const auto id = static_cast<PacketId>(PacketIdOf(frame));
    const QuoteEffects decoded = QuoteDecoder<Kind>(kernel.context, security, quote, ticks, id, time).Decode(items);
    finish(quote, decoded);
    return decoded;
  });
  if (effects.traded) security.RequestResend(Security::Asker::Background);
  return effects;
}

void ReportShortPacket(KernelState& kernel, ByteView frame) {
  constexpr int kMostDumps = 20;
  TGxDEBUG::WriteLog("ERROR.TXT", "DecodeMsgI_Pkt_Param::Length<10");
  if (kernel.packets_dumped >= kMostDumps) return;
  ++kernel.packets_dumped;
  std::string text;
  for (const std::uint8_t byte : frame) text += Format("%.2X ", byte);
  Files::Rewrite(kernel.context.files.InRoot(Clock::Format(Clock::Now(), "hhnnss.zzz") + ".ERR"), ToBig5(text));
}

template <class Key>
void DecodeFuture(KernelState& kernel, ToSecu_FUT& future, ByteView frame, TrClockTime time) {
  const auto items = ItemsOf<TrQuoteHead<Key>, TrContractItem>(frame);
  if (items.empty()) return;
  const QuoteEffects effects = ApplyItems(kernel, future, frame, time, items, [&](TrSecu_FUT& quote, const auto&) {
    if constexpr (std::is_same_v<Key, TrFutureKey>) quote.MonthYear = As<Key>(frame)->MonthYear;
  });
  if (effects.changed) kernel.context.owner.OtherTradesCame(future.SecurityID());
  PostForContract(kernel, static_cast<char>(PacketIdOf(frame)), future.SecurityID(), Flag(effects));
}

std::shared_ptr<ToSecu_OPT> CreateOptionSecu(KernelState& kernel, const TrOptionKey& key) {
  constexpr int kMostOptions = 100'000;
  const std::string id = key.Id(), product = key.Product.str();
  TrSecu_OPT quote{};
  if (!IsSafeId(id) || !IsSafeId(product) || id.size() > sizeof quote.Id.bytes) return nullptr;
  if (kernel.lists.options.GetCount() >= kMostOptions) return nullptr;

  const auto known = kernel.option_parameters.Find(product);
  const OptionParameters::Entry parameters = known.value_or(OptionParameters::Entry());
  if (!known) {
    kernel.context.Request(TGxRSNDREQ::REQ_R(key, TGxRSNDREQ::kOptionParameterCodes));
    kernel.option_parameters.Set(product, parameters);
  }
  quote.Id.set(id);
  quote.Product.set(product);
  quote.Strike = key.Strike;
  quote.MonthLetter = key.MonthLetter;
  quote.Underlying.set(parameters.underlying);
  quote.Decimals = static_cast<std::uint8_t>(parameters.decimals);
  quote.Scale = ScaleOfDecimals(parameters.decimals);
  const auto option = std::make_shared<ToSecu_OPT>(kernel.context, quote);
  kernel.lists.options.doAddNewSecu(option);
  kernel.PostEvent("R," + id.substr(0, 4) + ",0");
  return option;
}

}  // namespace

bool DecodeMsgI(KernelState& kernel, ByteView frame) {
  using Head = TrQuoteHead<TrStockKey>;
  if (!As<TrStockKey>(frame)) ReportShortPacket(kernel, frame);
  const Head* head = As<Head>(frame);
  if (!head) return false;
  const auto items = ItemsOf<Head, TrStockItem>(frame);
  const auto stock = kernel.lists.stocks.Find(head->Security.Id());
  if (!stock || items.empty()) return true;

  const QuoteEffects effects =
      ApplyItems(kernel, *stock, frame, head->Time, items, [&](const TrSecu_STK& quote, const QuoteEffects& decoded) {
        if (decoded.rankings && kernel.rankings_on) kernel.rankings.AddToList(decoded.rankings, *stock, quote);
      });
  FeedOwner& owner = kernel.context.owner;
  const std::string& id = stock->SecurityID();
  const bool announced = stock->IsAnnounced();
  if (effects.traded) stock->DO_RESEND_REQUEST_A();
  if (effects.paused) kernel.PostEvent("A," + id + ",2");
  if ((effects.paused || (effects.traded && effects.changed && announced)) && owner.HasRawDataMgr())
    owner.AddToCheckIdList(id);
  if (effects.changed) owner.ProcessWarnStk(id);
  if (announced) kernel.PostEvent("I," + id + Flag(effects));
  kernel.bar_refresh.AddToRawDataNewTick(BarRefresh::News::Ticks, id);
  return true;
}

bool DecodeMsgI_81(KernelState& kernel, ByteView frame) {
  using Head = TrQuoteHead<TrCoBrandKey>;
  const Head* head = As<Head>(frame);
  if (!head) return false;
  const auto security = FindCoBrand(kernel, frame[0], head->Security);
  if (!security) return true;
  const QuoteEffects effects = ApplyItems(kernel, *security, frame, head->Time, ItemsOf<Head, TrContractItem>(frame),
                                          [&](const TrSecu_ZQ& quote, const QuoteEffects& decoded) {
                                            if (decoded.parameters)
                                              kernel.co_brand_scales.Set(security->SecurityID(), quote.Scale);
                                          });
  kernel.PostEvent("I," + security->SecurityID() + Flag(effects));
  return true;
}

bool DecodeMsgQ(KernelState& kernel, ByteView frame) {
  const auto* head = As<TrQuoteHead<TrIndexKey>>(frame);
  if (!head) return false;
  if (const auto index = FindByIndexKey(kernel, head->Security))
    DecodeFuture<TrIndexKey>(kernel, *index, frame, head->Time);
  return true;
}

bool DecodeMsgU(KernelState& kernel, ByteView frame) {
  const auto* head = As<TrQuoteHead<TrFutureKey>>(frame);
  if (!head) return false;
  const TrFutureKey& key = head->Security;
  const auto future = kernel.lists.FindFuture(key.Product.str(), key.MonthYear, key.Key3);
  if (!future) return true;
  TrClockTime time = head->Time;
  if (IsAfterContractClose(time)) {
    const int number = TGxU::LeadingNumberToInt(future->SecurityID());
    const bool closes_with_stocks = number == 9600 || (number >= 9615 && number <= 9649);
    time = closes_with_stocks ? kStockClose : kContractClose;
  }
  DecodeFuture<TrFutureKey>(kernel, *future, frame, time);
  return true;
}

bool DecodeMsgR(KernelState& kernel, ByteView frame) {
  using Head = TrQuoteHead<TrOptionKey>;
  const Head* head = As<Head>(frame);
  if (!head) return false;
  auto option = kernel.lists.options.Find(head->Security.Id());
  if (!option) option = CreateOptionSecu(kernel, head->Security);
  const auto items = ItemsOf<Head, TrContractItem>(frame);
  if (!option || items.empty()) return true;

  const TrClockTime time = IsAfterContractClose(head->Time) ? kContractClose : head->Time;
  const QuoteEffects effects =
      ApplyItems(kernel, *option, frame, time, items, [&](const TrSecu_OPT& quote, const QuoteEffects& decoded) {
        if (!decoded.described) return;
        // Each of the two may have been told with another option of the product.
        const std::string product = quote.Product.str();
        auto entry = kernel.option_parameters.Find(product).value_or(OptionParameters::Entry());
        if (quote.Reference != 0) entry.decimals = quote.Decimals;
        if (!quote.Underlying.str().empty()) entry.underlying = quote.Underlying.str();
        kernel.option_parameters.Set(product, entry);
      });
  if (effects.changed) kernel.context.owner.OtherTradesCame(option->SecurityID());
  kernel.PostEvent("R," + option->SecurityID() + Flag(effects));
  if (effects.parameters) kernel.PostEvent("R,999");
  return true;
}
