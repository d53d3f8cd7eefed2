import { Emitter, isMissing, type AnyRecord } from '../data';
import { castId, type Id } from '../entity';
import { addressHistory, matchRoute, type TileApplication } from '../shell';
import { busy, failedFetch, FailedView, hideMessage, reportFailure, showMessage, type Region } from '../views';
import { fetchSchemeOf, saveScheme, type Scheme, type Transition } from './records';
import { Run } from './run';
import type { Variant } from './variants';
import { WorkflowProgress, WorkflowProgressAssociate, WorkflowProgressStart, type VisibleSections } from './views/progress';

/** What a host has said, in the same words for both variants. */
export interface Settings {
  /** Where the screens are shown. */
  region: Pick<Region, 'show'> & Partial<Pick<Region, 'currentView' | 'el'>>;
  /** The host's tile. Its routes "workflow/…" open the screens, and leaving them leads to its empty route. Without it they are the page's. */
  tile?: TileApplication;
  kind?: string;
  item?: AnyRecord;
  visibleSections?: VisibleSections;
  /** The id of the progress screen's element, in the administration. */
  layout?: string;
}

/** Loads what the two screens need, shows them, and does what they ask for. */
export class WorkflowApplication extends Emitter {
  /** Counts the screens, so that a late answer loses. */
  private turn = 0;
  private run?: Run;
  private progress?: WorkflowProgress;
  private isChanging = false;

  constructor(
    private readonly variant: Variant,
    private readonly settings: Settings,
    readonly vent: Emitter,
  ) {
    super();
  }

  start() {
    const { tile } = this.settings;
    if (tile) this.listenTo(tile, 'route', this.follow).follow(tile.route);
    else this.listenTo(addressHistory, 'arrive', this.follow).follow(addressHistory.address);
  }

  /** The last screen stays, for the host to replace. */
  stop() {
    this.turn++;
    this.endListening();
  }

  cancelAndGoBack() {
    this.vent.trigger('trigger:backWorkflowEvent');
  }

  showWorkflowScheme() {
    const { variant } = this;
    const { kind, region } = this.settings;
    if (!kind) throw new Error('The scheme editor needs the name of a kind among the start options');
    hideMessage();
    const load = async () => {
      const [{ CoreWorkflowSchemeCreate }, model] = await Promise.all([import('./views/scheme'), fetchSchemeOf(kind)]);
      if (model.id) await variant.completeScheme(model);
      return () => new CoreWorkflowSchemeCreate({ model, kind, variant, save: draft => this.saveWorkflowScheme(draft) });
    };
    return this.loading(++this.turn, load, make => {
      const form = make();
      this.listenTo(form, 'trigger:createWorkflowSchemeEventCancel', this.cancelAndGoBack);
      region.show(form);
    });
  }

  async showProgressWorkflow(id?: Id | null) {
    const { item } = this.settings;
    if (!item) throw new Error('The progress screen needs a record among the start options');
    if (!castId(id)) return; // Id 0 would ask for any item.
    const run = (this.run = new Run(this.variant, item, castId(id)));
    this.progress = undefined;
    if (this.variant.isFramed) this.showFrame();
    await this.refresh(run, ++this.turn);
  }

  async saveWorkflowScheme(scheme: Scheme) {
    const { turn } = this;
    await saveScheme(scheme, this.variant);
    showMessage('success', 'The workflow scheme has been saved.');
    if (turn === this.turn) this.cancelAndGoBack();
  }

  /** Starts the workflow of the item that is shown. */
  startWorkflow(button?: Element) {
    return this.change(button, run => run.start());
  }

  /** Moves the item that is shown. */
  changeWorkflowStatus(transition: Transition, button?: Element) {
    return this.change(button, run => run.move(transition));
  }

  private follow(route: string) {
    const progress = matchRoute('workflow/progress/:id', route);
    if (progress) void this.showProgressWorkflow(progress.id);
    else if (matchRoute('workflow/editscheme', route)) void this.showWorkflowScheme();
    else this.turn++;
  }

  private refresh(run: Run, turn: number) {
    return this.loading(
      turn,
      () => run.load(),
      () => this.showStanding(run),
    );
  }

  private async renew(run: Run, turn: number) {
    await this.refresh(run, turn);
    this.progress?.takeLostFocus();
  }

  private showStanding(run: Run) {
    const { scheme, instance } = run.standing;
    run.handOver();
    if (this.variant.isFramed || (scheme && instance)) return (this.progress ?? this.showFrame()).show(run.standing);
    const prompt = scheme ? new WorkflowProgressStart({ model: scheme }) : new WorkflowProgressAssociate({});
    this.listenTo(prompt, 'trigger:onWorkflowStart', this.startWorkflow);
    this.progress = undefined;
    this.settings.region.show(prompt);
  }

  private showFrame() {
    const { variant } = this;
    const { region, visibleSections, layout } = this.settings;
    const view = (this.progress = new WorkflowProgress({ visibleSections, layoutId: layout, variant }));
    this.listenTo(view, variant.leave.event, this.cancelAndGoBack);
    this.listenTo(view, 'childview:trigger:onWorkflowStart', (_, button) => this.startWorkflow(button));
    this.listenTo(view, 'trigger:changeWorkflowStatus', (_, move: Transition, button) => this.changeWorkflowStatus(move, button));
    region.show(view);
    return view;
  }

  /** One start or move at a time, and its button is busy until the screen shows what came of it. */
  private async change(button: Element | undefined, save: (run: Run) => Promise<void>) {
    const { run, turn } = this;
    if (!run || this.isChanging) return;
    this.isChanging = true;
    await busy(button, async () => {
      try {
        await save(run);
      } catch (problem) {
        return reportFailure(problem, { label: 'Refresh', run: () => this.renew(run, turn) });
      }
      showMessage('success', 'The workflow has been saved.');
      await this.renew(run, turn);
    });
    this.isChanging = false;
  }

  /** The screen that stands stays until the next one is ready. Where none does, the failure takes its place: a message would go and leave nothing. */
  private async loading<Loaded>(turn: number, load: () => Promise<Loaded>, show: (loaded: Loaded) => void) {
    if (turn !== this.turn) return;
    try {
      const loaded = await load();
      if (turn === this.turn) show(loaded);
    } catch (problem) {
      if (turn === this.turn) this.showFailure(problem, () => this.loading(turn, load, show));
    }
  }

  private showFailure(problem: unknown, retry: () => Promise<void>) {
    const { region } = this.settings;
    const { currentView } = region;
    const isSpent = currentView === this.progress && (!this.progress?.hasContent || isMissing(problem));
    if (currentView && !isSpent && !(currentView instanceof FailedView)) return reportFailure(problem, { label: 'Try again', run: retry });
    this.progress = undefined;
    region.show(new FailedView(failedFetch(problem, { retry, back: () => this.cancelAndGoBack() })));
  }
}
