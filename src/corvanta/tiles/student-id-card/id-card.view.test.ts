/*
 * Shows the ID card before the universities have been fetched, then answers that request and waits
 * for the name to appear.
 */
import { expect, test } from 'vitest';
import { show } from '../../../gallery/testing';
import { recordOf } from '../../../lib/data';
import { openLine } from '../../../lib/data/testing/line';
import type { AnyView } from '../../../lib/views';
import { initialiseGlobals } from '../../state';
import card from './screens';

test('a university that comes late comes onto the card', async () => {
  const line = openLine();
  const state = initialiseGlobals();
  // The university_id must match the id in the answer below.
  state.currentUser = recordOf('Corvanta.Student', { id: 7, university_id: 2 });
  const { el } = show(() => (card.routes![''] as () => AnyView)());
  // Fetched after the card is shown, so the name can come only through a redraw.
  void state.currentUniversities.fetch();
  (await line.call(0)).answer([{ id: 2, name: 'Ferngate University' }]);
  await expect.poll(() => el.textContent).toContain('Studying at Ferngate University');
});
