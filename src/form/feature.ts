import { feature } from '../lib/shell';

/** Shows the questions of a form on one page and saves the answers as a submission. Then its bus raises "trigger:formSubmitted". */
export const Form = feature('Form', { tiles: { form_display_tile: () => import('./form-display') } });
