// One folder a host. Its `definitions.ts` names the records and tiles that it brings.
export * as roomChange from './room-change/definitions';
export * as calendar from './calendar/definitions';
export * as documents from './documents/definitions';
export * as chat from './chat/definitions';
export * as customFields from './custom-fields/definitions';
export * as workflow from './workflow/definitions';
export * as board from './board/definitions';
export * as checkout from './checkout/definitions';
export * as wizards from './wizards/definitions';
export * as device from './device/definitions';
