/*
 * Hands the shell a set of screens without any routes.
 */
import { screens } from '../../../lib/shell';

export default screens({});
