import { html } from 'lit-html';
import { View } from '../lib/views';
import { families, FamilyPage } from './family-page';

const widths = ['Desktop', 'Phone'] as const;

/** Everything that screens are made of, live and in each of its states. */
export class Gallery extends View {
  static override className = 'portal gallery';

  private width: (typeof widths)[number] = 'Desktop';

  override onShow() {
    window.addEventListener('hashchange', () => this.render(), { signal: this.signal });
  }

  override template() {
    const family = families.find(name => `#${name}` === location.hash) ?? families[0]!;
    return html`
      <header class="portal-bar">
        <a class="brand" href="#">Gallery</a>
        <div class="status-tabs end" role="group" aria-label="Width">${widths.map(
          width => html`
          <button type="button" aria-pressed=${width === this.width} @click=${() => this.showAt(width)}>${width}</button>`,
        )}
        </div>
      </header>
      <nav class="portfolio-bar" aria-label="Families">${families.map(
        name => html`
        <a href="#${name}" aria-current=${name === family ? 'page' : 'false'}>${titleOf(name)}</a>`,
      )}
      </nav>
      <main class="portal-page">${
        this.width === 'Phone'
          ? html`<iframe class="gallery-phone" title=${titleOf(family)} src="?framed=${family}"></iframe>`
          : this.place(family, () => new FamilyPage({ family }))
      }
      </main>`;
  }

  private showAt(width: typeof this.width) {
    this.width = width;
    this.render();
  }
}

const titleOf = (family: string) => family.charAt(0).toUpperCase() + family.slice(1).replaceAll('-', ' ');
