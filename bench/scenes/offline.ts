/*
 * Measures the offline copy of 10,000 pages: opening it, filling it, reading from it, and how long
 * a synchronisation keeps the page from drawing. Requests are answered from memory, so no network
 * is counted. The same work is done in a worker with bare SQLite, for comparison. The opening has
 * to run first, since it sets the copy that the others use and makes the worker's table.
 */
import '../../src/entities';
import '../../src/styles/index.css';
import { connect } from '../../src/lib/data';
import { entityOf } from '../../src/lib/entity';
import type { OfflineCopy } from '../../src/lib/offline/offline-copy';
import { openCopy } from '../../src/lib/offline/open-copy';
import { connectTo } from '../../src/lib/offline/remote';
import type { operations } from './plain-sqlite';

const pages = entityOf('Core.Page');
/**
 * The factor shares no divisor with 10,000, so each name occurs once and in mixed order. Each of
 * the 100 parents gets 100 pages.
 */
const answer = JSON.stringify(
  Array.from({ length: 10_000 }, (_, index) => ({
    ...pages.initial,
    id: index + 1,
    name: `Page ${(index * 7919) % 10_000}`,
    slug: `page-${index}`,
    html: 'Some words about it. '.repeat(10),
    parent_id: (index % 100) + 1,
    created: '2026-01-01 10:00:00',
    modified: '2026-01-01 10:00:00',
  })),
);

const blob = new Blob([answer]);

let copy: OfflineCopy;
let requests = 0;
connect({
  send(address) {
    requests++;
    return new Response(address.includes('last_sync') ? '[]' : blob, { headers: { date: new Date().toUTCString() } });
  },
});

const plain = new Worker(new URL('./plain-sqlite.ts', import.meta.url), { type: 'module' });
/**
 * Messages bear no name, so only one operation may be under way at a time.
 */
const told = () => new Promise<number>(resolve => plain.addEventListener('message', ({ data }) => resolve(data), { once: true }));
// The worker's first message says that it is ready; taking it here keeps it from passing for a
// result.
await told();

function byHand<Name extends keyof typeof operations>(name: Name, given: Parameters<(typeof operations)[Name]>[0]) {
  plain.postMessage([name, given]);
  return told();
}

async function timed(work: () => Promise<unknown>, times = 1) {
  const start = performance.now();
  for (let turn = 0; turn < times; turn++) await work();
  // The mean of all turns: 1,000 reads in 250 ms make 0.25 each.
  return (performance.now() - start) / times;
}

export async function opening() {
  const time = await timed(async () => {
    copy = (await openCopy(connectTo({ name: 'bench.db' }).tables, { features: [], owner: 1, mayDrop: () => true }))!;
  });
  // The copy's own definitions, so that both databases have the same table and indexes. SQLite's
  // automatic indexes have no text, hence the condition.
  const schema = await copy.tables.runSql('SELECT sql FROM sqlite_master WHERE tbl_name = ? AND sql NOT NULL', pages.table);
  await byHand('run', schema.map(({ sql }) => sql).join(';'));
  return time;
}

export async function copying() {
  // Emptied outside the clock, so every run copies into an empty table.
  await copy.tables.empty();
  return timed(() => copy.tables.pulled(pages.name, blob, 1));
}

export async function copyingPlain() {
  await byHand('run', `DELETE FROM ${pages.table}`);
  return byHand('copy', answer);
}

export const one = () => timed(() => copy.read(pages, '/77', ''), 1000);
export const onePlain = async () => (await byHand('one', 1000)) / 1000;
export const page = () => timed(() => copy.read(pages, '', '?CorePage_parent_id=7&sort=name&page=1&per_page=50'), 300);
export const pagePlain = async () => (await byHand('page', 300)) / 300;

/** The longest time for which nothing could be drawn. */
async function longestPause(work: () => Promise<unknown>) {
  let [last, longest] = [performance.now(), 0];
  // The timer can fire only when the page is free, so the widest gap between two turns shows the
  // longest stretch of work.
  const watch = setInterval(() => {
    longest = Math.max(longest, performance.now() - last);
    last = performance.now();
  });
  await work();
  clearInterval(watch);
  return longest;
}

export async function pauseInSync() {
  await copy.tables.empty();
  return longestPause(() => copy.synchronise());
}

/**
 * Half a second without work shows how wide the gaps are anyway.
 */
export const pauseAtRest = () => longestPause(() => new Promise(resolve => setTimeout(resolve, 500)));

export async function requestsOfQuietSync() {
  // Counts this synchronisation alone. It is a quiet one only if another has brought the copy up
  // to date before.
  requests = 0;
  await copy.synchronise();
  return requests;
}
