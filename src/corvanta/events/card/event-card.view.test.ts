/*
 * Draws cards in a real browser to check what the records alone do not show: the text of the
 * question before leaving, and the shape in which a picture is laid out.
 */
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { show } from '../../../gallery/testing';
import { Emitter, recordOf } from '../../../lib/data';
import { openLine } from '../../../lib/data/testing/line';
import '../../model';
import { PostCard } from '../../posts/card';
import { initialiseGlobals } from '../../state';
import { CorvantaMainEventsTileDetailsSidePanelView as EventCard } from '.';

test('whoever removes themselves from an event reads first from which, and that the places of their guests go too', async () => {
  initialiseGlobals();
  openLine();
  // More than 1 in max_tickets is what adds the sentence about tickets for others.
  const booked = { name: 'Film', start: '2999-01-01 10:00:00', attendance_status: 'PAID', max_tickets: 4 };
  show(() => new EventCard({ model: recordOf('Corvanta.Event', { id: 1, ...booked }), vent: new Emitter() }));
  await page.getByRole('button', { name: 'Remove me from this event' }).click();
  await expect
    .element(page.getByRole('dialog'))
    .toHaveTextContent('no refunds available Any tickets for others go too. Film, Tuesday 1st Jan 10:00 AM');
});

test('a poster is seen whole in an open event and in a post', async () => {
  initialiseGlobals();
  openLine();
  const data = 'data:image/svg+xml,<svg xmlns="http://www.w3.org/2000/svg" width="300" height="400"/>';
  const values = { id: 1, feature_image: 2, _feature_image: { id: 2, data } };
  const cards = [
    new EventCard({ model: recordOf('Corvanta.Event', values), vent: new Emitter() }),
    new PostCard({ model: recordOf('Corvanta.Post', values) }),
  ];
  for (const card of cards) {
    const poster = show(() => card).el.querySelector('img')!;
    // The event card loads its picture lazily, so one out of sight might not load, and decode
    // would wait for it.
    poster.loading = 'eager';
    await poster.decode();
    const { width, height } = poster.getBoundingClientRect();
    // The picture is 300 by 400, so a box cropped to another shape would miss 4/3.
    expect(height / width).toBeCloseTo(4 / 3);
  }
});
