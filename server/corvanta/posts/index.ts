/*
 * Registers the post rules as the entity part of one server feature.
 */
import type { ServerFeature } from '../../feature';
import { postRules } from './rules';

export const posts: ServerFeature = { entities: postRules };
