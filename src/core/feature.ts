import { feature } from '../lib/shell';
import { getDocumentSubmission } from './document-submission';
import { Model } from './model';

export const Core = feature('Core', {
  Model,
  getDocumentSubmission,
  /** The question tiles of the slide that is being answered. Each slide puts a new list here: always read it afresh. */
  questions: new Model.PageTileCollection(),
});
