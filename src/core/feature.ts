import { vent } from '../lib/data';
import { feature } from '../lib/shell';
import { Model } from './model';
import { AppPageTile } from './tiles/pages';

export const Core = feature('Core', {
  Model,
  lateDefinitions: () => import('./late'),
  published: () => import('./published'),
  tiles: { core_page_editor: () => import('./page-editor/screens') },
  modelVersion: 14,
  /** The question tiles of the slide that is being answered. Each slide puts a new list here: always read it afresh. */
  questions: new Model.PageTileCollection(),
  start() {
    vent.on('trigger:logout:after', () => {
      Core.questions = new Model.PageTileCollection();
    });
    // In a browser the code that shows the pages on the device could not be fetched once the network is gone.
    vent.on('trigger:app:databaseReady', () => void Promise.allSettled([AppPageTile.tile!.load()]));
  },
});
