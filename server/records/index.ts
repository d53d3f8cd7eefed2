export { Caller, type PublicScope, type Scope } from './caller';
export { storedEntities } from './fields';
export { pairsOf, pointsAt } from './pairs';
export type { Query, Records } from './records';
export { erase, relationsTo } from './remover';
export { keepReserved } from './reserved';
export type { Change, Computed, EntityRules, Filter, RulesByEntity } from './rules';
export { insertRow, rightsTo, storedRow, updateRow } from './stored';
