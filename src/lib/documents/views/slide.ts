import { focusPage } from '../../controls';
import { recordOf } from '../../data';
import type { Row } from '../../entity';
import { holdWork } from '../../views';
import { DocumentAbstractContentArea, DocumentSubmissionCommand, DocumentSubmissionLayout, type CommandOptions } from '../../views/content';

/** The buttons under a slide, with Cancel last. */
class SafetyDocumentSubmissionCommand extends DocumentSubmissionCommand {
  protected override readonly order = ['Previous', 'Next', 'Finish', 'Cancel'] as const;

  /** Nothing here blocks the page, so no press waits for its button to be painted. */
  override triggerDelayed(name: string) {
    this.trigger(name);
  }
}

/** One slide with its tiles running, above its commands. */
export class SafetyDocumentSubmissionLayout extends DocumentSubmissionLayout {
  static override className = 'veska-document-display document-run';

  readonly commands;
  private readonly content;

  constructor(private readonly given: { slide: Row; commands: CommandOptions; onDestroy(): void }) {
    super({});
    const { slide, commands } = given;
    this.content = new DocumentAbstractContentArea({ model: recordOf('Core.SlideBuilderTile').set({ ...slide }, { fromServer: true }) });
    this.commands = new SafetyDocumentSubmissionCommand({ ...commands, displayCancel: true, customCancelName: 'Cancel' });
    Object.assign(this.slides.el, { tabIndex: -1 }).classList.add('question-cards');
    this.slides.show(this.content);
    this.command.show(this.commands);
    holdWork(this.el);
    holdWork(this.slides.el, { message: 'Do you want to discard what you have entered on this page?' });
  }

  /** Ends when every tile of the slide shows its control, or that it failed. */
  async whenShown() {
    await this.content.started;
  }

  /** Below other tiles, the page is long enough for this only once the questions are there. By then, somebody may be answering one. */
  scrollToStart() {
    if (document.activeElement === this.slides.el) this.el.scrollIntoView();
  }

  override onShow() {
    focusPage(this.slides.el, this.given.slide.name);
  }

  override onDestroy() {
    this.given.onDestroy();
  }
}
