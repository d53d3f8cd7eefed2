import { existsSync } from 'node:fs';
import { buffer } from 'node:stream/consumers';
import { Problem } from '../../problem';

const [margin, width, questionWidth] = [56, 483, 170];
const [ink, quiet, line] = ['#1f1d2b', '#636074', '#cfcdd9'];
const pictureBox: [number, number] = [200, 130];
const mostPixels = 25_000_000;
/** Of all answers together. Everybody else waits while they are set. */
const mostCharacters = 200_000;

/** The fonts that every reader has know only western letters, so a fuller one is taken where the machine has it. */
const fuller = '/usr/share/fonts/truetype/dejavu/DejaVuSans';
const [plain, bold] = existsSync(`${fuller}-Bold.ttf`) ? [`${fuller}.ttf`, `${fuller}-Bold.ttf`] : ['Helvetica', 'Helvetica-Bold'];

/** A PDF of A4 pages, written from top to bottom. */
export class Paper {
  private characters = 0;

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
  answer(question: string, text: string, pictures: readonly Buffer[], { isBeside }: { isBeside: boolean }) {
    const { pdf } = this;
    [question, text] = [this.settable(question), this.settable(text)];
    const labelled = { width: isBeside ? questionWidth - 12 : width };
    const height = pdf.font(plain, 10).heightOfString(question, labelled);
    this.keepTogether(height + 30 + (pictures.length ? pictureBox[1] : 0));
    const [top, left, { page }] = [pdf.y + 8, isBeside ? margin + questionWidth : margin, pdf];
    pdf.fillColor(quiet).text(question, margin, top, labelled);
    pdf.y = isBeside ? top : pdf.y + 2;
    for (const picture of pictures) this.picture(picture, left);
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
    return (text ?? '').replace(/[^\S\n]{100,}/g, ' ').replace(/\S{100}(?=\S)/gu, '$&\n');
  }

  /** A picture that is broken, huge or of a kind that a PDF cannot hold is left out. Its name stays. */
  private picture(content: Buffer, left: number) {
    try {
      const isPng = content.toString('latin1', 1, 4) === 'PNG';
      if (isPng && content.readUInt32BE(16) * content.readUInt32BE(20) > mostPixels) return;
      this.keepTogether(pictureBox[1]);
      const top = this.pdf.y;
      this.pdf.image(content, left, top, { fit: pictureBox }).y = top + pictureBox[1] + 4;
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
