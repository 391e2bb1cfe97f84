# Sourced by ./run, ./test, bench/run and windows/build: what they need of Debian's packages, and how they build.
set -euo pipefail
cd "$(dirname "${BASH_SOURCE[0]}")"

program_packages=(g++ cmake ninja-build mold qt6-base-dev qt6-translations-l10n
  fonts-noto-cjk fonts-arphic-ukai fonts-liberation)
test_packages=(ccache qt6-base-private-dev libgtest-dev libbenchmark-dev xvfb openbox xdotool procps)

missing_of() {  # PACKAGE...: those that are not installed
  for package; do
    dpkg-query -W -f='${db:Status-Status}' "$package" 2>/dev/null | grep -qx installed || echo "$package"
  done
}

apt_get() {  # ARGUMENT...: it would fail while Debian fetches or installs its updates, as it does after each start
  while "${as_root[@]}" lslocks -n -o PATH | grep -E '^/var/(lib/apt|cache/apt|lib/dpkg)/' >/dev/null; do
    echo "Waiting for another program that updates or installs packages"
    sleep 5
  done
  "${as_root[@]}" env DEBIAN_FRONTEND=noninteractive apt-get -q "$@"
}

install_packages() {  # PACKAGE...
  if ! command -v apt-get >/dev/null; then
    echo "This system has no apt. The build needs what Debian 12 has in these packages: $*"
    return
  fi
  local missing as_root=()
  mapfile -t missing < <(missing_of "$@")
  ((${#missing[@]})) || return 0
  if ((EUID)); then
    if ! command -v sudo >/dev/null; then
      echo "Packages are missing, and only root can install them: apt-get install ${missing[*]}" >&2
      exit 1
    fi
    as_root=(sudo)
  fi
  echo "Installing ${missing[*]}"
  apt_get update
  apt_get install -y --no-install-recommends "${missing[@]}"
}

# build PRESET [--target NAME...]: configures and builds it. In CI a warning is an error. What needs the tests and
# benchmarks says tests=ON; ./run keeps those that are built, and does without where their packages are missing.
build() {
  echo "Building ($1)"
  local all=${tests:-$([[ $(missing_of "${test_packages[@]}") ]] && echo OFF || echo ON)}
  cmake --preset "$1" -DKOVA_TESTS="$all" -DKOVA_WERROR="$([[ ${CI:-} ]] && echo ON || echo OFF)" >/dev/null
  cmake --build --preset "$@"
}
