#!/usr/bin/env bash
# Tries what windows/build has made, under Wine: the tests of the folders without windows, and the program out of the zip.
# All as on a Taiwanese Windows: its code page is 950, and the user has a Chinese name.
source "$(dirname "$0")/../setup.sh"
install_packages wine wine64 unzip locales
tests=ON
build=$PWD/build/windows
mkdir -p "$build/locales"
localedef -i zh_TW -f UTF-8 "$build/locales/zh_TW.UTF-8"
export LOCPATH=$build/locales TAIWAN=zh_TW.UTF-8 USER=王小明
export LC_ALL=$TAIWAN 2>/dev/null  # which this shell itself does not find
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
# The tests' own calls of the file system take no Chinese folder. The program does, see below.
for name in TEMP TMP; do DISPLAY='' wine reg add 'HKCU\Environment' /f /v $name /d 'C:\temp' >/dev/null; done
rm -rf "$WINEPREFIX/drive_c/temp"
ln -s "$files" "$WINEPREFIX/drive_c/temp"
mkdir -p "$WINEPREFIX/dosdevices/unc/localhost"  # where each drive is a share, as on Windows
ln -sfn ../../../drive_c "$WINEPREFIX/dosdevices/unc/localhost/C\$"

folders=(foundation records indicators screening feed security_calc calc_manager data_engine application sample)
build windows --target "${folders[@]/%/_test}"
cp "$build"/kova-for-windows/program/lib*.dll "$build/tests"
DISPLAY='' ctest --preset windows -j "$(nproc)"
wineserver -k || true  # it goes on without a screen

# In a folder such as people have. For first_run.sh there is a sample that lasts as long as the program, and for which a
# signal is the end of the user's session.
place="$files/看盤 資料"
unzip -q build/kova-for-windows.zip -d "$place"
# Without the flag for UTF-8, Windows takes a name for one in its own code page.
perl -0777 -ne 'while (/PK\x01\x02.{4}(..).{18}(..).{16}/sg) {
  my ($flags, $name) = (unpack("v", $1), substr($_, pos, unpack("v", $2)));
  die "A name in the zip lacks its flag: $name\n" if !($flags & 0x800) && $name =~ /[^ -~]/;
}' build/kova-for-windows.zip
cat >"$files/sample" <<'END'
#!/usr/bin/env bash
export LC_ALL=$TAIWAN FONTCONFIG_FILE=$NO_FONTS  # else Wine would lend the program the fonts of this machine
trap 'wineboot -e' TERM
cd "$2" && mkdir -p sample-data && ln -sfn "$2/sample-data" "$1"
wine 範例市場.exe || exit
wineserver -w &
while kill -0 $! 2>/dev/null; do wait $!; done
END
chmod +x "$files/sample"
tests/support/on_screen.sh tests/shell/whole/first_run.sh "$files/sample" "$place/kova-for-windows"

# The task bar starts the program in its own folder. It has to come up where the data are.
mkdir "$place/STKDATA"
tests/support/on_screen.sh timeout 300 bash -c '
  (cd "$0/kova-for-windows/program" && wine kova.exe) &
  until [[ -e $0/KOVA.PRA ]]; do sleep 0.2; done' "$place"
echo "The program and its tests run under Wine."
