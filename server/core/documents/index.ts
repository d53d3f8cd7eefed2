import type { ServerFeature } from '../../feature';
import { plainHtmlRules } from './plain-html';

export const documents: ServerFeature = { entities: { 'Core.Submission': plainHtmlRules } };
