/*
 * Checks the rules behind the post composer: which buttons a mode offers, what a schedule may
 * contain, and what copies for and from the library keep. Each function is called directly with a
 * fixed moment where time matters, so no form is drawn and no clock is read.
 */
import { expect, test } from 'vitest';
import { recordOf } from '../../../lib/data';
import type { Row } from '../../../lib/entity';
import '../../records';
import { controlsFor, mainOf, type Mode } from './controls';
import { draftFrom, libraryCopyOf, problemsOf, publishedNow, usualSchedule } from './drafts';

/**
 * The values count as stored on the server, so later edits of a copy can be told from what was
 * there before.
 */
const stored = (values = {}) => recordOf('Corvanta.Post').set({ id: 1, title: 'Lift', ...values }, { fromServer: true });

// The order of the words matters, since the controls are joined and compared as one text.
test.each<[Mode, string]>([
  [{ isLibrary: true, isPublished: true, isPreviewOnly: true }, 'Save Delete Preview Apply Close'],
  [{ isLibrary: true, isCreate: true }, 'Create Preview Close'],
  [{ isLibrary: true, isPreview: true }, 'Back Close'],
  [{ isPublished: true, isPreviewOnly: true }, 'Edit Delete'],
  [{ isPublished: true, isPreview: true }, 'Save Back'],
  [{ isPublished: true, isLive: true }, 'Preview Unpublish Cancel Library'],
  [{ isCreate: true, isPreview: true }, 'Back Close'],
  [{ isPreview: true }, 'Publish Back Close'],
  [{ isPreviewOnly: true }, 'Save Delete Preview Library Close'],
  [{ isLocked: true, isPublished: true, isPreviewOnly: true }, 'Library'],
  [{ isLocked: true }, 'Preview Library Close'],
  [{ isLocked: true, isPreview: true }, 'Back Close'],
  [{ isLocked: true, isLibrary: true }, 'Preview Apply Close'],
])('%j offers %s', (mode, controls) => expect(controlsFor(mode).join(' ')).toBe(controls));

test('whoever corrects a post that is out is led on to its preview, where it is saved', () =>
  expect(mainOf(controlsFor({ isPublished: true, isLive: true }))).toBe('Preview'));

// Five minutes after 23:58 is 00:03 in the next year. The end is counted from the present moment,
// so it falls at 23:58, a full day later.
test('the usual schedule crosses the end of the year', () =>
  expect(usualSchedule(new Date(2024, 11, 31, 23, 58))).toEqual({ schedule_date: '01-01-2025 00:03', end_date: '01-01-2025 23:58' }));

const past = { is_scheduled: 1, schedule_date: '01-03-2025 09:00', end_date: '09-03-2025 09:00' };

// The present is 5 March 2025, 12:00:30. A start at 12:00 passes although it is 30 seconds ago,
// because the minute is still running. The start of `past` is refused as a new edit, but accepted
// where it was stored already and only the end is moved.
test.each([
  ['a start in the past', {}, past, ['schedule_date']],
  ['a start in this very minute', {}, { ...past, schedule_date: '05-03-2025 12:00' }, []],
  ['an end before the start', {}, { ...past, schedule_date: '10-03-2025 09:00' }, ['end_date']],
  ['a schedule without dates', {}, { is_scheduled: 1 }, ['schedule_date', 'end_date']],
  ['a running post that is given more time', past, { end_date: '20-03-2025 09:00' }, []],
  ['the old schedule of a template', { is_library: 1 }, past, []],
  ['a link that would run a script', {}, { hyperlink: 'javascript:alert(1)' }, ['hyperlink']],
  ['a stored link that was not touched', { hyperlink: 'www.example.org' }, { title: 'Lifts' }, []],
])('%s', (_, before, edits, refused) => {
  // The edits go onto a copy, so the stored post remains as the state to compare with.
  const post = stored(before);
  const draft = post.copy().set(edits as Row);
  draft.checks = () => problemsOf(draft, post, new Date(2025, 2, 5, 12, 0, 30));
  expect(Object.keys(draft.validate() ?? {})).toEqual(refused);
});

/**
 * The time of creation is used as a start that surely lies in the past. At noon on 28 February, a
 * schedule from 4 to 6 March gets this start and keeps its end, while one that ended on 21
 * February is switched off.
 */
const written = '2025-02-27 16:20:00';
test.each([
  ['has begun and ends as planned', ['04-03-2025 09:00', '06-03-2025 09:00'], { is_scheduled: 1, schedule_date: written }],
  [
    'has begun, also where a clock that is ahead shows it as running',
    ['28-02-2025 11:00', '06-03-2025 09:00'],
    { is_scheduled: 1, schedule_date: written },
  ],
  ['no longer counts when it is over', ['20-02-2025 09:00', '21-02-2025 09:00'], { is_scheduled: 0 }],
])('the schedule of a post that is published by hand %s', (_, [schedule_date, end_date], sent) => {
  const post = stored({ is_scheduled: 1, schedule_date, end_date, created: written });
  expect(publishedNow(post, new Date(2025, 1, 28, 12))).toEqual({ is_published: 1, ...sent });
});

test('a copy for the library, and a draft from it, are new and aimed at nobody', () => {
  const post = stored({
    is_published: 1,
    propertys: [1],
    _propertys: [{ id: 1 }],
    students: [2],
    portfolios: [3],
    corporate_manager_id: 4,
    event_id: 5,
  });
  const [template, draft] = [libraryCopyOf(post).toJSON(), draftFrom(post).toJSON()];
  expect(template).toMatchObject({ title: 'Lift', is_library: 1, corporate_manager_id: 4, event_id: 5 });
  expect(draft).toMatchObject({ title: 'Lift', is_library: 0, is_published: 0, corporate_manager_id: null, event_id: null });
  // Three different values prove that neither copy took over the `cid` of the post or of the
  // other.
  expect(new Set([post.toJSON().cid, template.cid, draft.cid]).size).toBe(3); // Sent again, each is known by its own.
  // An empty list would survive the filter, so the targets must be absent, not just empty.
  for (const copy of [template, draft]) expect([copy.id, copy.propertys, copy.portfolios, copy.students].filter(Boolean)).toEqual([]);
});
