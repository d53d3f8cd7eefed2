import { feature } from '../lib/shell';
import { Model } from './model';

export const Core = feature('Core', { Model });
