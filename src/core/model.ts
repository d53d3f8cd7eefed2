import '../entities';
import { models } from '../lib/data';

export const Model = models('Core');
