import { promisify } from 'node:util';
import { deflate, inflate } from 'node:zlib';

/** A PNG as pdfkit opens it. */
export interface Png {
  width: number;
  height: number;
  imgData: Uint8Array;
  image: {
    bits: number;
    /** With all colours and the transparency. */
    pixelBitlength: number;
    /** Without the transparency. */
    colors: number;
    hasAlphaChannel: boolean;
    /** 1 when the picture comes in passes. */
    interlaceMethod: number;
    /** Of each colour in the palette. */
    transparency: { indexed?: number[] };
    decodePixels(): Promise<Uint8Array>;
  };
}

/** What a picture is made of, and the most bytes that a part of it takes. Anything else may be of any length, and pdfkit would read it byte by byte. */
const parts: { [name: string]: number } = { IHDR: 13, PLTE: 768, tRNS: 256, IDAT: Infinity, IEND: 0 };

const mostParts = 10_000;

/** A PNG without the texts and other things in it that do not show. Any other picture stays as it is. */
export function withoutExtras(picture: Buffer) {
  if (picture.toString('latin1', 0, 4) !== '\x89PNG') return picture;
  const kept = [picture.subarray(0, 8)];
  for (let at = 8; at + 12 <= picture.length;) {
    const [length, name] = [picture.readUInt32BE(at), picture.toString('latin1', at + 4, at + 8)];
    if (length <= (parts[name] ?? -1)) kept.push(picture.subarray(at, at + length + 12));
    at += length + 12;
    if (kept.length > mostParts) throw new Error('A picture in too many parts');
  }
  return Buffer.concat(kept);
}

const [pack, unpack] = [promisify<Uint8Array, object, Buffer>(deflate), promisify<Uint8Array, object, Buffer>(inflate)];

/** The bits that a pixel may have. With any other number pdfkit reads a picture for minutes. */
const pixelSizes = [1, 2, 4, 8, 16, 24, 32, 48, 64];

/** The bytes of its pixels, or an error beyond this many: a few can claim any size, and unpack to gigabytes whatever size they claim. */
export async function unpackedSize({ width, height, imgData, image }: Png, most: number) {
  const isSound = pixelSizes.includes(image.pixelBitlength) && (!image.interlaceMethod || image.pixelBitlength >= 8);
  if (!isSound) throw new Error(`Pixels of ${image.pixelBitlength} bits`);
  const { length } = await unpack(imgData, { maxOutputLength: most });
  const size = Math.max(width * height * 4, length);
  if (size > most) throw new Error(`A picture of ${size} bytes`);
  return size;
}

/** Readies a picture whose pixels must be packed anew, with its transparency apart. pdfkit does so at one go, which takes seconds. */
export async function repack(picture: Png) {
  const { image } = picture;
  const { indexed } = image.transparency;
  if (!image.hasAlphaChannel && !indexed && !image.interlaceMethod) return;
  const pixels = await image.decodePixels();
  const [colours, alpha] = image.hasAlphaChannel ? parted(picture, pixels) : [pixels, indexed && alphaOf(picture, pixels, indexed)];
  const isDone = () => {};
  Object.assign(picture, { splitAlphaChannel: isDone, loadIndexedAlphaChannel: isDone, decodeData: isDone });
  Object.assign(picture, { imgData: await pack(colours, { level: 1 }), alphaChannel: alpha && (await pack(alpha, { level: 1 })) });
  image.interlaceMethod = 1; // For pdfkit this means that the lines have no filters, as is true now.
}

/** Colours and transparency apart. Of 16 bits the first 8 are kept: a PDF's transparency has no more. */
function parted({ width, height, image: { bits, colors } }: Png, pixels: Uint8Array) {
  const [colours, alpha] = [new Uint8Array(width * height * colors), new Uint8Array(width * height)];
  for (let pixel = 0, from = 0, to = 0; pixel < alpha.length; pixel++, from += bits / 8) {
    for (let colour = 0; colour < colors; colour++, from += bits / 8) colours[to++] = pixels[from]!;
    alpha[pixel] = pixels[from]!;
  }
  return [colours, alpha] as const;
}

/** A byte holds the colours of up to eight pixels, and each line begins with a new one. */
function alphaOf({ width, height, image: { bits } }: Png, pixels: Uint8Array, indexed: readonly number[]) {
  const alpha = new Uint8Array(width * height);
  const [inByte, inLine] = [8 / bits, Math.ceil((width * bits) / 8)];
  for (let y = 0, at = 0; y < height; y++) {
    for (let x = 0; x < width; x++) {
      const byte = pixels[y * inLine + Math.floor(x / inByte)]!;
      alpha[at++] = indexed[(byte >> (8 - bits * ((x % inByte) + 1))) & (2 ** bits - 1)] ?? 255;
    }
  }
  return alpha;
}
