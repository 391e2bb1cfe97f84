#!/usr/bin/env bash
# on_screen.sh PROGRAM: runs a test program on an X server of its own with a window manager. Focus, stacking and real
# window sizes are not the same offscreen.
set -u
# The leak check itself crashes now and then on the thread storage of the display's libraries. Leaks are looked for offscreen.
export ASAN_OPTIONS=${ASAN_OPTIONS:+$ASAN_OPTIONS:}detect_leaks=0
export SCREEN_FOLDER  # there the file Xvfb_screen0 holds what is on the screen
SCREEN_FOLDER=$(mktemp -d)
exec 3< <(exec Xvfb -displayfd 1 -screen 0 1280x800x24 -fbdir "$SCREEN_FOLDER" 2>/dev/null)
server=$!
read -r -t 300 number <&3 || exit 1
export DISPLAY=:$number QT_QPA_PLATFORM=xcb
exec 4< <(exec openbox --startup echo 2>/dev/null)
manager=$!
trap 'kill $manager $server; rm -rf "$SCREEN_FOLDER"' EXIT
read -r -t 300 <&4 || exit 1  # a window that is older than its manager gets no focus
"$@"
