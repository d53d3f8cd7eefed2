/*
 * Checks that records offered as choices get names a person can tell apart, and that a column
 * naming related records stays empty where there are none. Rows become records through
 * `blank.record`; the first test passes them to `learn` and reads `textOf`, the second calls
 * `cellsOf` directly.
 */
import { expect, it } from 'vitest';
import '../../entities';
import { blank } from '../data';
import { entityOf, type EntityName, type Row } from '../entity';
import { columnOf } from './columns';
import { cellsOf, Naming } from './naming';

// A shared name first gets its details, and an id only if it is still shared: one Quiz gains its
// start and needs no id, while two Norths end in #1 and #3. In `7, Skip #6` the id is that of the
// related logic, not of the action, whose id is 1.
it.each<[EntityName, Row[], string[]]>([
  ['Corvanta.Region', [{ name: 'North' }, { name: 'South' }, { name: 'North' }, {}], ['North #1', 'South', 'North #3', 'Region 4']],
  ['Corvanta.Event', [{ name: 'Quiz', start: '2040-02-01 18:00:00' }, { name: 'Quiz' }], ['Quiz, 01-02-2040 18:00', 'Quiz']],
  [
    'Core.DataSet',
    [
      { name: 'Extras', foreign_type: 'Core.CoreDocument' },
      { name: 'Extras', foreign_type: 'Core.CoreDocument' },
    ],
    ['Extras, Core.CoreDocument #1', 'Extras, Core.CoreDocument #2'],
  ],
  [
    'Core.WorkflowApprovalStatementEntity',
    [{ foreign_key: 3, _approval_statement_id: { id: 1, type: 'Head office' } }],
    ['3, Head office'],
  ],
  [
    'Core.Action',
    [
      { skip: '7', _logic_id: { id: 6, name: 'Skip' } },
      { skip: '7', _logic_id: { id: 9, name: 'Skip' } },
    ],
    ['7, Skip #6', '7, Skip #9'],
  ],
  [
    'Core.Page',
    ['contact', 'contact-larkfield'].map(slug => ({ name: 'Contact', slug })),
    ['Contact, contact', 'Contact, contact-larkfield'],
  ],
  ['Core.EventOccurrence', [{ start_date: '2040-02-01', _event_id: { id: 1, name: 'Quiz' } }], ['01-02-2040, Quiz']],
  [
    'Corvanta.EventSharePostImage',
    [
      { _image: { id: 1, name: '1.jpg' }, _event_id: { id: 1, name: 'Quiz', _property_id: { id: 1, name: 'Wattle House' } } },
      { _image: { id: 2, name: '1.jpg' }, _event_id: { id: 2, name: 'Ball' } },
    ],
    ['1.jpg, Quiz, Wattle House', '1.jpg, Ball'],
  ],
  ['Corvanta.UniversityContactDetails', [{ university_contact: 'care@example.org' }], ['care@example.org']],
])('choices of %s can be told apart', (name, rows, texts) => {
  // Ids follow the position, so #3 is the third row. `learn` has to run before `textOf`, which
  // otherwise falls back to `displayText`.
  const entity = entityOf(name);
  const records = rows.map((row, at) => blank.record(entity, { id: at + 1, ...row }));
  const naming = new Naming(entity);
  naming.learn(records);
  expect(records.map(naming.textOf)).toEqual(texts);
});

it.each<[EntityName, string, Row]>([
  ['Core.Page', 'parent_id', { id: 1, name: 'Home' }],
  ['Core.Submission', 'user_id', { id: 1, email: 'Home' }], // It is called after its user, who may have left.
])('a column of %s that names related records is empty where there is none, however that is stored', (name, key, related) => {
  const entity = entityOf(name);
  const records = [{ [key]: 0 }, { [key]: null }, { [key]: 1, [`_${key}`]: related }];
  const cells = cellsOf(
    columnOf(entity, key),
    records.map((row, at) => blank.record(entity, { id: at + 1, ...row })),
  );
  // `cellsOf` sees three related ids, "0", "null" and "1", the first two with an empty text. Being
  // alike they would be marked with their ids, but an empty name stays empty; otherwise the cells
  // would read " #0" and " #null".
  expect(cells).toEqual(['', '', 'Home']);
});
