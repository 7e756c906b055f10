"""Reads FOLDER/all.dxf with ezdxf and holds its entities against the boxes in FOLDER/boxes.txt."""
import sys
from pathlib import Path

import ezdxf
from ezdxf import bbox
from ezdxf.math import BoundingBox, Vec3

# Their boxes depend on a font or a thickness, which ezdxf measures in its own way or not at all.
UNMEASURED = {"text", "reference", "polyline", "frame"}


def box_of(entity):
    if entity.dxftype() == "INSERT":
        cells = entity.multi_insert()
        return bbox.extents(part for cell in cells for part in cell.virtual_entities())
    if entity.dxftype() == "POLYLINE":
        return BoundingBox(v.dxf.location for v in entity.vertices if not v.is_face_record)
    return bbox.extents([entity])


folder = Path(sys.argv[1])
drawing = ezdxf.readfile(folder / "all.dxf")
audit = drawing.audit()
faults = [entry.message for entry in audit.errors + audit.fixes]

entities = {}
for line in (folder / "boxes.txt").read_text().splitlines():
    name, handle, *numbers = line.split()
    entities[name] = drawing.entitydb[handle]
    if name not in UNMEASURED:
        low, high = Vec3(*map(float, numbers[:3])), Vec3(*map(float, numbers[3:]))
        box = box_of(entities[name])
        if box.extmin.distance(low) > 0.5 or box.extmax.distance(high) > 0.5:
            faults.append(f"{name} lies in {box}, not between {low} and {high}")

text, polyline, reference = entities["text"], entities["polyline"], entities["reference"]
facts = {
    "text": text.dxf.text == "Tuloilma ä" and text.is_backward and text.dxf.valign == 3,
    "text anchor": text.ocs().to_wcs(text.dxf.align_point).isclose((30, 10, 3)),
    "polyline": polyline.closed and [b for (b,) in polyline.get_points("b")] == [0, 0.5, -0.3, 0],
    "reference": reference.ocs().to_wcs(reference.dxf.insert).isclose((10, 20, 30)),
    "attribute": reference.get_attrib_text("SIZE") == "250",
    "faces": len(list(entities["polyface"].faces())) == 2,
}
faults += [f"{name} is wrong" for name, holds in facts.items() if not holds]
sys.exit("\n".join(faults) or None)
