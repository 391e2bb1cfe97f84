// The buy and sell rules that one trading indicator chains together.
#include <algorithm>

#include "indicators/series/TGxCALC.h"

namespace TGxCALC {
namespace {

// rule(i) for each bar from `back` bars after the first value on at which all series have a value, 0 elsewhere; the
// first `earlier` series must have one at each of the `back` bars before too.
template <class Rule>
Series signals(const SeriesList& list, int back, int earlier, Rule rule) {
  if (!SameLengthSeries(list) || FirstValidIndex(list[0]) < 0) return {};
  const auto complete = [&](int i) {
    for (int k = 0; k < list.size(); ++k)
      for (int bar = i; bar >= (k < earlier ? i - back : i); --bar)
        if (!HasValue(list[k][bar])) return false;
    return true;
  };
  Series result(list[0].size());
  const int first = FirstValidIndex(list[0]);
  for (int i = back == 0 ? first : std::max(first + 1, back); i < std::ssize(result); ++i)
    if (complete(i)) result[i] = static_cast<float>(rule(i));
  return result;
}

bool rising(const Series& x, int from, int to) {  // at each bar above the one before
  for (int i = from + 1; i <= to; ++i)
    if (!(x[i] > x[i - 1])) return false;
  return true;
}
bool falling(const Series& x, int from, int to) {
  for (int i = from + 1; i <= to; ++i)
    if (!(x[i] < x[i - 1])) return false;
  return true;
}

}  // namespace

Series SignalRuleA(const Series& A, const Series& B, const Series& C, const Series& D, const Series& E,
                   const Series& F) {
  return signals({A, B, C, D, E, F}, 0, 0, [&](int i) {
    const double a = A[i], b = B[i], c = C[i], d = D[i], e = E[i], f = F[i];
    if (f >= 0 && ((b < c && b == d && f >= e / 2) || (b >= c && (a >= c || f >= e / 3)))) return 1;
    if (b <= a && ((b > d && b <= c && a >= c && f <= -e / 2) || (b <= d && (a <= d || f <= -e / 3)))) return -1;
    return 0;
  });
}

Series SignalRuleB(const Series& P, const Series& O, const Series& Q, const Series& R, const Series& S) {
  return signals({P, O, Q, R, S}, 1, 5, [&](int i) {
    const int h = i - 1;
    if (R[h] > Q[h] && S[i] > Q[i] && R[h] < S[i] && O[h] < P[i] && P[i] < P[h] && P[h] < O[i]) return 1;
    if (Q[h] < S[h] && Q[i] < R[i] && S[h] < R[i] && O[h] > P[i] && P[i] > P[h] && P[h] > O[i]) return -1;
    return 0;
  });
}

Series SignalRuleC(const Series& P, const Series& O, const Series& W, const Series& X, const Series& M,
                   const Series& S) {
  return signals({P, S, M, X, O, W}, 1, 4, [&](int i) {
    const int h = i - 1;
    const bool m_up = M[i] > M[h], m_down = M[i]<M[h], s_up = S[i]> S[h], s_down = S[i] < S[h];
    if (X[h] < 0 && X[i] > 0 && O[i] > P[h] && s_up && m_up) return 1.f;
    if (X[h] > 0 && X[i] < 0 && O[i] < P[h] && s_down && m_down) return -1.f;
    if (X[h] > -1 && X[i] > 0 && O[i] >= S[h] && m_up) return 1.f;
    if (X[h] < 1 && X[i] < 0 && O[i] <= M[h] && s_down) return -1.f;
    return W[i];
  });
}

Series SignalRuleD(const Series& C, const Series& B, const Series& W, const Series& G, const Series& H, const Series& A,
                   const Series& J, const Series& K, const Series& L, const Series& U, const Series& V) {
  return signals({C, A, B, W, G, H, J, K, L, U, V}, 1, 2, [&](int i) {
    const int h = i - 1;
    const bool near_v = static_cast<double>(V[i]) - B[i] < H[i], near_u = static_cast<double>(B[i]) - U[i] < G[i];
    if (V[i] >= L[i] && U[i] > K[i] && near_v && B[i] >= J[i] && A[i] > 0) return 1.f;
    if (U[i] <= K[i] && V[i] < L[i] && near_u && A[i] < 0) return -1.f;
    if (U[i] > K[i] && A[i] > 0 && A[h] < 0 && B[i] > C[h] && near_v) return 1.f;
    if (V[i] < L[i] && A[i] < 0 && A[h] > 0 && B[i] < C[h] && near_u) return -1.f;
    return W[i];
  });
}

Series SignalRuleE(const Series& E, const Series& D, const Series& Y, const Series& Z, const Series& W, const Series& M,
                   const Series& T, const Series& U) {
  return signals({E, D, Y, Z, W, M, U, T}, 1, 7, [&](int i) {
    const int h = i - 1;
    if (T[i] > D[h] && M[i] > 0) return 1.f;
    if (T[i] < U[h] && M[i] < 0) return -1.f;
    if (rising(D, h, i) && rising(U, h, i) && rising(E, h, i) && M[i] > 0 && M[h] > 0 && Z[i] > Z[h]) return 1.f;
    if (falling(D, h, i) && falling(U, h, i) && falling(E, h, i) && M[i] < 0 && M[h] < 0 && Y[i] > Y[h]) return -1.f;
    return W[i];
  });
}

Series SignalRuleF(const Series& C, const Series& P, const Series& c4, const Series& c3, const Series& c2,
                   const Series& c1, const Series& p4, const Series& p3, const Series& p2, const Series& p1,
                   const Series& u, const Series& T) {
  return signals({C, P, c4, c3, c2, c1, p4, p3, p2, p1, u, T}, 4, 2, [&](int i) {
    if (u[i] > 0)
      return P[i - 1] <= p1[i] || P[i - 2] <= p2[i] || P[i - 3] <= p3[i] || P[i - 4] <= p4[i] || rising(C, i - 2, i) ||
                     rising(P, i - 2, i) || (T[i] > C[i - 3] && falling(C, i - 3, i - 1) && falling(P, i - 3, i - 1))
                 ? 1
                 : 0;
    if (u[i] < 0)
      return C[i - 1] >= c1[i] || C[i - 2] >= c2[i] || C[i - 3] >= c3[i] || C[i - 4] >= c4[i] || falling(P, i - 2, i) ||
                     falling(C, i - 2, i) || (P[i - 3] > T[i] && rising(P, i - 3, i - 1) && rising(C, i - 3, i - 1))
                 ? -1
                 : 0;
    return 0;
  });
}

}  // namespace TGxCALC
