/*
 * Stands in for a card reader with two routes and seeds the pages for scanning and location. The
 * upload answers an id, and the status route works out everything from that id and the clock, so
 * no state is shared between them.
 */
import { bodyOf } from '../../http/requests';
import { Problem } from '../../problem';
import type { Host } from '../host';

const businessCard = { name: 'Ana Ferreira (sample)', company: 'Tallow Bay Linen', phone: '02 5550 1234', email: 'ana@example.com' };
/**
 * In milliseconds, as it is added to the clock's time to make the id.
 */
const readingTime = 400;

export const scanning: Host = {
  name: 'Card scanning and location',
  about: 'Read a business card from a picture; ask for the position, cross a geofence, meet a beacon.',
  links: [
    { text: 'Scan a card', address: '/examples/card-scan' },
    { text: 'Location', address: '/examples/location' },
  ],

  /** Nothing is kept of a task: its id says when it is done, or that it has failed. */
  routes(server) {
    server.app.post('/feature/core/core/ocr/processBusinessCard', async c => {
      server.signedIn(c);
      const { file } = await bodyOf(c);
      // A missing field or plain text under this name ends here with 400.
      if (!(file instanceof Blob)) throw new Problem(400, 'No image provided');
      return c.json({ id: file.type.startsWith('image/') ? Date.now() + readingTime : 'unreadable' });
    });
    server.app.get('/feature/core/core/ocr/getTaskStatus/:id', c => {
      server.signedIn(c);
      // The id "unreadable" becomes NaN here, which counts as failed. A numeric id is in progress
      // until its moment has passed, and then yields the same sample card whatever the picture
      // showed.
      const doneAt = Number(c.req.param('id'));
      if (!doneAt) return c.json({ status: 'ProcessingFailed' });
      return c.json(Date.now() < doneAt ? { status: 'InProgress' } : { status: 'Completed', businessCard });
    });
  },

  seed(seed) {
    const page = { show: 0, security_scheme: 'members' };
    seed.page({ ...page, name: 'Scan a card', slug: 'examples/card-scan' }, [{ tile: 'Examples.CardScanTile' }]);
    seed.page({ ...page, name: 'Location', slug: 'examples/location' }, [{ tile: 'Examples.LocationTile' }]);
  },
};
