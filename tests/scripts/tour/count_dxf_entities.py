"""Audits the DXF file FILE with ezdxf. Succeeds when its model space has COUNT entities of TYPE."""
import sys

import ezdxf

path, wanted, count = sys.argv[1:]
drawing = ezdxf.readfile(path)
audit = drawing.audit()
faults = [entry.message for entry in audit.errors + audit.fixes]

found = sum(entity.dxftype() == wanted for entity in drawing.modelspace())
if found != int(count):
    faults.append(f"{found} of {wanted}, not {count}")
sys.exit("\n".join(faults) or None)
