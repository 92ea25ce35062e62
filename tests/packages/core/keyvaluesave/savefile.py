"""Reads a save file by its format alone: prints its values, and writes them to a second file in other valid forms."""

import hashlib
import struct
import sys

import lz4.block
import msgpack

KINDS = ("bool byte short ushort int uint long ulong float double decimal string time dictionary list").split()


def records(stream):
    while stream:
        chunk, length = struct.unpack_from("<IB", stream)
        digest, size = struct.unpack_from(f"<{length}si", stream, 5)
        data = stream[9 + length :][:size]
        assert hashlib.md5(data).hexdigest() == digest.decode()
        yield chunk, data
        stream = stream[9 + length + size :]


def record(chunk, data):
    digest = hashlib.md5(data).hexdigest().upper().encode()
    return struct.pack("<IB32si", chunk, 32, digest, len(data)) + data


def decompress(data):
    item = msgpack.unpackb(data)
    if not isinstance(item[0], msgpack.ExtType):
        return data
    assert item[0].code == 98
    lengths = msgpack.Unpacker()
    lengths.feed(item[0].data)
    return b"".join(lz4.block.decompress(block, length) for block, length in zip(item[1:], lengths, strict=True))


def compress(data):
    """In three blocks."""
    third = len(data) // 3
    blocks = [data[:third], data[third : 2 * third], data[2 * third :]]
    lengths = b"".join(msgpack.packb(len(block)) for block in blocks)
    return msgpack.packb([msgpack.ExtType(98, lengths), *(lz4.block.compress(block, store_size=False) for block in blocks)])


def show(path, value):
    kind, (content, *_) = value
    if KINDS[kind] == "dictionary":
        for key, entry in content.items():
            show(f"{path}/{key}", entry)
    elif KINDS[kind] == "list":
        for index, entry in enumerate(content):
            show(f"{path}/{index}", entry)
    else:
        text = content.to_unix_nano() if KINDS[kind] == "time" else content
        print(path, KINDS[kind], text)


def main(source, target):
    with open(source, "rb") as file:
        chunks = [(chunk, decompress(data)) for chunk, data in records(file.read())]
    with open(target, "wb") as file:
        for chunk, data in chunks:
            content = msgpack.unpackb(data)
            show(chunk, [KINDS.index("dictionary"), content])
            file.write(record(chunk, compress(msgpack.packb(content))))


main(*sys.argv[1:])
