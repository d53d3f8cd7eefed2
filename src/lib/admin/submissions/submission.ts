/*
 * Shows a single submission below the shared title bar. Showing the view starts a fetch from the
 * server, whose outcome replaces `state` and is followed by a render; from that state the content
 * is chosen: failure, loading or the answers. Retry after a failure runs the same load again.
 */
import { html, nothing } from 'lit-html';
import { recordOf } from '../../data';
import type { Id } from '../../entity';
import { GoogleMap } from '../../map';
import { failedFetch, failedState, loadingState, richText, View, type AnyView } from '../../views';
import { titleBar, type Titled } from './frame';

export interface SubmissionViewOptions extends Titled {
  id: Id;
  /** Further buttons, beside Back, once the submission is there. */
  commands?: unknown;
  /** Shows where it was made, in place of the usual map. */
  place?(spot: Spot): AnyView;
}

export interface Spot {
  latitude: number | null;
  longitude: number | null;
}

/** Stands for a position that was not recorded. */
export const nowhere = -999;

/** One submission: where it was made, and its answers as the server writes them. */
export class SubmissionView extends View<SubmissionViewOptions> {
  static override className = 'admin-screen';

  private readonly submission = recordOf('Core.Submission', { id: this.options.id });
  /**
   * Empty until the first answer, then either `isThere` or `problem`, never both, as a load
   * replaces the whole object. During a retry the old problem stays until the new answer comes.
   */
  private state: { isThere?: boolean; problem?: unknown } = {};

  override onShow() {
    void this.load();
  }

  override template() {
    const { about, id, commands } = this.options;
    // For submission 12, "Survey" becomes "Survey, submission 12"; without `about` it reads
    // "Submission 12".
    return html`${titleBar({ ...this.options, about: about ? `${about}, submission ${id}` : `Submission ${id}` }, this.state.isThere ? commands : nothing)}${this.content()}`;
  }

  private content() {
    const { isThere, problem } = this.state;
    if (problem) return failedState(failedFetch(problem, { retry: () => void this.load(), back: this.options.back }));
    if (!isThere) return loadingState();
    return html`<div class="card submission">${this.map()}<div class="answers">${richText(this.submission.get('plainhtml'))}</div></div>`;
  }

  private map() {
    const spot = { latitude: this.submission.get('latitude'), longitude: this.submission.get('longitude') };
    // A caller's own place gets the spot even if it was not recorded, and has to cope with null
    // and -999 itself.
    if (this.options.place) return this.place('map', () => this.options.place!(spot));
    // One unrecorded coordinate is enough to leave out the map. Zero is a real position and is
    // drawn.
    if (Object.values(spot).some(degrees => degrees === null || degrees === nowhere)) return nothing;
    return this.place('map', () => new GoogleMap({ fieldId: 'SubmissionLocation', label: 'Location', markers: [spot], height: 320 }));
  }

  private async load() {
    // Failure becomes a state as well, so callers can drop the promise without an unhandled
    // rejection.
    this.state = await this.submission.fetch({ params: { expand: ['all', 'plainhtml'] } }, { from: 'server' }).then(
      () => ({ isThere: true }),
      problem => ({ problem }),
    );
    this.render();
  }
}
