export * from './button-cells';
export { TablegridField } from './cell';
export * from './input-cells';
export * from './tablegrid';
