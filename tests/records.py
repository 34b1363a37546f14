"""Reads what the engine exports, as docs/exports.md describes it."""
import struct
from pathlib import Path
from types import SimpleNamespace

import numpy


def _text(field):
    return field.rstrip(b"\0").decode("latin-1")


def _named(names, values):
    return SimpleNamespace(**dict(zip(names.split(), values, strict=True)))


def read_capture(data):
    """`pixels` are by row, column and perhaps colour, in the order in which they are stored."""
    made = _named("rows columns samples bits_allocated bits_stored planar signed smallest largest kind photometric "
                  "row_spacing column_spacing orientation count", struct.unpack_from("<10i72s2d24si", data))
    made.photometric, made.orientation = _text(made.photometric), _text(made.orientation)
    end = 156 + 136 * made.count
    made.ids = [(_text(sop_class), _text(instance), index)
                for sop_class, instance, index in struct.iter_unpack("<65s65s2xi", data[156:end])]
    samples = numpy.frombuffer(data[end:], f"<u{made.bits_allocated // 8}").astype(int)
    if made.samples == 1:
        made.pixels = samples.reshape(made.rows, made.columns)
    elif made.planar:
        made.pixels = numpy.moveaxis(samples.reshape(3, made.rows, made.columns), 0, 2)
    else:
        made.pixels = samples.reshape(made.rows, made.columns, 3)
    return made


def _lists(data):
    """What each of the lists holds that stand one behind the other."""
    while data:
        end = 4 + struct.unpack_from("<i", data)[0]
        assert end <= len(data)
        yield data[4:end]
        data = data[end:]


def _sets(data):
    return [texts.decode("utf-16-le").split("\0")[:-1] for texts in _lists(data)]


def read_print_record(path):
    data = Path(path).read_bytes()
    texts = next(_lists(data[112:]))
    made = read_capture(data[116 + len(texts):])
    made.width, made.centre, *areas, made.lossy, made.sharpened = struct.unpack_from("<8x2d16x8d2i", data)
    made.cell, made.visible = tuple(areas[:4]), tuple(areas[4:])
    handlers, own = _lists(texts)
    made.handlers = [_sets(handler) for handler in _lists(handlers)]
    made.letters, [made.measurements] = _sets(own)
    return made


def read_slice(path):
    data = Path(path).read_bytes()
    made = _named("rows columns samples bits_allocated bits_stored high_bit signed", struct.unpack_from("<6H2xH", data))
    photometric, rest = data[16:].split(b"\0", 1)
    made.photometric = _text(photometric)
    made.position, made.right, made.down = numpy.frombuffer(rest[:72], "<f8").reshape(3, 3)
    made.column_spacing, made.row_spacing, made.thickness, made.offset = struct.unpack_from("<4d", rest, 72)
    made.first, made.count, made.width, made.centre, size = struct.unpack_from("<2i2dI", rest, 104)
    assert len(rest) == 132 + size
    made.pixels = numpy.frombuffer(rest[132:], "<i2" if made.signed else "<u2").reshape(made.rows, made.columns)
    return made


def read_snapshot(data):
    """The thickness, and three pictures. The last two have `pixel_size`, the `ends` of their line, and `ranges`."""
    thickness, *pixel_sizes = struct.unpack_from("<3d", data)
    pictures, at = [], 24
    for pixel_size in None, *pixel_sizes:
        made = _named("plane height width", struct.unpack_from("<3i", data, at))
        shape = made.height, made.width, 3
        made.pixels = numpy.frombuffer(data, numpy.uint8, numpy.prod(shape), at + 12).reshape(shape).astype(int)
        at += 12 + made.pixels.size
        if pixel_size:
            line = numpy.frombuffer(data, "<f8", 6, at).reshape(3, 2)
            made.pixel_size, made.ends, made.ranges = pixel_size, line[:2], line[2]
            at += 48
        pictures.append(made)
    assert at == len(data)
    return thickness, pictures


def read_job(folder, read):
    """The records by their names, and the status as (name, text)."""
    paths = sorted(Path(folder).iterdir())
    [status] = [path for path in paths if path.name in ("success", "cancel", "error")]
    return {path.name: read(path) for path in paths if path != status}, (status.name, status.read_text())
