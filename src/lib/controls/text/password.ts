import { variant } from '../definition';
import { TextField } from './text-field';

/** A text field that hides what is typed. */
export const Password = variant(TextField, { fieldType: 'password' });
