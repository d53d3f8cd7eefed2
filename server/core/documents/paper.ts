import { existsSync } from 'node:fs';
import { createRequire } from 'node:module';
import { Readable } from 'node:stream';
import { inflateSync } from 'node:zlib';
import { inShortTurn } from '../../turns';
import { withEmojiNames } from './emoji';

const [margin, width, questionWidth] = [56, 483, 170];
const [ink, quiet, line] = ['#1f1d2b', '#636074', '#cfcdd9'];
const pictureBox: [number, number] = [200, 130];
/** The most bytes that all pictures of a PDF may take in memory: a small file can unpack to gigabytes. */
const mostPictures = 200_000_000;

/** The fonts that every reader has know only western letters, so a fuller one is taken where the machine has it. */
const fuller = '/usr/share/fonts/truetype/dejavu/DejaVuSans';
const [plain, bold] = existsSync(`${fuller}-Bold.ttf`) ? [`${fuller}.ttf`, `${fuller}-Bold.ttf`] : ['Helvetica', 'Helvetica-Bold'];
/** A font with the letters of all languages, drawn in dots. It stands in for the others where they would show boxes. */
const everyLetter = createRequire(import.meta.url).resolve('@fontsource/unifontex/files/unifontex-latin-400-normal.woff');

interface Picture {
  width: number;
  height: number;
  /** Of a PNG: its pixels, packed. */
  imgData?: Uint8Array;
  image?: { bits: number; transparency: { indexed?: number[]; grayscale?: number } };
  /** Its place in the PDF. */
  obj?: { end(): void } | null;
}

declare global {
  // Missing in the package's types.
  namespace PDFKit.Mixins {
    interface PDFFont {
      /** The chosen font. Those that every reader has name their glyphs, and others number them. */
      _font: { font: { glyphsForString(text: string): (string | { id: number })[] } };
    }
    interface PDFImage {
      openImage(content: Buffer): Picture;
      image(picture: Picture, x: number, y: number, options: ImageOption): this;
    }
  }
}

/** Of a PNG with up to 16 colours pdfkit shows scraps, unless at most one of them is transparent. */
function keepReadable({ image }: Picture) {
  const { indexed } = image?.transparency ?? {};
  if (indexed && image!.bits < 8) image!.transparency = indexed.includes(0) ? { grayscale: indexed.indexOf(0) } : {};
}

function lacksLetters({ _font: { font } }: PDFKit.PDFDocument, text: string) {
  const letters = [...new Set(text)].join('').replace(/[\s\p{C}]/gu, '');
  return font.glyphsForString(letters).some(glyph => (typeof glyph === 'string' ? glyph === '.notdef' : !glyph.id));
}

/** Reads a picture when its turn comes: together they may fill the memory. */
type PictureSource = () => Buffer | undefined;

/** A PDF of A4 pages, written from top to bottom. */
export class Paper {
  private pictures = 0;

  private constructor(private readonly pdf: PDFKit.PDFDocument) {}

  /** `about`: the lines under the title; those without a text are left out. */
  static async headed(title: string, about: readonly unknown[]) {
    const { default: Pdf } = await import('pdfkit');
    const pdf = new Pdf({ size: 'A4', margin, info: { Title: title } });
    const paper = new Paper(pdf);
    pdf.font(bold, 18).fillColor(ink);
    await paper.text(title, margin, pdf.y);
    pdf.moveDown(0.3).font(plain, 10).fillColor(quiet);
    await paper.text(about.filter(Boolean).join('\n'), margin, pdf.y);
    return paper;
  }

  async heading(text: string) {
    this.keepTogether(100);
    this.pdf.font(bold, 13).fillColor(ink);
    await this.text(text, margin, this.pdf.y + 18);
    this.rule(4);
  }

  /** With a box to tick for each option, or a line to write on. */
  async question(text: string, options: readonly string[]) {
    const { pdf } = this;
    this.keepTogether(60);
    pdf.font(bold, 10).fillColor(ink);
    await this.text(text, margin, pdf.y + 10);
    if (!options.length) this.rule(24);
    for (const option of options) {
      this.keepTogether(24);
      pdf.rect(margin, pdf.y + 6, 9, 9).stroke(quiet);
      pdf.font(plain);
      await this.text(option, margin + 16, pdf.y + 5);
    }
  }

  /** Under its question, or beside it as the row of a table. */
  async answer(question: string | null, text: string, pictures: readonly PictureSource[], { isBeside }: { isBeside: boolean }) {
    const { pdf } = this;
    const labelled = { width: isBeside ? questionWidth - 12 : width };
    const height = await inShortTurn(() => pdf.font(plain, 10).heightOfString(question ?? '', labelled));
    this.keepTogether(height + 30 + (pictures.length ? pictureBox[1] : 0));
    const [top, left, { page }] = [pdf.y + 8, isBeside ? margin + questionWidth : margin, pdf];
    pdf.fillColor(quiet);
    await this.text(question, margin, top, labelled);
    const below = pdf.y;
    pdf.y = isBeside ? top : pdf.y + 2;
    for (const read of pictures) await this.picture(read, left);
    pdf.font(plain).fillColor(ink);
    await this.text(text, left, pdf.y, { width: margin + width - left });
    if (pdf.page === page) pdf.y = Math.max(pdf.y, below);
    if (isBeside) this.rule(6);
  }

  end() {
    this.pdf.end();
    return Readable.from(this.pdf, { objectMode: false });
  }

  private text(text: string | null, x: number, y: number, options: { width?: number } = {}) {
    // For each line of a long word pdfkit measures all the rest of it: 10,000 letters would take as long as a whole document may.
    const written = withEmojiNames(text ?? '').replace(/\S{500}/g, '$& ');
    return inShortTurn(() => {
      if (lacksLetters(this.pdf, written)) this.pdf.font(everyLetter);
      this.pdf.text(written, x, y, options);
    });
  }

  /** A picture that is broken, too large, kept from the reader or of a kind that a PDF cannot hold is left out. Its name stays. */
  private async picture(read: PictureSource, left: number) {
    let picture: Picture | undefined;
    try {
      const content = read();
      if (!content) return;
      await inShortTurn(() => {
        picture = this.pdf.openImage(content);
        keepReadable(picture);
        this.makeRoom(content.length, picture);
        this.keepTogether(pictureBox[1]);
        const top = this.pdf.y;
        this.pdf.image(picture, left, top, { fit: pictureBox }).y = top + pictureBox[1] + 4;
      });
    } catch {
      picture?.obj?.end(); // The PDF waits for all that has been begun.
    }
  }

  private makeRoom(size: number, { width, height, imgData }: Picture) {
    const left = mostPictures - this.pictures - size;
    const unpacked = imgData ? Math.max(width * height * 4, inflateSync(imgData, { maxOutputLength: left }).length) : 0;
    if (unpacked > left) throw new Error('No room for this picture');
    this.pictures += size + unpacked;
  }

  private rule(gap: number) {
    const y = (this.pdf.y += gap);
    this.pdf
      .moveTo(margin, y)
      .lineTo(margin + width, y)
      .lineWidth(0.5)
      .stroke(line);
  }

  private keepTogether(height: number) {
    if (this.pdf.y + height > this.pdf.page.maxY()) this.pdf.addPage();
  }
}
