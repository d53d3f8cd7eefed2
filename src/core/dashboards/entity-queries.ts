import type { ChartKind } from '../../lib/chart';
import { sentence } from '../../lib/entity';
import { upperCaseFirst } from '../../lib/text';
import type { ChartFilters } from '../entities/dashboards/chart-data';
import type { DrillDown } from './chart-card';

/** By their length in days, as a text: the number 7 is none of them. */
const timeUnits = new Map<unknown, string>([
  ['1', 'day'],
  ['7', 'week'],
  ['30', 'month'],
  ['365', 'year'],
]);

/** What the server is to answer for a section: its entries for a table, or those of one attribute for a further graph. */
export interface Wanted {
  flag: 'table' | 'graph';
  attribute?: string;
}

/** The entries behind a section of a document entity tile's main chart. */
export function mainDrillDown(date: string, filters: ChartFilters, kind: ChartKind, wanted: Wanted = { flag: 'table' }): DrillDown {
  const { metric, number_of_entries_displayed, table, timeAttributeLabel, time_unit, entities_or_attributes, metric_title } = filters;
  const query = {
    CoreDocument_created: date,
    date_flag: timeUnits.get(filters.date_flag) ?? time_unit,
    metric,
    attribute: wanted.attribute ?? 'null',
    number_of_entries_displayed,
    table,
    timeAttributeLabel,
    time_unit,
    entities_or_attributes,
    metric_title,
    assoc_flag: 'false',
    default_graph_type: kind,
    expand: 'all',
    flag: wanted.flag,
  };
  return { date, query, ...tableOf(filters, { Name: 'name' }), note: noteOf(filters) };
}

/** The entries behind a section of the tile's second chart. */
export function closerDrillDown(date: string, filters: ChartFilters): DrillDown {
  const { time_unit, metric } = filters;
  const query = { CoreDocument_created: date, date_flag: timeUnits.get(time_unit) ?? time_unit, metric, expand: 'all' };
  return { date, query, ...tableOf(filters), note: noteOf(filters) };
}

/** Whatever the table calls its time, an entry holds it as `created`. */
function tableOf({ table, attributes = [], timeAttributeLabel }: ChartFilters, first: DrillDown['columns'] = {}) {
  const time = timeAttributeLabel || 'created';
  const named = { ...first, ...Object.fromEntries(attributes.map(name => [sentence(name), name])) };
  const sortKeys = Object.entries({ ...named, [upperCaseFirst(time)]: time }).map(([heading, name]) => [heading, `${table}.${name}`]);
  return { columns: { ...named, [upperCaseFirst(time)]: 'created' }, sortKeys: Object.fromEntries(sortKeys) };
}

function noteOf({ metric }: ChartFilters) {
  const extent = metric === 'cumulativeFieldValueOverTime' ? 'entry up to' : 'for';
  return `Note: List of information the made up the chart representations. This list will contain every information ${extent} the date selected.`;
}
