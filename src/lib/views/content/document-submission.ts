/*
 * Builds the frame around a slide and the row of buttons beneath it. The buttons change no slide
 * themselves: a press raises the event of its command, and whoever listens decides what comes
 * next. One table of commands gives the captions, classes and events, and its names also form the
 * option keys.
 */
import { html, nothing } from 'lit-html';
import { onFirstClick } from '../first-click';
import { Region } from '../region';
import { View } from '../view';

/** The frame in which a document is answered slide by slide. */
export class DocumentSubmissionLayout extends View<{ displayHeading?: boolean }> {
  static override className = 'veska-document-display row';

  /**
   * Made once for each layout, so a new render places the same regions again with what they hold.
   */
  readonly heading = this.options.displayHeading ? region('heading') : undefined;
  readonly slides = region('slides');
  readonly command = region('commands');

  override template() {
    return [this.heading, this.slides, this.command].map(part => (part ? this.place(part, () => part) : nothing));
  }
}

function region(name: string) {
  const made = new Region();
  made.el.className = `columns veska-document-display-${name}`;
  return made;
}

const commands = [
  { name: 'Cancel', caption: 'Close', className: 'veska-cancel-button quiet', event: 'trigger:questionCancelEvent' },
  { name: 'Previous', caption: '<< Back', className: 'veska-back-button secondary', event: 'trigger:questionPreviousSlideEvent' },
  { name: 'Next', caption: 'Next >>', className: 'veska-next-button', event: 'trigger:questionNextSlideEvent' },
  { name: 'Finish', caption: 'Finish', className: 'veska-finish-button', event: 'trigger:questionFinishEvent' },
] as const;

type Command = (typeof commands)[number];
/**
 * Derived from the names in the table: "Next" gives displayNext and customNextName.
 */
export type CommandOptions = { [Name in Command['name'] as `display${Name}`]?: boolean } & {
  [Name in Command['name'] as `custom${Name}Name`]?: string | null;
};

/** The buttons under a slide. A pressed one stays busy until its listener shows the next bar or calls `done`. */
export class DocumentSubmissionCommand extends View<CommandOptions> {
  static override className = 'veska-document-list-commands';

  /**
   * Decides the order of the buttons from left to right. Each name must be in the table, as the
   * template looks it up there without a check.
   */
  protected readonly order: readonly Command['name'][] = commands.map(({ name }) => name);
  private pressed?: Command;

  /**
   * A button appears only if its display option is set. An empty or null custom name falls back to
   * the caption.
   */
  override template() {
    return html`<div class="button-group">
      ${this.order
        .map(name => commands.find(command => command.name === name)!)
        .filter(({ name }) => this.options[`display${name}`])
        .map(
          command => html`
        <button type="button" class="button ${command.className}" aria-busy=${command === this.pressed ? 'true' : nothing}
          @click=${onFirstClick(() => this.press(command))}>${this.options[`custom${command.name}Name`] || command.caption}</button>`,
        )}
    </div>`;
  }

  done() {
    this.pressed = undefined;
    this.render();
  }

  /**
   * Cancel passes by the busy state, so a document can be closed while another command is still
   * pending.
   */
  private press(command: Command) {
    if (command.name !== 'Cancel') {
      if (this.pressed) return; // A second press would skip a slide, or hand the document in twice.
      this.pressed = command;
      this.render();
    }
    this.triggerDelayed(command.event);
  }
}
