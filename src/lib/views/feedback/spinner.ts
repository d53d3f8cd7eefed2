import { html, nothing, render } from 'lit-html';
import { element, float, sink } from './top-layer';

/** Work that is over sooner than this shows nothing at all. */
const patience = 400;
/** The spinner waits this long for further work, so that it does not flicker between two steps. */
const lingering = 150;

/** Percent done, by transfer. Whoever adds a key removes it, and calls `refreshProgressBars` after each change. */
export const progressBars = new Map<string | object, number>();

let spinnersShown = 0;
let status = '';
let spinner: HTMLElement | undefined;
let timer: ReturnType<typeof setTimeout> | undefined;

/** Counted: overlapping work shares one spinner, which goes with the last `hideSpinner`. It never blocks the page. */
export function showSpinner(text?: string) {
  if (text) showStatus(text);
  if (++spinnersShown === 1) settle();
}

export function hideSpinner() {
  if (spinnersShown > 0 && --spinnersShown === 0) settle();
}

export function withSpinner<Result>(work: Promise<Result>) {
  showSpinner();
  return work.finally(hideSpinner);
}

/** One line beside the spinner that says what is being done. */
export function showStatus(text: string) {
  status = text;
  draw();
}

export const hideStatus = () => showStatus('');

export function refreshProgressBars() {
  if (spinner || !isWorking() || !timer) settle();
  draw();
}

const isWorking = () => spinnersShown > 0 || progressBars.size > 0;

function settle() {
  clearTimeout(timer);
  timer = undefined;
  if (isWorking() && !spinner) timer = setTimeout(appear, patience);
  if (!isWorking() && spinner) timer = setTimeout(disappear, lingering);
  if (!isWorking()) status = '';
}

function appear() {
  timer = undefined;
  spinner = element('div', 'veska-spinner');
  spinner.role = 'status';
  draw();
  float(spinner);
}

function disappear() {
  timer = undefined;
  sink(spinner);
  spinner = undefined;
}

function draw() {
  if (!spinner) return;
  spinner.classList.toggle('showing-progress', progressBars.size > 0);
  render(
    html`
    <i></i><span class=${status ? '' : 'only-heard'}>${status || 'Loading'}</span>
    ${progressBars.size ? html`<ul class="veska-global-progress-bar-wrapper">${[...progressBars.values()].map(bar)}</ul>` : nothing}`,
    spinner,
  );
}

const bar = (percent: number, position: number) => html`
  <li data-progress-id=${position}><progress max="100" value=${percent}></progress>${Math.round(percent)}%</li>`;
