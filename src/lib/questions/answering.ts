import { listOf, recordOf, type AnyRecord, type RecordOf } from '../data';
import { compareIds, isOn, kindOfQuestion, type Id, type Row } from '../entity';
import { tileTypeOf } from '../shell';
import { showMessage } from '../views';
import { core, views, type Entry } from './registry';

/** Nothing for a question whose tile has not started. */
const viewOf = (entry: Entry) => views.get(entry.question as AnyRecord); // Each entry was given a typed record.

/** Fetches the code of these questions ahead of need. A failure shows when the question does. */
export function prepareKinds(placements: readonly Row[], { withEditors = false } = {}) {
  const prepare = async (placement: Row) => {
    const code: { default: unknown; prepare?(question: Row): unknown } | undefined = await tileTypeOf(
      kindOfQuestion(placement)?.tile.slug ?? '',
    )?.load();
    if (withEditors) await code?.prepare?.(placement._question ?? {});
  };
  void Promise.allSettled(placements.map(prepare));
}

/**
 * The questions on screen, bound to the answers of one submission. Made before their tiles start, and anew each time that they are
 * shown: nothing that was entered for one submission can turn up in another.
 */
export class Answering {
  private readonly entries;

  /** `slide` is the page tile of the slide that the questions stand on, `all` what the submission can answer, in its order. */
  constructor(
    private readonly placements: readonly Row[],
    private readonly submission: RecordOf<'Core.Submission'>,
    private readonly slide: Id | null = null,
    private readonly all = placements,
  ) {
    const rows = placements.filter(kindOfQuestion).map(placement => ({ ...placement, _submission_data: this.storedAnswer(placement.id) }));
    this.entries = core().questions = listOf('Core.PageTile', rows, { fromServer: true });
    for (const entry of this.entries) if (entry.question) entry.setTileTypeModel();
  }

  /** Lets a question start with a text, as if that had been stored. Call it before the tiles start. */
  prefill(pageTile: Id, text: string) {
    const data = kindOfQuestion(this.placementOf(pageTile))!.question.prefilled?.(text);
    this.entries.get(pageTile)!.attributes._submission_data = recordOf('Core.SubmissionData', { data });
  }

  /** Writes the valid answers into the submission, marks the others, and says whether all were valid. */
  async validateSubmission() {
    await Promise.all(this.entries.models.map(async entry => viewOf(entry)?.preValidation()));
    const [refused] = this.entries.models.filter(entry => !this.take(entry));
    const view = refused && viewOf(refused);
    if (view) view.focusRefusal();
    else if (refused) showMessage('alert', 'A required question could not be loaded. Please try again.');
    return !refused;
  }

  release() {
    if (core().questions === this.entries) core().questions = listOf('Core.PageTile');
  }

  /** A question whose tile has not started writes nothing, so its stored answer stays. */
  private take(entry: Entry) {
    const view = viewOf(entry);
    const { _question, _tile_type_id, ...pageTile } = this.placementOf(entry.id!);
    const known = this.storedAnswer(pageTile.id);
    if (!view) return !isOn(_question?.required) || kindOfQuestion({ _tile_type_id })!.question.codec.checkAnswered(known?.get('data'));
    if (!view.validate()) return false;

    const content_area_id = this.submission.get('content_area_id');
    const place = { content_area_id, slide_id: this.slide, page_tile_id: pageTile.id, tile_type_id: _tile_type_id.id };
    const row: AnyRecord = known ?? recordOf('Core.SubmissionData');
    row.set({ ...(!known && { ...place, _page_tile_id: pageTile, _tile_type_id: { ..._tile_type_id } }), ...view.stored() });
    if (!known) this.addInOrder(row);
    entry.attributes._submission_data = row;
    return true;
  }

  /** Whoever reads the answers reads them in the order of the questions, whatever was answered first. */
  private addInOrder(row: AnyRecord) {
    const answers = this.submission.related('submission_datas')!;
    const placeOf = (answer: AnyRecord) => this.all.findIndex(({ id }) => compareIds(id, answer.get('page_tile_id')));
    const later = answers.models.findIndex(answer => placeOf(answer) > placeOf(row));
    answers.add(row, { at: later < 0 ? undefined : later });
  }

  private placementOf(pageTile: Id) {
    return this.placements.find(({ id }) => compareIds(id, pageTile))!;
  }

  private storedAnswer(pageTile: Id) {
    return this.submission.related('submission_datas')?.models.find(row => compareIds(row.get('page_tile_id'), pageTile));
  }
}
