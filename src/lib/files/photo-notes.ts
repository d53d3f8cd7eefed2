/** Marks in a JPEG: its start, notes of the camera and of the press, and the picture itself. */
const [start, cameraNotes, pressNotes, picture] = [0xffd8, 0xffe1, 0xffed, 0xffda];

/**
 * A photo without the notes that its camera has written into the file: they tell where it was taken to everybody who gets it. Only which side
 * is up stays. Any other file is returned as it is.
 */
export async function withoutNotes(file: Blob): Promise<Blob> {
  const first = new DataView(await file.slice(0, 2).arrayBuffer()); // A film may be larger than a phone's memory.
  if (first.byteLength < 2 || first.getUint16(0) !== start) return file;
  const bytes = new DataView(await file.arrayBuffer());
  const kept: BlobPart[] = [file.slice(0, 2)];
  for (let at = 2; at + 4 <= bytes.byteLength;) {
    const mark = bytes.getUint16(at);
    if (mark === picture) return new Blob([...kept, file.slice(at)], { type: file.type });
    const isFilling = mark <= 0xff00 || mark === 0xffff; // Whoever draws the picture skips it, too.
    const end = isFilling ? at + 1 : Math.min(at + 2 + bytes.getUint16(at + 2), bytes.byteLength);
    if (mark === cameraNotes) kept.push(...sideUpIn(new DataView(bytes.buffer, at, end - at)));
    else if (!isFilling && mark !== pressNotes) kept.push(file.slice(at, end));
    at = end;
  }
  return file; // It breaks off before its picture.
}

/** Camera notes that hold nothing but which side is up, if the given ones say so of the picture, and not of the small one in them. */
function sideUpIn(notes: DataView): BlobPart[] {
  if (notes.byteLength < 18 || notes.getUint32(4) !== 0x45786966) return []; // "Exif"
  const isLittleEndian = notes.getUint16(10) === 0x4949;
  const list = 10 + notes.getUint32(14, isLittleEndian);
  const count = list + 2 <= notes.byteLength ? notes.getUint16(list, isLittleEndian) : 0;
  for (let at = list + 2; at < list + 2 + 12 * count && at + 12 <= notes.byteLength; at += 12) {
    if (notes.getUint16(at, isLittleEndian) !== 0x0112) continue;
    const side = notes.getUint16(at + 8, isLittleEndian);
    const entry = 'Exif\0\0MM\0*\0\0\0\b\0\x01\x01\x12\0\x03\0\0\0\x01\0';
    return [Uint8Array.of(0xff, 0xe1, 0, 34), entry, Uint8Array.of(side, 0, 0, 0, 0, 0, 0)];
  }
  return [];
}
