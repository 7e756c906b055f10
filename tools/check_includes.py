#!/usr/bin/env python3
"""Fails on an include that runs against the order of the rooms, or is not by full path."""

import re
import sys
from pathlib import Path

ROOT = Path(__file__).resolve().parent.parent

# From the ground floor up: a room includes only itself and the rooms before it.
ROOMS = [
    "platform/windows",
    "platform/host",
    "platform/architecture",
    "platform/records",
    "platform/libraries",
    "platform/siblings",
    "store",
    "drawing",
    "gs",
    "project",
    "parts",
    "pathway",
    "annotations",
    "editing",
    "sections",
    "shell",
    "api",
    "connect",
]

# Shared libraries of their own: they bind the main module by name and include none of it.
DELIVERABLES = ["loader", "cleanup", "aec"]
PLATFORM = ROOMS[: ROOMS.index("store")]
# But for the header of an interface that one of them implements.
CONTRACTS = {("aec", "drawing/modules/aec_collision.h")}

INCLUDE = re.compile(r'\s*#\s*include\s+"([^"]+)"')


def room_of(path):
    return next((room for room in ROOMS + DELIVERABLES if path.startswith(room + "/")), None)


def may_include(room, other):
    if room in DELIVERABLES:
        return other == room or other in PLATFORM
    return other in ROOMS[: ROOMS.index(room) + 1]


def fault_of(room, header):
    if not (ROOT / header).is_file():
        return "is not a full path from the root"
    if not may_include(room, room_of(header)) and (room, header) not in CONTRACTS:
        return f"lies in a room that {room}/ must not know"
    if "/internal/" in header and header.startswith("platform/") and room not in PLATFORM:
        return "is not a public header of the platform"
    return None


def faults_in(file):
    path = file.relative_to(ROOT).as_posix()
    for number, line in enumerate(file.read_text(encoding="utf-8").splitlines(), start=1):
        include = INCLUDE.match(line)
        fault = include and fault_of(room_of(path), include[1])
        if fault:
            yield f'{path}:{number}: "{include[1]}" {fault}'


def main():
    files = {
        file
        for room in ROOMS + DELIVERABLES
        for pattern in ("*.h", "*.cpp")
        for file in (ROOT / room).rglob(pattern)
    }
    faults = [fault for file in sorted(files) for fault in faults_in(file)]
    for fault in faults:
        print(fault, file=sys.stderr)
    return 1 if faults else 0


if __name__ == "__main__":
    sys.exit(main())
