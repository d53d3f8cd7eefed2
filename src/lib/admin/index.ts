export { Administration } from './administration';
export type { AdminExtension } from './extension';
export { formFieldsOf } from './form-fields';
export { heading } from './heading';
export { InlineTable } from './inline-table';
export { References } from './references';
export { Results } from './results';
export { administrationOf, hostedAdministration } from './screens';
export { eventsOf, textsOf } from './texts';
