import { deflateSync } from 'node:zlib';

/** A transparent PNG that claims to be a square of this side, with its lines as they would be before packing. */
export function pngOf(side: number, lines = Buffer.alloc((side * 4 + 1) * side)) {
  const header = Buffer.from([0, 0, 0, 0, 0, 0, 0, 0, 8, 6, 0, 0, 0]);
  header.writeUInt32BE(side, 0);
  header.writeUInt32BE(side, 4);
  const chunks = Object.entries({ IHDR: header, IDAT: deflateSync(lines, { level: 1 }), IEND: Buffer.alloc(0) });
  return Buffer.concat([
    Buffer.from('\x89PNG\r\n\x1a\n', 'latin1'),
    ...chunks.flatMap(([name, content]) => {
      const length = Buffer.alloc(4);
      length.writeUInt32BE(content.length);
      return [length, Buffer.from(name), content, Buffer.alloc(4)];
    }),
  ]);
}
