type Size = [width: number, height: number];

/** A picture's size in pixels, as its first bytes tell it. Nothing where they do not, or where the content is cut off. */
export function sizeOfPicture(kind: string, content: Buffer) {
  const head = Buffer.concat([content.subarray(0, 30), Buffer.alloc(30)]);
  const [width = 0, height = 0] = readers[kind]?.(head, content) ?? [];
  return width > 0 && height > 0 ? { width, height } : undefined;
}

const readers: { [kind: string]: (head: Buffer, content: Buffer) => Size | undefined } = {
  png: head => [head.readUInt32BE(16), head.readUInt32BE(20)],
  gif: head => [head.readUInt16LE(6), head.readUInt16LE(8)],
  webp: head => webpChunks[head.toString('latin1', 12, 16)]?.(head),
  jpg: (_, content) => sizeInFrame(content),

  svg(_, content) {
    const tag = /<svg[^>]*>/.exec(content.toString('utf8', 0, 4000))?.[0] ?? '';
    // Taken apart by one pattern, a box of a thousand commas would keep the server busy for hours.
    const [, , ...box] = /\sviewBox=["']\s*([^"']*)/.exec(tag)?.[1]?.split(/[\s,]+/, 4) ?? [];
    const given = ['width', 'height'].map(side => new RegExp(`\\s${side}=["']([\\d.]+)(px)?["']`).exec(tag)?.[1]);
    return (given.every(Boolean) ? given : box).map(Number) as Size;
  },
};

const webpChunks: { [name: string]: (head: Buffer) => Size } = {
  'VP8 ': head => [head.readUInt16LE(26) & 0x3fff, head.readUInt16LE(28) & 0x3fff],
  VP8L: head => [(head.readUInt32LE(21) & 0x3fff) + 1, ((head.readUInt32LE(21) >> 14) & 0x3fff) + 1],
  VP8X: head => [head.readUIntLE(24, 3) + 1, head.readUIntLE(27, 3) + 1],
};

/** A JPEG is a row of segments, each with its length. The size stands in the one that begins a frame. */
function sizeInFrame(content: Buffer): Size | undefined {
  for (let at = 2; at + 9 <= content.length; at += 2 + content.readUInt16BE(at + 2)) {
    const mark = content[at + 1]!;
    const beginsFrame = mark >= 0xc0 && mark <= 0xcf && ![0xc4, 0xc8, 0xcc].includes(mark);
    if (beginsFrame) return [content.readUInt16BE(at + 7), content.readUInt16BE(at + 5)];
  }
}
