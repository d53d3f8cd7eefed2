/*
 * Builds member and tile settings field groups as gallery examples. The examples are functions, so
 * loading the module constructs no control; the record and the field group come into being when an
 * example is called. The filled ones take their data from one helper that calls recordOf anew at
 * each run.
 */
import '../../entities';
import { MemberExtraFields, MemberFields, PageTileFields } from '../../lib/controls';
import { recordOf } from '../../lib/data';
import { group } from '../example';

/**
 * A function rather than a constant, so that edits made in one example do not reach the literals
 * of the next.
 */
export const mia = () =>
  recordOf('Core.Member', {
    id: 7,
    title: 'Ms',
    firstname: 'Mia',
    lastname: 'Reed',
    email: 'mia.reed@example.org',
    _member_addresss: [
      { id: 3, address: '12 Pier Road', suburb: 'Harbourside' },
      { id: 4, address: '8 Quarry Lane' },
    ],
  });

export const members = group({
  title: 'Member',
  note: 'MemberFields, MemberExtraFields',
  examples: {
    // selectedAddress 3 is the id of the Pier Road entry in the record, not a position in its
    // address list.
    empty: () => new MemberFields({ model: recordOf('Core.Member') }),
    'at the checkout': () => new MemberFields({ model: mia(), displayReadonly: true, displayAddress: true, selectedAddress: 3 }),
    'further texts': () => new MemberExtraFields({ model: mia(), fields: ['website', 'twitter'] }),
  },
});

export const wholeMember = group({
  title: 'Member, with room',
  isWide: true,
  examples: {
    'side by side': () => new MemberFields({ model: mia(), displayHorizontal: true, displayTitle: true, displayPhone: true }),
    everything: () =>
      new MemberFields({
        model: mia(),
        displayActive: true,
        displayTitle: true,
        display2FACheckbox: true,
        displayPhone: true,
        displayPassword: true,
        displayImage: true,
        displayAddress: true,
      }),
  },
});

export const pageTiles = group({
  title: 'Tile settings',
  note: 'PageTileFields',
  examples: { 'a new tile': () => new PageTileFields({ model: recordOf('Core.PageTile'), fieldId: 'CoreHtmlTile' }) },
});
