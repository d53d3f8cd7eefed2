import { vent } from '../lib/data';
import { feature } from '../lib/shell';
import { forgetDocumentSubmission, getDocumentSubmission } from './document-submission';
import { Model } from './model';
import * as values from './values';

export const Core = feature('Core', {
  ...values,
  Model,
  tiles: { core_page_editor: () => import('./page-editor/screens') },
  getDocumentSubmission,
  /** The question tiles of the slide that is being answered. Each slide puts a new list here: always read it afresh. */
  questions: new Model.PageTileCollection(),
  start: () => vent.on('trigger:logout:after', forgetAnswers),
});

function forgetAnswers(): void {
  Core.questions = new Model.PageTileCollection();
  forgetDocumentSubmission();
}
