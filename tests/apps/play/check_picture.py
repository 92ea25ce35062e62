#!/usr/bin/env python3
"""Reads a picture that the player has shared as a friend's phone would, with nothing of the game's own, and checks that
it shows the scene: the sky, the turf and the plate with the player's name.

Usage: check_picture.py FILE
"""
import struct
import sys
import zlib


def read_png(data):
    """The rows from the top down, each a list of pixels."""
    assert data[:8] == b"\x89PNG\r\n\x1a\n", "no PNG file"
    place, packed, header = 8, b"", None
    while place < len(data):
        length, kind = struct.unpack(">I4s", data[place:place + 8])
        content = data[place + 8:place + 8 + length]
        (check,) = struct.unpack(">I", data[place + 8 + length:place + 12 + length])
        assert check == zlib.crc32(kind + content), f"{kind} is damaged"
        header = content if kind == b"IHDR" else header
        packed += content if kind == b"IDAT" else b""
        place += 12 + length
    width, height, depth, colours, *_, interlaced = struct.unpack(">IIBBBBB", header)
    assert (depth, interlaced) == (8, 0) and colours in (2, 6)
    size = 3 if colours == 2 else 4

    raw = zlib.decompress(packed)
    rows, above = [], bytearray(width * size)
    for y in range(height):
        start = y * (width * size + 1)
        row = bytearray(raw[start + 1:start + 1 + width * size])
        for i in range(len(row)):
            left = row[i - size] if i >= size else 0
            corner = above[i - size] if i >= size else 0
            guess = left + above[i] - corner
            nearest = min((left, above[i], corner), key=lambda value: abs(guess - value))
            row[i] = (row[i] + (0, left, above[i], (left + above[i]) // 2, nearest)[raw[start]]) % 256
        rows.append([tuple(row[i:i + size]) for i in range(0, len(row), size)])
        above = row
    return rows


rows = read_png(open(sys.argv[1], "rb").read())
height, width = len(rows), len(rows[0])
assert (width, height) == (800, 1200), (width, height)
assert all(pixel[3:] in ((), (255,)) for row in rows for pixel in row), "something shines through"


def share_of(top, bottom, is_wanted):
    pixels = [pixel for row in rows[int(top * height):int(bottom * height)] for pixel in row]
    return sum(map(is_wanted, pixels)) / len(pixels)


sky = share_of(0, 0.2, lambda p: p[2] > p[0] + 60)
turf = share_of(0.72, 1, lambda p: p[1] > p[0] + 40 and p[1] > p[2] + 40)
name = share_of(0.8, 0.87, lambda p: p[0] > p[1] > p[2] + 60)
assert sky > 0.6 and turf > 0.4 and name > 0.3, f"sky {sky:.2f}, turf {turf:.2f}, name {name:.2f}"
