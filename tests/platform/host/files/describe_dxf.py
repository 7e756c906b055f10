"""Prints what an independent reader finds in a DXF file, a line for each finding and entity."""

import sys

import ezdxf

FIELDS = {
    "LINE": ["start", "end"],
    "CIRCLE": ["center", "radius"],
    "TEXT": ["text"],
    "INSERT": ["name", "insert", "rotation"],
}

sys.stdout.reconfigure(encoding="utf-8")
drawing = ezdxf.readfile(sys.argv[1])
audit = drawing.audit()
for finding in audit.errors + audit.fixes:
    print("audit:", finding.message)

print(drawing.dxfversion, drawing.header["$DWGCODEPAGE"])
for custom in drawing.classes:
    print("class", custom.dxf.name, custom.dxf.cpp_class_name)
for layer in drawing.layers:
    if layer.dxf.name != "Defpoints":  # The reader's own.
        print("layer", layer.dxf.name, layer.dxf.color)
for view in drawing.views:
    print("view", view.dxf.name, view.dxf.target, view.dxf.direction, view.dxf.front_clipping)
for ucs in drawing.ucs:
    print("ucs", ucs.dxf.name, ucs.dxf.origin, ucs.dxf.xaxis)
for block in drawing.blocks:
    for entity in block:
        kind = entity.dxftype()
        if kind in FIELDS:
            values = [entity.dxf.layer] + [getattr(entity.dxf, name) for name in FIELDS[kind]]
        else:
            values = []
        if entity.has_xdata("APP"):
            values += [tag.value for tag in entity.get_xdata("APP")]
        print(block.name, kind, *values)
