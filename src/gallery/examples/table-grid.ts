/*
 * Shows an editable table over a few posts, in a plain, a grouped and an empty state. The columns
 * name a cell class and the attribute it edits, and the table gets them together with the
 * collection. Posts are listed anew for each table, whereas the column list is a constant used by
 * two of them.
 */
import '../../entities';
import {
  Tablegrid,
  TablegridCheckboxField,
  TablegridDateField,
  TablegridDeleteButtonField,
  TablegridSelectField,
  TablegridTextareaField,
  TablegridTextField,
  type GridColumn,
} from '../../lib/controls/tablegrid';
import { listOf } from '../../lib/data';
import { group } from '../example';

/**
 * The second post has neither an end date nor details, so the date and textarea cells also meet
 * missing values.
 */
const posts = () =>
  listOf('Corvanta.Post', [
    { title: 'Lift out of service', type: 'notice', feature_image: 1, is_published: 1, end_date: '2027-03-19', details: 'Until Friday.' },
    { title: 'New bike shed', type: 'notice', feature_image: 2, is_published: 0 },
    { title: 'Fire drill', type: 'alert', feature_image: 3, is_published: 1, end_date: '2027-04-02' },
  ]);

/**
 * Cells are given as classes, not as instances, since one column needs a cell for each row. The
 * delete button column has no attribute because it acts on the row as a whole.
 */
const columns: GridColumn[] = [
  { cell: TablegridTextField, attribute: 'title' },
  { cell: TablegridSelectField, attribute: 'type' },
  { cell: TablegridDateField, attribute: 'end_date' },
  { cell: TablegridCheckboxField, attribute: 'is_published', display: 'Published' },
  { cell: TablegridTextareaField, attribute: 'details' },
  { cell: TablegridDeleteButtonField },
];

export const grids = group({
  title: 'Editable table',
  note: 'Tablegrid',
  isWide: true,
  examples: {
    // With autosave off, editing a cell in the gallery is not meant to send the record anywhere.
    filled: () => new Tablegrid({ collection: posts(), columns, autosave: false }),
    grouped: () =>
      new Tablegrid({
        collection: posts(),
        columns: [{ attribute: 'type' }, { attribute: 'title' }, { attribute: 'end_date', value: 'Open' }],
        // The returned value decides the group: two posts are of type notice and one is an alert,
        // which makes two groups. These columns name no cell class.
        groupBy: post => post.get('type'),
      }),
    empty: () => new Tablegrid({ collection: listOf('Corvanta.Post'), columns }),
  },
});
