import { models, vent } from '../lib/data';
import { feature } from '../lib/shell';

export const Image = feature('Image', {
  Model: models('Image'),
  lateDefinitions: () => import('./definitions'),
  published: () => import('./values'),
  start() {
    // In a browser the pages on the device could not fetch this code once the network is gone.
    vent.on('trigger:app:databaseReady', () => void Promise.allSettled([import('./tiles/image/screens')]));
  },
});
