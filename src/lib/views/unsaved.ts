import { within } from '../data';
import { confirm } from './feedback/confirm';

export interface LossQuestion {
  title?: string;
  message: string;
  /** The first gives the work up. */
  answers?: readonly [lose: string, keep: string];
  /** For work that lasts longer than its fields: whether something would really be lost. */
  isNeeded?(): boolean;
}

/** Forms, and whatever else holds work until it is saved, with what is asked before that is lost. */
const holders = new WeakMap<Element, LossQuestion>();

interface Save {
  /** Whose work it stores. */
  element: Element;
  /** Whether it succeeded. */
  end: Promise<boolean>;
  /** The same, or nothing where that takes longer than people are kept waiting. */
  outcome: Promise<boolean | undefined>;
}

/** Those that are on their way. */
const saves = new Set<Save>();

/** What is on its way while its screen goes on. */
const underWay = new Set<Promise<unknown>>();

let lastEntry: HTMLElement | null = null;
let isFollowing = false;
let isAsking = false;
/** Counts the ways out that were tried: of several that wait for a save, the last is taken. */
let attempts = 0;
/** Whoever leaves a save that has no answer by then is asked. */
const longestWait = 3000;
const unanswered: LossQuestion = { message: 'This is still being saved. Do you want to leave without waiting for the answer?' };

/** Protects what is entered in this element: whoever takes it off the page has to ask `mayLeave` or `whenFree`. */
export function holdWork(element: HTMLElement, question: Partial<LossQuestion> = {}) {
  followEntries();
  // Other programs ask here whether to save, and "Yes" does.
  holders.set(element, { message: 'Do you want to discard your changes?', answers: ['Discard', 'Keep editing'], ...question });
}

/** During its save nothing in this element can be changed, and whoever leaves it waits for the answer: a refused one needs its form. */
export async function whileSaving<Result>(element: Element, save: Promise<Result>) {
  const end = save.then(
    result => result !== false,
    () => false,
  );
  const entry = { element, end, outcome: within(longestWait, end) };
  saves.add(entry);
  try {
    return await save;
  } finally {
    saves.delete(entry);
  }
}

/** For what goes on beside its screen, such as a change that is sent. It blocks nothing, but whoever leaves the whole page before its end is asked. */
export function whileUnderWay<Result>(work: Promise<Result>) {
  followEntries();
  underWay.add(work);
  return work.finally(() => underWay.delete(work));
}

/** Whether this element stands where work is being saved. */
export const isBeingSaved = (part: Element) => [...saves].some(({ element }) => element.contains(part));

/** From the first call on, the page knows where somebody has entered something. */
export function followEntries() {
  if (isFollowing) return;
  isFollowing = true;
  // The browser tells only of what is typed. A control raises "written" also for what is picked or drawn.
  for (const entry of ['input', 'written']) document.addEventListener(entry, ({ target }) => touch(target as HTMLElement), true);
  window.addEventListener('beforeunload', leaving => wouldLosePage() && leaving.preventDefault());
  // Safari takes inputs with "off" for secret, and empties them when Back shows the page again: all would seem to be lost.
  window.addEventListener('pagehide', () => {
    for (const input of document.querySelectorAll('input[autocomplete=off]')) input.removeAttribute('autocomplete');
  });
}

/** Notes that somebody has entered, removed or moved something here. The events of inputs and controls do it by themselves. */
export function touch(field: HTMLElement) {
  if (!field.contains(lastEntry)) lastEntry = field;
  mark(field);
  if (field.closest('[type=search], [role=search]')) return; // What is looked for is no work.
  for (let around: HTMLElement | null = field; around; around = around.parentElement) if (holders.has(around)) mark(around);
  // The page around a frame has no other way to know.
  window.frameElement?.dispatchEvent(new Event('input', { bubbles: true }));
}

/** Whether somebody has entered something here that was neither saved nor given up. */
export const isTouched = (part: HTMLElement) => marked([part]).length > 0;

