export type { Administration } from './administration';
export type { AdminExtension, FormKind } from './extension';
export { formFieldsOf } from './form-fields';
export { heading } from './heading';
export { InlineTable } from './inline-table';
export { RecordForm } from './record-form';
export { References } from './references';
export { administrationOf } from './screens';
export { eventsOf, textsOf } from './texts';
