export * from './button-cells';
export { TablegridField, type CellOptions } from './cell';
export * from './input-cells';
export * from './tablegrid';
