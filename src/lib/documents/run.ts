import { vent } from '../data';
import { compareIds, kindOfQuestion, type Row } from '../entity';
import { Answering, prepareKinds } from '../questions';
import { config } from '../config';
import {
  giveUp,
  hideMessage,
  isTouched,
  mayLeave,
  reportFailure,
  settleWork,
  takeBack,
  touch,
  whenFree,
  whileSaving,
  type AnyView,
} from '../views';
import { getNextSlide, type AnswerTo } from './next-slide';
import { saveFinished, type Saved } from './saving';
import { askedIn, questionsOf, type Document, type Submission } from './versions';
import { SafetyDocumentSubmissionLayout } from './views/slide';

declare module '../data/bus' {
  interface BusEvents {
    /** A slide has been validated, and saved where that was due. */
    'process:document:success': [slide: Row];
  }
}

interface RunOptions {
  document: Document;
  /** The version that the submission answers. It has slides. */
  version: Document;
  submission: Submission;
  show(view: AnyView): void;
  /** Called once: with the place that has the submission, or with nothing when it was never saved. */
  end(saved?: Saved): void;
}

/** One submission while it is being answered, slide by slide. Nothing is saved before it is finished. */
export class Run {
  private readonly slides: Row[];
  /** The slides that have led to the one on screen, and that one. */
  private readonly trail: Row[] = [];
  private saved?: Saved;
  /** Something was entered on a slide before the one on screen. */
  private holdsAnswers = false;

  constructor(private readonly options: RunOptions) {
    this.slides = options.version.get('_slides') ?? [];
  }

  /** The first slide is shown whatever its logic says. */
  start() {
    const screen = this.showSlide(this.slides[0]!);
    // The app may lose its connection before the last slide.
    void screen.whenShown().then(() => prepareKinds(questionsOf(this.options.version), { withEditors: config.isApp }));
  }

  private showSlide(slide: Row) {
    this.trail.push(slide);
    const answering = new Answering(slide._slide_questions ?? [], this.options.submission, slide.page_tile_id, questionsOn(this.slides));
    const isLast = slide === this.slides.at(-1);
    const screen = new SafetyDocumentSubmissionLayout({
      slide,
      commands: { displayPrevious: slide !== this.slides[0], displayNext: !isLast, displayFinish: isLast },
      onDestroy() {
        answering.release();
        releaseBack();
      },
    });
    const goBack = async () => {
      if ((await mayLeave(screen.slides.el)) && !screen.isDestroyed) this.goToPreviousSlide();
    };
    const releaseBack = this.trail.length > 1 ? takeBack(goBack) : () => {};
    const goOn = () =>
      this.goToNextSlide(slide, screen, answering)
        .catch(reportFailure)
        .finally(() => screen.commands.done());
    screen.commands.on('trigger:questionNextSlideEvent trigger:questionFinishEvent', goOn);
    screen.commands.on('trigger:questionPreviousSlideEvent', () => goBack().then(() => screen.commands.done()));
    screen.commands.on('trigger:questionCancelEvent', () => this.cancel(screen));
    this.options.show(screen);
    void screen.whenShown().then(() => screen.scrollToStart());
    if (this.holdsAnswers) touch(screen.el);
    return screen;
  }

  /** What was typed on the slide that is left is not kept. */
  private goToPreviousSlide() {
    this.trail.pop();
    this.showSlide(this.trail.pop()!);
  }

  /** The button stands beside "Next", and takes more away than what is on screen. */
  private cancel(screen: SafetyDocumentSubmissionLayout) {
    const leave = this.holdsAnswers ? whenFree : giveUp;
    leave(screen.el, () => screen.isDestroyed || this.options.end(this.saved));
  }

  /** The submission is complete after the last slide, and also when every slide behind this one is hidden. */
  private async goToNextSlide(slide: Row, screen: SafetyDocumentSubmissionLayout, answering: Answering) {
    hideMessage();
    await screen.whenShown();
    if (screen.isDestroyed || !(await answering.validateSubmission()) || screen.isDestroyed) return;
    const next = getNextSlide(this.slides, slide, this.answerTo);
    await this.processSubmission(slide, screen, !next || slide === this.slides.at(-1));
    if (screen.isDestroyed) return;
    if (!next) return this.options.end(this.saved);
    this.holdsAnswers ||= isTouched(screen.el);
    this.showSlide(next);
  }

  /** Once it has been saved as finished, every further step saves it again. */
  private async processSubmission(slide: Row, screen: SafetyDocumentSubmissionLayout, isFinished: boolean) {
    this.options.submission.set({ slide: slide.id });
    if (isFinished || this.saved) await whileSaving(screen.slides.el, this.save(screen, isFinished));
    vent.trigger('process:document:success', slide);
  }

  private async save(screen: SafetyDocumentSubmissionLayout, isFinished: boolean) {
    // On the way through a finished one once more, the slides to come still count.
    this.saved = await saveFinished(this.options.submission, isFinished ? this.answers : this.allAnswers);
    this.holdsAnswers = false;
    settleWork(screen.el);
  }

  private get allAnswers() {
    return this.options.submission.related('submission_datas')?.models ?? [];
  }

  /** Without those on slides that the logic no longer leads to: they count for nothing, but stay for whoever goes back to them. */
  private get answers() {
    const passedOver = questionsOn(this.slides.filter(slide => !this.trail.includes(slide)));
    return this.allAnswers.filter(answer => !passedOver.some(({ id }) => compareIds(id, answer.get('page_tile_id'))));
  }

  private readonly answerTo: AnswerTo = pageTile => {
    const answer = this.answers.find(row => compareIds(row.get('page_tile_id'), pageTile));
    const kind = answer && kindOfQuestion(askedIn(this.options.document, answer));
    return kind && { data: answer.get('data'), codec: kind.question.codec };
  };
}

const questionsOn = (slides: readonly Row[]): Row[] => slides.flatMap(({ _slide_questions }) => _slide_questions ?? []);
