/** Marks in a JPEG: its start, notes of the camera and of the press, and the picture itself. */
const [start, cameraNotes, pressNotes, picture] = [0xffd8, 0xffe1, 0xffed, 0xffda];

/**
 * A photo without the notes that its camera has written into the file: they tell where it was taken to everybody who gets it. Only which side
 * is up stays. Any other file is returned as it is.
 */
export async function withoutNotes(file: Blob): Promise<Blob> {
  const bytes = new DataView(await file.arrayBuffer());
  if (bytes.byteLength < 4 || bytes.getUint16(0) !== start) return file;
  const kept: BlobPart[] = [file.slice(0, 2)];
  for (let at = 2; at + 4 <= bytes.byteLength;) {
    const mark = bytes.getUint16(at);
    if (mark === picture) return new Blob([...kept, file.slice(at)], { type: file.type });
    const end = Math.min(at + 2 + bytes.getUint16(at + 2), bytes.byteLength);
    if (mark === cameraNotes) kept.push(...sideUpIn(new DataView(bytes.buffer, at, end - at)));
    else if (mark !== pressNotes) kept.push(file.slice(at, end));
    at = end;
  }
  return file; // It breaks off before its picture.
}

/** Camera notes that hold nothing but which side is up, if the given ones say so. */
function sideUpIn(notes: DataView): BlobPart[] {
  const isLittleEndian = notes.byteLength > 12 && notes.getUint16(10) === 0x4949;
  for (let at = 18; at + 10 <= notes.byteLength; at++) {
    if (notes.getUint16(at, isLittleEndian) !== 0x0112 || notes.getUint16(at + 2, isLittleEndian) !== 3) continue;
    const side = notes.getUint16(at + 8, isLittleEndian);
    const entry = 'Exif\0\0MM\0*\0\0\0\b\0\x01\x01\x12\0\x03\0\0\0\x01\0';
    return [Uint8Array.of(0xff, 0xe1, 0, 34), entry, Uint8Array.of(side, 0, 0, 0, 0, 0, 0)];
  }
  return [];
}
