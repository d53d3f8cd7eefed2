import { existsSync } from 'node:fs';
import { Readable } from 'node:stream';
import { Problem } from '../../problem';
import { takingTurns } from '../../turns';
import { withEmojiNames } from './emoji';
import { repack, unpackedSize, withoutExtras, type Png } from './png';

const [margin, width, questionWidth] = [56, 483, 170];
const [ink, quiet, line] = ['#1f1d2b', '#636074', '#cfcdd9'];
const pictureBox: [number, number] = [200, 130];
/** The most characters in all texts of a PDF together. */
const mostCharacters = 200_000;
/**
 * A text is set in pieces: its paragraphs, of which long ones are parted after a space. No line may break before "!" or ":", so
 * "! ! !" is one word to the line breaker, and the time for a word grows with the square of its length.
 */
const pieces = /(?!$)[^\n]{0,1000}(?:\n|(?<= )|$)/g;
/** The most bytes that all its pictures may unpack to, 35 million pixels; and that one may, since it is set at one go. */
const mostUnpacked = 140_000_000;
const largestUnpacked = 24_000_000;
/** The most bytes of all pictures together, as they are stored. */
const mostPictures = 50_000_000;

/** The fonts that every reader has know only western letters, so a fuller one is taken where the machine has it. */
const fuller = '/usr/share/fonts/truetype/dejavu/DejaVuSans';
const [plain, bold] = existsSync(`${fuller}-Bold.ttf`) ? [`${fuller}.ttf`, `${fuller}-Bold.ttf`] : ['Helvetica', 'Helvetica-Bold'];

interface Jpeg {
  width: number;
  height: number;
  imgData?: undefined;
}

declare global {
  namespace PDFKit.Mixins {
    // Missing in the package's types.
    interface PDFImage {
      openImage(content: Buffer): Png | Jpeg;
      image(picture: Png | Jpeg, x: number, y: number, options: ImageOption): this;
    }
  }
}

/** With emoji in words, and endless words cut: one of 20,000 letters would take many seconds to break into lines. */
const settable = (text: string | null) =>
  withEmojiNames(text ?? '')
    .replace(/[^\S\n]{100,}/g, ' ')
    .replace(/[^ \n]{100}(?=[^ \n])/gu, '$&\n');

/** Reads a picture when its turn comes: together they may fill the memory. */
type PictureSource = () => Buffer | undefined;

/** A PDF of A4 pages, written from top to bottom. */
export class Paper {
  private characters = 0;
  private pictures = 0;
  private unpacked = 0;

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
    const height = pdf.font(plain, 10).heightOfString(settable(question).slice(0, 2000), labelled);
    this.keepTogether(height + 30 + (pictures.length ? pictureBox[1] : 0));
    const [top, left, { page }] = [pdf.y + 8, isBeside ? margin + questionWidth : margin, pdf];
    pdf.fillColor(quiet);
    await this.text(question, margin, top, labelled);
    const below = pdf.y;
    pdf.y = isBeside ? top : pdf.y + 2;
    for await (const read of takingTurns(pictures)) await this.picture(read, left);
    pdf.fillColor(ink);
    await this.text(text, left, pdf.y, { width: margin + width - left });
    if (pdf.page === page) pdf.y = Math.max(pdf.y, below);
    if (isBeside) this.rule(6);
  }

  end() {
    this.pdf.end();
    return Readable.from(this.pdf, { objectMode: false });
  }

  /** Every text is set here, and others are served between its pieces. */
  private async text(text: string | null, x: number, y: number, options: { width?: number } = {}) {
    const { pdf } = this;
    const { length } = text ?? '';
    this.count(length);
    const words = settable(text);
    this.count(words.length - length);
    pdf.text('', x, y);
    for await (const { 0: piece, index } of takingTurns(words.matchAll(pieces))) {
      pdf.text(piece, { ...options, continued: piece.endsWith(' ') && index + piece.length < words.length });
    }
  }

  private count(characters: number) {
    if (this.characters + characters > mostCharacters) throw new Problem(413, 'These answers are too long for a PDF.');
    this.characters += characters;
  }

  /** A picture that is broken, too large, kept from the reader or of a kind that a PDF cannot hold is left out. Its name stays. */
  private async picture(read: PictureSource, left: number) {
    try {
      const content = read();
      if (!content || this.pictures + content.length > mostPictures) return;
      this.pictures += content.length;
      const picture = this.pdf.openImage(withoutExtras(content));
      if (picture.imgData) {
        this.unpacked += await unpackedSize(picture, Math.min(largestUnpacked, mostUnpacked - this.unpacked));
        await repack(picture);
      }
      this.keepTogether(pictureBox[1]);
      const top = this.pdf.y;
      this.pdf.image(picture, left, top, { fit: pictureBox }).y = top + pictureBox[1] + 4;
    } catch {}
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