/** What was entered here is saved, or given up: nobody is asked about it, or has to wait for its save. */
export function settleWork(part: HTMLElement) {
  for (const { dataset } of marked([part])) delete dataset.touched;
  for (const save of savesOf([part])) saves.delete(save);
}

/** Whether something here was entered, or is being saved. */
export const wouldLoseWork = (parts: readonly HTMLElement[]) => [...touchedHolders(parts), ...savesOf(parts)].length > 0;

/** Whether something would be lost with the whole page: also what is on its way. */
export const wouldLosePage = () => underWay.size > 0 || wouldLoseWork([document.body]);

/** Whether these parts may be taken off the page. Where unsaved work would go with them, its person is asked. */
export const mayLeave = async (...parts: HTMLElement[]) => !wouldLoseWork(parts) || askFor(parts);

/** The same for a step that ends the whole page. */
export const mayLeavePage = () => mayLeave(document.body);

/**
 * Runs the step that takes these parts off the page: at once, or once its person has given up the unsaved work that would go with them.
 * While that work is being saved the step waits, and is dropped when the save is refused.
 */
export function whenFree(parts: HTMLElement | readonly HTMLElement[], step: () => unknown) {
  const leaving = [parts].flat();
  if (wouldLoseWork(leaving)) void askFor(leaving).then(isFree => isFree && step());
  else step();
}

/** Loads the page anew, at a person's press. The browsers of iPhones would not ask before that drops what was entered. */
export const reloadPage = () => whenFree(document.body, () => location.reload());

/**
 * Runs the step of a Cancel button. The press is an answer: nobody is asked whether they mean it.
 * During a save it waits, and has nothing left to cancel where that took the part away.
 */
export function giveUp(part: HTMLElement, step: () => unknown) {
  if (!savesOf([part]).length) settleWork(part);
  whenFree(part, () => part.isConnected && step());
}

async function askFor(parts: readonly HTMLElement[]): Promise<boolean> {
  const awaited = savesOf(parts);
  if (isAsking || !awaited.length) return ask(parts);
  const attempt = ++attempts;
  const outcomes = await Promise.all(awaited.map(({ outcome }) => outcome));
  if (attempt !== attempts || outcomes.includes(false)) return false;
  if (!outcomes.includes(undefined)) return mayLeave(...parts);
  return ask(parts, unanswered, Promise.all(awaited.map(({ end }) => end)));
}

/** `until` ends when there is nothing left to ask. */
async function ask(parts: readonly HTMLElement[], question = holders.get(touchedHolders(parts)[0]!)!, until?: Promise<unknown>) {
  if (isAsking) return false;
  isAsking = true;
  const { message, title, answers } = question;
  const isYes = await confirm(message, { title, warning: true, until, answers }).finally(() => (isAsking = false));
  // The answer has come while this question stood open: a save that was refused needs its form after all.
  const isAnswered = until && !savesOf(parts).length;
  const isFree = isAnswered ? !wouldLoseWork(parts) : isYes;
  if (isFree) parts.forEach(settleWork);
  // The press that led here may have taken the focus along.
  else if (!document.activeElement?.matches('input, select, textarea, [contenteditable=true]')) lastEntry?.focus({ preventScroll: true });
  return isFree;
}

const mark = ({ dataset }: HTMLElement) => {
  dataset.touched = '';
};

const marked = (parts: readonly HTMLElement[]) =>
  parts.flatMap(part => [...('touched' in part.dataset ? [part] : []), ...part.querySelectorAll<HTMLElement>('[data-touched]')]);

const touchedHolders = (parts: readonly HTMLElement[]) =>
  marked(parts).filter(element => holders.get(element)?.isNeeded?.() ?? holders.has(element));

const savesOf = (parts: readonly HTMLElement[]) => [...saves].filter(({ element }) => parts.some(part => part.contains(element)));
