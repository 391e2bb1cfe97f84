# Sourced by ./run, ./test and windows/build: installs what this Debian lacks of what the build, the program and the
# tests need.
set -euo pipefail
cd "$(dirname "${BASH_SOURCE[0]}")"

# install_packages PACKAGE...: those that are missing.
install_packages() {
  local package missing=() as_root=()
  for package; do
    dpkg-query -W -f='${db:Status-Status}' "$package" 2>/dev/null | grep -qx installed || missing+=("$package")
  done
  ((${#missing[@]})) || return 0
  echo "Installing ${missing[*]}"
  ((EUID == 0)) || as_root=(sudo)
  "${as_root[@]}" apt-get update -q
  "${as_root[@]}" env DEBIAN_FRONTEND=noninteractive apt-get install -y -q --no-install-recommends "${missing[@]}"
}
install_packages g++ cmake ninja-build ccache mold pkg-config libgtest-dev libbenchmark-dev \
  qt6-base-dev qt6-base-private-dev qt6-translations-l10n fonts-noto-cjk fonts-arphic-ukai fonts-liberation \
  xvfb openbox xdotool procps

# build PRESET [--target NAME]: configures and builds it. In CI a warning is an error.
build() {
  echo "Building ($1)"
  cmake --preset "$1" -DKOVA_WERROR="$([[ ${CI:-} ]] && echo ON || echo OFF)" >/dev/null
  cmake --build --preset "$@"
}
