#!/usr/bin/env bash
# Tries what windows/build has made, under Wine: the tests of the folders without windows, and the program out of the zip.
source "$(dirname "$0")/../setup.sh"
install_packages wine wine64 unzip
build=$PWD/build/windows
export WINEPREFIX=$build/wine WINEDEBUG=-all WINEDLLOVERRIDES='mscoree,mshtml='
export FONTCONFIG_FILE=$build/no_fonts.conf  # else Wine would lend the program the fonts of this machine
echo '<fontconfig/>' >"$FONTCONFIG_FILE"
files=$(mktemp -d -p /dev/shm)  # most tests begin by saving a whole market
trap 'wineserver -k; rm -rf "$files"' EXIT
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
wineserver -k  # it goes on without a screen

# In a folder such as people have. The sample's first_run.sh takes a program that lasts as long as the sample does.
place="$files/看盤 資料"
unzip -q build/kova-for-windows.zip -d "$place"
cat >"$files/sample" <<'END'
#!/usr/bin/env bash
cd "$2" && mkdir -p sample-data && ln -sfn "$2/sample-data" "$1"
wine 範例市場.exe && wineserver -w
END
chmod +x "$files/sample"
tests/support/on_screen.sh tests/shell/whole/first_run.sh "$files/sample" "$place/kova-for-windows"
echo "The program and its tests run under Wine."
