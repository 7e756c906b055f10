"""Audits the DXF file FILE with ezdxf, and prints what a receiver sees in its model space.

That is three counts: straight lines, curves, and texts.
"""
import collections
import sys

import ezdxf


def is_speck(entity):
    """What flattening leaves of an upright line."""
    return entity.dxftype() == "LINE" and entity.dxf.start.distance(entity.dxf.end) <= 0.2


def simplest(entities):
    for entity in entities:
        if entity.dxftype() in ("INSERT", "LWPOLYLINE", "POLYLINE"):
            yield from simplest(entity.virtual_entities())
        elif not is_speck(entity):
            yield entity.dxftype()


drawing = ezdxf.readfile(sys.argv[1])
audit = drawing.audit()
if audit.errors or audit.fixes:
    sys.exit("\n".join(entry.message for entry in audit.errors + audit.fixes))
count = collections.Counter(simplest(drawing.modelspace()))
print(count["LINE"], count["ARC"] + count["CIRCLE"] + count["ELLIPSE"], count["TEXT"])
