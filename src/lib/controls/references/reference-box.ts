import { ComboBox, type ComboBoxOptions } from '../choices/combo-box';
import { control } from '../definition';

/** A combo box that says nothing: a screen that must react passes `silentChange: false` and listens to the record. */
export const ReferenceBox = control<string, ComboBoxOptions>('ReferenceBox', { ...ComboBox.definition, event: false });

export type ReferenceOptions = ConstructorParameters<typeof ReferenceBox>[0];

export const namedAs = (title: string) => ({ name: title.toLowerCase(), label: title, tooltip: title, empty: title });
