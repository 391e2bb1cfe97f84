#!/usr/bin/env bash
# first_run.sh KOVA_SAMPLE KOVA, inside on_screen.sh: the real program with the sample's hosts, by mouse and keys. Held
# keys, double-clicks and what is typed ahead do what they are meant for. It connects, prices move, it ends in order,
# starts again with the same windows, and saves them at a signal too.
set -u
sample=$1 program=$2
home=$(mktemp -d)
folder=$home/data
export XDG_CONFIG_HOME=$home TMPDIR=$home
export LC_ALL=C.UTF-8  # in a plain system's locale the title that xdotool looks for has lost its Chinese
trap 'pkill -P "$run"; kill $(jobs -p) 2>/dev/null; rm -rf "$home"' EXIT

fail() {
  echo "FAILED: $*"
  iconv -c -f BIG5 "$folder/EXCEPT.ERR"
  exit 1
}
soon() {  # waits until the command succeeds; five minutes are for a machine that does much else
  local end=$((SECONDS + 300))
  until "$@"; do
    ((SECONDS < end)) || return 1
    sleep 0.2
  done
}
press() {  # KEY...: as a finger does. Wine loses most shorter ones.
  local key
  for key; do xdotool keydown "$key" sleep 0.1 keyup "$key"; done
}
main_window() { window=$(xdotool search --onlyvisible --name '^青雲帆' 2>/dev/null | tail -1) && [[ $window ]]; }
is_active() { main_window && [[ $(xdotool getactivewindow 2>/dev/null) == "$window" ]]; }
asks() { active=$(xdotool getactivewindow 2>/dev/null) && [[ $(xdotool getwindowname "$active") == "$1" ]]; }  # TITLE
has_ended() { ! kill -0 "$run" 2>/dev/null; }
quotes() {  # the lines of the screen on which the rows of the quote list are, without its clock
  tail -c $((1280 * 4 * 680)) "$SCREEN_FOLDER/Xvfb_screen0" | head -c $((1280 * 4 * 400)) | cksum
}
has_moved() { [[ $(quotes) != "$before" ]]; }
stands_still() { before=$(quotes) && sleep 2 && ! has_moved; }

start() {
  "$sample" "$folder" "$program" >/dev/null &
  run=$!
  soon is_active || fail "no window"
  soon stands_still || fail "the screen does not come to rest"
}
finish() {
  xdotool mousemove 1268 10 click 1  # the corner of its frame
  soon asks 確認 || fail "it did not ask before ending"
  click "$active" 146 80  # a key could come before Wine gives the question the focus
  soon has_ended || fail "it does not end"
  wait "$run" || fail "it ended with $?"
}
windows=$folder/KOVAFILE/USER/PARAMS/SCR000  # the program saves it every few seconds, but not while it asks something
layout() { grep -a '^CHILD' "$windows" | cut -d= -f2 | cut -d, -f1-8 | sort; }
shows() { grep -aq "^CHILD.=1,$1," "$windows"; }  # SCREEN

click() { xdotool mousemove --window "$1" "$2" "$3" click --repeat "${4:-1}" --delay 80 1; }
members() { wc -l <"$folder/KOVAFILE/USER/GROUP/U00000.TXT"; }
has_table() { compgen -G "$folder/KOVATEMP/*/F010400/*/*" >/dev/null; }
has_lost_one() { (($(members) == all - 1)); }

start
eval "$(xdotool getwindowgeometry --shell "$window")"
all=$(members)
click "$window" $((WIDTH * 3 / 4)) $((HEIGHT / 3))
press alt
xdotool keydown Delete sleep 1.5 keyup Delete
soon has_lost_one || fail "Delete does not reach the list after a touch of Alt, or deletes on while it is held"
click "$window" $((WIDTH / 2 + 40)) 68
soon asks 設定股票群組 || fail "no choice of watch lists"
click "$active" 100 96 2  # its third line
soon shows '11000,.*,999999' || fail "a double-click does not choose a watch list"
click "$window" $((WIDTH / 2 + 25)) $((HEIGHT - 20)) 2  # the connection state
for _ in 1 2 3; do
  before=$(quotes)
  soon has_moved || fail "no price moves"
done
is_active || fail "the second click takes the connection back"
click "$window" $((WIDTH / 4)) $((HEIGHT / 2))
busy=$(xdotool getwindowpid "$window")
kill -STOP "$busy"
press $(yes 0 | head -n 20)
kill -CONT "$busy"
soon asks 選擇股票 || fail "a digit does not ask for a stock"
press $(yes BackSpace | head -n 15) Return
soon shows '10800,.*,00000' || fail "a doubled digit is lost when it is typed while the program is busy"
press 4 0 1 Return  # the table of chips
soon asks 籌碼分析總表 || fail "no question about the table's days"
click "$active" 66 195
soon has_table || fail "no table"
press Escape
click "$window" $((WIDTH * 3 / 4)) $((HEIGHT / 2))
press F5
soon shows 11101 || fail "no day of the stock"
finish
first=$(layout)
[[ $first == *,10800,* ]] || fail "the windows were not saved: $first"

start
finish
[[ $(layout) == "$first" ]] || fail "the windows were $first, and are $(layout)"

start
press F4
soon has_moved || fail "F4 shows nothing else"
kill "$run"  # as at a logout, or by Ctrl+C
soon has_ended || fail "it does not end at a signal"
[[ $(layout) == *,11102,* ]] || fail "a signal has cost the last change: $(layout)"
iconv -c -f BIG5 "$folder/EXCEPT.ERR" | grep -v 'kova\(.exe\)\?:\|ToDCodeThrd.Create' | grep '[^[:space:]]' && fail "errors were logged"
exit 0
