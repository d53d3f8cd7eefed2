import { existsSync } from 'node:fs';
import { buffer } from 'node:stream/consumers';
import { setImmediate as letOthersIn } from 'node:timers/promises';
import { inflateSync } from 'node:zlib';
import { Problem } from '../../problem';
import { withEmojiNames } from './emoji';

const [margin, width, questionWidth] = [56, 483, 170];
const [ink, quiet, line] = ['#1f1d2b', '#636074', '#cfcdd9'];
const pictureBox: [number, number] = [200, 130];
/** The most characters in all answers of a PDF together. Everybody else waits while they are set. */
const mostCharacters = 200_000;
/** The most bytes that all its pictures may unpack to, 25 million pixels; and that one may, since it is set at one go. */
const mostUnpacked = 100_000_000;
const largestUnpacked = 24_000_000;

/** The fonts that every reader has know only western letters, so a fuller one is taken where the machine has it. */
const fuller = '/usr/share/fonts/truetype/dejavu/DejaVuSans';
const [plain, bold] = existsSync(`${fuller}-Bold.ttf`) ? [`${fuller}.ttf`, `${fuller}-Bold.ttf`] : ['Helvetica', 'Helvetica-Bold'];

interface OpenedImage {
  width: number;
  height: number;
  /** Of a PNG: its packed pixels. */
  imgData?: Uint8Array;
}

declare global {
  namespace PDFKit.Mixins {
    // Missing in the package's types.
    interface PDFImage {
      openImage(content: Buffer): OpenedImage;
      image(picture: OpenedImage, x: number, y: number, options: ImageOption): this;
    }
  }
}

/** A PDF of A4 pages, written from top to bottom. */
export class Paper {
  private characters = 0;
  private unpacked = 0;

  private constructor(private readonly pdf: PDFKit.PDFDocument) {}

  /** `about`: the lines under the title; those without a text are left out. */
  static async headed(title: string, about: readonly unknown[]) {
    const { default: Pdf } = await import('pdfkit');
    const pdf = new Pdf({ size: 'A4', margin, info: { Title: title } });
    pdf.font(bold, 18).fillColor(ink).text(title).moveDown(0.3);
    pdf.font(plain, 10).fillColor(quiet).text(about.filter(Boolean).join('\n'));
    return new Paper(pdf);
  }

  heading(text: string) {
    this.keepTogether(100);
    this.pdf
      .font(bold, 13)
      .fillColor(ink)
      .text(text, margin, this.pdf.y + 18);
    this.rule(4);
  }

  /** With a box to tick for each option, or a line to write on. */
  question(text: string, options: readonly string[]) {
    const { pdf } = this;
    this.keepTogether(60);
    pdf
      .font(bold, 10)
      .fillColor(ink)
      .text(text, margin, pdf.y + 10);
    if (!options.length) this.rule(24);
    for (const option of options) {
      this.keepTogether(24);
      pdf.rect(margin, pdf.y + 6, 9, 9).stroke(quiet);
      pdf.font(plain).text(option, margin + 16, pdf.y + 5);
    }
  }

  /** Under its question, or beside it as the row of a table. */
  async answer(question: string, text: string, pictures: readonly Buffer[], { isBeside }: { isBeside: boolean }) {
    const { pdf } = this;
    [question, text] = [this.settable(question), this.settable(text)];
    const labelled = { width: isBeside ? questionWidth - 12 : width };
    const height = pdf.font(plain, 10).heightOfString(question, labelled);
    this.keepTogether(height + 30 + (pictures.length ? pictureBox[1] : 0));
    const [top, left, { page }] = [pdf.y + 8, isBeside ? margin + questionWidth : margin, pdf];
    pdf.fillColor(quiet).text(question, margin, top, labelled);
    pdf.y = isBeside ? top : pdf.y + 2;
    for (const picture of pictures) {
      this.picture(picture, left);
      await letOthersIn();
    }
    pdf.fillColor(ink).text(text, left, pdf.y, { width: margin + width - left });
    if (pdf.page === page) pdf.y = Math.max(pdf.y, top + height);
    if (isBeside) this.rule(6);
  }

  end() {
    this.pdf.end();
    return buffer(this.pdf);
  }

  /** Counts a text against the limit, and cuts endless words: one of 20,000 letters would take many seconds to break into lines. */
  private settable(text: string | null) {
    this.characters += text?.length ?? 0;
    if (this.characters > mostCharacters) throw new Problem(413, 'These answers are too long for a PDF.');
    return withEmojiNames(text ?? '')
      .replace(/[^\S\n]{100,}/g, ' ')
      .replace(/\S{100}(?=\S)/gu, '$&\n');
  }

  /** A picture that is broken, too large or of a kind that a PDF cannot hold is left out. Its name stays. */
  private picture(content: Buffer, left: number) {
    try {
      const picture = this.pdf.openImage(content);
      if (picture.imgData) this.countUnpacked(picture, picture.imgData);
      this.keepTogether(pictureBox[1]);
      const top = this.pdf.y;
      this.pdf.image(picture, left, top, { fit: pictureBox }).y = top + pictureBox[1] + 4;
    } catch {}
  }

  /** Throws beyond the limit. A few bytes can claim any size, and unpack to gigabytes whatever size they claim. */
  private countUnpacked({ width, height }: OpenedImage, data: Uint8Array) {
    const room = Math.min(largestUnpacked, mostUnpacked - this.unpacked);
    const size = Math.max(width * height * 4, inflateSync(data, { maxOutputLength: room }).length);
    if (size > room) throw new Problem(413, 'These pictures are too large for a PDF.');
    this.unpacked += size;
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
