/*
 * Sends a chosen picture to the card reader and shows the fields of the answer in a table.
 * Choosing a file starts `scan`, which keeps the answer in `card` and renders again.
 */
import upload from '@tabler/icons/outline/upload.svg?raw';
import { html, nothing } from 'lit-html';
import { sentence, type Row } from '../../lib/entity';
import { OCR } from '../../lib/ocr';
import { screens } from '../../lib/shell';
import { busy, icon, View } from '../../lib/views';

class CardScan extends View {
  static override className = 'stack';

  private card?: Row;

  override template() {
    return html`
      <h1>Scan a business card</h1>
      <section class="card stack">
        <p>The development server stands in for the service that reads cards: whatever picture you choose, it returns the same sample.</p>
        <label class="upload"><input type="file" accept="image/*" @change=${this.scan}>${icon(upload)}<span>Choose a picture</span></label>
      </section>
      <div role="status">${this.card ? this.fields(this.card) : nothing}</div>`;
  }

  /**
   * Makes a row of whatever the answer holds, in its order, so another field needs no change here.
   */
  private fields(card: Row) {
    return html`<table class="veska-table"><tbody>
      ${Object.entries(card).map(([name, value]) => html`<tr><td>${sentence(name)}</td><td>${value}</td></tr>`)}
    </tbody></table>`;
  }

  private async scan({ target }: Event) {
    const input = target as HTMLInputElement;
    // Has to come before the input is emptied, since that also empties its list of files.
    const [picture] = input.files!;
    input.value = ''; // Or the same picture could not be chosen again.
    // Assigned once the reading resolves; until then the former card stays on show.
    this.card = await busy(input.parentElement, () => OCR.ScanBusinessCard(picture, { signal: this.signal }));
    this.render();
  }
}

export default screens({ title: 'Examples', routes: { '': CardScan } });
