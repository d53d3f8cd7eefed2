/*
 * Draws the same week of figures once for each entry of `chartKinds`, then a bar chart with no
 * labels or series for the empty state.
 */
import { Chart, chartKinds, type Figures } from '../../lib/chart';
import { showMessage } from '../../lib/views';
import { group } from '../example';

const week: Omit<Figures, 'kind'> = {
  labels: ['Monday', 'Tuesday', 'Wednesday', 'Thursday', 'Friday'],
  series: [
    { label: 'Repairs', values: [11, 14, 6, 4, 19] },
    { label: 'Inspections', values: [7, 8, 4, 1, 13] },
  ],
};

/**
 * Returns a factory, as a group expects. A pick without a hit shows no message.
 */
const chartOf = (figures: Figures) => () =>
  new Chart({ figures, emptyText: 'No matching results found', pick: ([hit]) => hit && showMessage('message', hit.label) });

export const charts = group({
  title: 'Charts',
  note: 'Chart',
  examples: {
    ...Object.fromEntries(chartKinds.map(kind => [kind, chartOf({ ...week, kind })])),
    'without figures': chartOf({ kind: 'bar', labels: [], series: [] }),
  },
});
