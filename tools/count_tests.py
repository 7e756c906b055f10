#!/usr/bin/env python3
"""Sums up the results that the test programs left in a folder. Fails unless tests ran and passed.

A program that crashed leaves no results; CTest reports it, with the report of the sanitizer.
"""

import json
import sys
from pathlib import Path


def tests_in(folder):
    for file in sorted(folder.glob("*.json")):
        for suite in json.loads(file.read_text(errors="replace"), strict=False)["testsuites"]:
            for test in suite["testsuite"]:
                if test["status"] == "RUN":
                    yield f'{file.name.split(".")[0]}: {suite["name"]}.{test["name"]}', test


def main():
    tests = list(tests_in(Path(sys.argv[1])))
    failed = [name for name, test in tests if "failures" in test]
    skipped = [name for name, test in tests if test["result"] == "SKIPPED"]
    for name in failed:
        print("FAILED", name)
    passed = len(tests) - len(failed) - len(skipped)
    print(f"{passed} passed, {len(failed)} failed, {len(skipped)} skipped")
    return 1 if failed or not passed else 0


if __name__ == "__main__":
    sys.exit(main())
