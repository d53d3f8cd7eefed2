export { Chart, type ChartOptions, type Hit } from './chart';
export { chartKinds, isRound, type ChartKind, type Figures } from './figures';
