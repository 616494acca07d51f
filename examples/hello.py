#!/usr/bin/env python3
"""hello.c in Python. The header tells ctypes all that it needs:  hello.py FOLDER"""
import ctypes
import re
import sys
from pathlib import Path

TYPES = {"void": None, "int32_t": ctypes.c_int32, "TyxColor": ctypes.c_uint32, "double": ctypes.c_double}


def load(folder):
    def type_of(name):
        return TYPES.get(name, ctypes.c_void_p)

    library = ctypes.CDLL(str(folder / "lib/libtyxp3250.so"))
    header = (folder / "include/tyx.h").read_text()
    for result, name, parameters in re.findall(r"^(\w+) (Tyx\w+)\(([^)]*)\);", header, re.MULTILINE):
        function = getattr(library, name)
        function.restype = type_of(result)
        function.argtypes = [type_of(p.split()[-2]) for p in parameters.split(",") if p != "void"]
    return library


tyx = load(Path(sys.argv[1]))
doc = tyx.TyxOpenDoc(None, b"Hello", 0)
tyx.TyxSetCompression(doc, 0)
tyx.TyxSetFont(doc, b"Helvetica", 12)
tyx.TyxSetPen(doc, 0.05, 0, 0x0000FF)
tyx.TyxBox(doc, 2, 2, 8, 4)
bottom = tyx.TyxPrint(doc, 2, 5, "Bonjour".encode("cp1252"))
tyx.TyxPageBreak(doc)
tyx.TyxLine(doc, 2, 2, 10, 2)
if not tyx.TyxWriteDoc(doc, b"hello.pdf"):
    sys.exit(f"hello.pdf: error {tyx.TyxGetLastError(doc)}")
print(f"hello.pdf: the text ends at {bottom:.3f} cm")
tyx.TyxCloseDoc(doc)
