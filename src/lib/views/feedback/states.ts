import inbox from '@tabler/icons/outline/inbox.svg?raw';
import unplugged from '@tabler/icons/outline/plug-connected-x.svg?raw';
import { html, nothing } from 'lit-html';
import { isClosed, isMissing } from '../../data';
import { icon } from '../icon';
import { failureText } from './messages';
import { View } from '../view';

interface Empty {
  text?: string;
  /** An icon, imported as text. */
  picture?: string;
  /** The way on: buttons or links. */
  actions?: unknown;
}

interface Failed {
  text?: string;
  /** What went wrong. It is told under the text, or in its place. */
  problem?: unknown;
  retry?(): void;
  back?(): void;
}

/** For what could not be fetched. What was deleted, or is not shown to this person, does not come by trying again: only the way back is left. */
export const failedFetch = (problem: unknown, { retry, back }: Pick<Failed, 'retry' | 'back'>): Failed =>
  isMissing(problem) ? { text: 'This cannot be shown. It may have been deleted, or be meant for others.', back } : { problem, retry, back };

const lines = () => html`<div><i class="skeleton line"></i><i class="skeleton line short"></i></div>`;

const skeletons = {
  cards: () =>
    html`<div class="card"><i class="skeleton picture"></i><i class="skeleton line"></i><i class="skeleton line short"></i></div>`,
  lines,
  /** The same on a card of their own. */
  card: lines,
  rows: () => html`<div class="coming-row"><i class="skeleton line"></i><i class="skeleton line"></i></div>`,
};
export type LoadingShape = keyof typeof skeletons;

/** Nothing there, said in words. */
export function emptyState({
  text = 'There are no results at the moment. Please check back later.',
  picture = inbox,
  actions,
}: Empty = {}) {
  return html`
    <div class="veska-empty">
      <span>${icon(picture)}</span>
      <p>${text}</p>
      ${actions ? html`<div class="button-group">${actions}</div>` : nothing}
    </div>`;
}

/**
 * Stands below the rows of a list for good, so that what another search changes in it is heard: how many rows there are,
 * which the others see, or why there are none. While an answer is on its way it says nothing.
 */
export const foundStatus = (count: string | undefined, none?: unknown) =>
  html`<div role="status" class="found">${none ?? (count ? html`<span class="only-heard">${count}</span>` : nothing)}</div>`;

/** Stands for what is on its way, in its shape. It appears only when the wait is long enough to be noticed. */
export function loadingState(shape: LoadingShape = 'lines') {
  return html`<div class="veska-loading ${shape === 'card' ? shape : ''}" role="status" aria-label="Loading">${[1, 2, 3].map(skeletons[shape])}</div>`;
}

/** The notice that something failed, with buttons to try again or go back. */
export function failedState({ problem, text = problem ? '' : 'This page could not be opened.', retry, back }: Failed = {}) {
  return html`
    <div class="veska-empty failed" role="alert">
      <span>${icon(unplugged)}</span>
      <p>${[text, problem && failureText(problem)].filter(Boolean).join('\n')}</p>
      <div class="button-group">
        ${retry && !isClosed(problem) ? html`<button type="button" class="button" @click=${() => retry()}>Try again</button>` : nothing}
        ${back ? html`<button type="button" class="button quiet" @click=${() => back()}>Back</button>` : nothing}
      </div>
    </div>`;
}

export class EmptyView extends View<Empty> {
  override template() {
    return emptyState(this.options);
  }
}

export class LoadingView extends View<{ shape?: LoadingShape }> {
  override template() {
    return loadingState(this.options.shape);
  }
}

export class FailedView extends View<Failed> {
  override template() {
    return failedState(this.options);
  }
}
