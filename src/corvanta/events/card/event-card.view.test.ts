import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { show } from '../../../gallery/testing';
import { Emitter, recordOf } from '../../../lib/data';
import { openLine } from '../../../lib/data/testing/line';
import '../../model';
import { initialiseGlobals } from '../../state';
import { CorvantaMainEventsTileDetailsSidePanelView as EventCard } from '.';

test('whoever removes themselves from an event reads first that the places of their guests go too', async () => {
  initialiseGlobals();
  openLine();
  const booked = { name: 'Film', start: '2999-01-01 10:00:00', attendance_status: 'PAID', max_tickets: 4 };
  show(() => new EventCard({ model: recordOf('Corvanta.Event', { id: 1, ...booked }), vent: new Emitter() }));
  await page.getByRole('button', { name: 'Remove me from this event' }).click();
  await expect.element(page.getByRole('dialog')).toHaveTextContent('no refunds available Any tickets for others go too.');
});
