/*
 * Loads Core's records before handing out their models by name.
 */
import { models } from '../lib/data';
import './records';

export const Model = models('Core');
