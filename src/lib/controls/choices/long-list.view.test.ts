/*
 * Checks in a browser that long lists show their first records at once and fetch others only when
 * needed. `openHouse` puts a fake server behind the data layer and returns a log that grows with
 * each request, so the tests can compare what was chosen as well as what was asked. It has to run
 * before `choices()`, which starts fetching immediately.
 */
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import '../../../entities';
import { show } from '../../../gallery/testing';
import { connect, recordOf } from '../../data';
import { ComboBox, PepperBox } from '..';
import { fetchLongList } from './long-list';

/**
 * 1200 is above the 1000 up to which `fetchLongList` gets the rest by itself, so the list stays
 * cut short at 200.
 */
const residents = Array.from({ length: 1200 }, (_, at) => ({ id: at + 1, member_name: `Resident ${at + 1}` }));

/** A server with many residents. Not every one knows a search by name. */
function openHouse({ searches = true } = {}) {
  const asked: string[] = [];
  connect({
    send(address) {
      const query = new URL(address, 'http://house').searchParams;
      const [name, size] = [query.get('CorvantaStudent_member_name'), query.get('per_page')];
      // A search is logged by its text, a request with a page size as "some", and one without as
      // "all".
      asked.push(name ?? (size ? 'some' : 'all'));
      // With `searches` off the name is ignored, and the answer holds records that do not match.
      // `lookFor` must notice this and fetch everything.
      const found = residents.filter(({ member_name }) => !name || !searches || member_name.includes(name));
      return Response.json(size ? { state: { total: found.length, page: 1 }, items: found.slice(0, Number(size)) } : found);
    },
  });
  return asked;
}

const choices = () => ({ options: fetchLongList('Corvanta.Student', []) });
const option = (name: string) => page.getByRole('option', { name, exact: true });

test.each([
  ['is found by the server', true, 'Resident 1150', ['some', 'Resident 1150']],
  ['is looked for among all where the server knows no such search', false, 'Resident 1150', ['some', 'Resident 1150', 'all']],
  ['is looked for among all where the server finds it written otherwise', true, 'résident 1150', ['some', 'résident 1150', 'all']],
])('of more choices than come at once, one that is typed %s', async (_, searches, typed, requests) => {
  const asked = openHouse({ searches });
  const model = recordOf('Corvanta.Event', { students: [] });
  show(() => new PepperBox({ model, name: 'students', ...choices() }));
  // Resident 7 is among the first 200, so seeing it means that the first records are there before
  // anything is typed.
  await expect.element(option('Resident 7')).toBeInTheDocument();
  await page.getByRole('searchbox').fill(typed);
  await userEvent.dblClick(option('Resident 1150'));
  expect([model.get('students'), asked]).toEqual([[1150], requests]);
});

test('"Select All" takes also the choices that have not come yet', async () => {
  openHouse();
  const model = recordOf('Corvanta.Event', { students: [] });
  const field = show(() => new PepperBox({ model, name: 'students', ...choices() }));
  await expect.element(option('Resident 7')).toBeInTheDocument();
  await page.getByRole('button', { name: 'Select All', exact: true }).click();
  // Most residents are still to come at the click, so the count waits until the field has settled.
  await field.settle();
  expect(model.get('students')).toHaveLength(1200);
});

test('a list names its choice before that has come, and has all others once somebody reaches for it', async () => {
  const asked = openHouse();
  // Resident 1150 is outside the first 200: its name can only come from the record held under
  // "_student_id".
  const model = recordOf('Corvanta.Holiday', { _student_id: residents[1149] });
  const { el } = show(() => new ComboBox({ model, name: 'student_id', ...choices() }));
  await expect.element(page.getByRole('combobox')).toHaveDisplayValue('Resident 1150');
  expect([asked, el.textContent]).toEqual([['some'], expect.not.stringContaining('not among')]);
  await userEvent.tab();
  await page.getByRole('combobox').selectOptions('Resident 1100');
  expect([model.get('student_id'), model.related('student_id')!.get('member_name')]).toEqual([1100, 'Resident 1100']);
});
