// How large a picture is, from the beginning of its data.

/** { width, height }; empty for what is neither PNG nor GIF nor JPEG. */
export function pictureSize(data) {
  if (data.subarray(1, 4).toString('latin1') === 'PNG' && data.length > 24) return { width: data.readUInt32BE(16), height: data.readUInt32BE(20) };
  if (data.subarray(0, 4).toString('latin1') === 'GIF8' && data.length > 10) return { width: data.readUInt16LE(6), height: data.readUInt16LE(8) };
  return data.length > 4 && data.readUInt16BE(0) === 0xffd8 ? jpegSize(data) : {};
}

/** The picture's frame says it; segments of other kinds stand before. */
function jpegSize(data) {
  for (let at = 2; at + 9 < data.length && data[at] === 0xff; at += 2 + data.readUInt16BE(at + 2)) {
    const kind = data[at + 1];
    const isFrame = kind >= 0xc0 && kind <= 0xcf && ![0xc4, 0xc8, 0xcc].includes(kind);
    if (isFrame) return { width: data.readUInt16BE(at + 7), height: data.readUInt16BE(at + 5) };
  }
  return {};
}
