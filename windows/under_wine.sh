#!/usr/bin/env bash
# Tries what windows/build has made, under Wine: the tests of the folders without windows, and the program out of the zip.
source "$(dirname "$0")/../setup.sh"
install_packages wine wine64 unzip
tests=ON
build=$PWD/build/windows
export LC_ALL=C.UTF-8
# Without a debugger: it fails where there are no fonts, and is started again for that, without end.
export WINEPREFIX=$build/wine WINEDEBUG=-all WINEDLLOVERRIDES='mscoree,mshtml,winedbg.exe='
export NO_FONTS=$build/no_fonts.conf
echo '<fontconfig/>' >"$NO_FONTS"
files=$(mktemp -d -p /dev/shm)  # most tests begin by saving a whole market
trap 'wineserver -k || true; rm -rf "$files"' EXIT
if [[ ! -e $WINEPREFIX ]]; then
  mkdir -p "$build/home"  # Wine links the user's folders to the real ones
  HOME=$build/home DISPLAY='' wineboot -i 2>/dev/null
fi
temp=$(echo "$WINEPREFIX"/drive_c/users/*/Temp)
rm -rf "$temp"
ln -s "$files" "$temp"

folders=(foundation records indicators screening feed security_calc calc_manager data_engine application sample)
build windows --target "${folders[@]/%/_test}"
cp "$build"/kova-for-windows/program/lib*.dll "$build/tests"
DISPLAY='' ctest --preset windows -j "$(nproc)"
wineserver -k || true  # it goes on without a screen

# In a folder such as people have. For first_run.sh there is a sample that lasts as long as the program, and for which a
# signal is the end of the user's session.
place="$files/看盤 資料"
unzip -q build/kova-for-windows.zip -d "$place"
cat >"$files/sample" <<'END'
#!/usr/bin/env bash
export FONTCONFIG_FILE=$NO_FONTS  # else Wine would lend the program the fonts of this machine
trap 'wineboot -e' TERM
cd "$2" && mkdir -p sample-data && ln -sfn "$2/sample-data" "$1"
wine 範例市場.exe || exit
wineserver -w &
while kill -0 $! 2>/dev/null; do wait $!; done
END
chmod +x "$files/sample"
tests/support/on_screen.sh tests/shell/whole/first_run.sh "$files/sample" "$place/kova-for-windows"
echo "The program and its tests run under Wine."
