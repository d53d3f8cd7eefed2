import { entity, json, text } from '../../../lib/entity';

type Numbers = (number | string | null)[];

/** What a document entity tile's chart was drawn from. A drill-down sends it back. */
export interface ChartFilters {
  metric?: string;
  metric_title?: string;
  number_of_entries_displayed?: number | string;
  /** Both are the length of a period in days. */
  time_unit?: string | number;
  date_flag?: string | number;
  table?: string;
  timeAttributeLabel?: string;
  attributes?: string[];
  entities_or_attributes?: string[];
}

/** Chart data has no address outside the administration, so other pages ask there too. */
const onlyAt = (address: string) => ({ front: address, admin: address });

/** What the server has counted for one document dashboard tile. Its id is that of the tile's placement. */
export const DocumentDashboardTileData = entity({
  stored: false,
  urls: onlyAt('/admin/core/coredocumentdashboardtile/data'),
  fields: {
    /** Each begins with the start of its period, up to the first blank. */
    labels: json<string[]>(),
    /** By the name of the series; "-1" is the one without breakdown, named by `title`. */
    numbers: json<{ [series: string]: Numbers }>(),
    title: text(),
  },
});

/** What the server has worked out for one document entity tile. Its id is that of the tile's placement. */
export const DocumentEntityTileData = entity({
  stored: false,
  urls: onlyAt('/admin/core/coredocumententitytile/data'),
  fields: {
    data: json<{ labels?: string[]; datasets?: { label?: string; data?: Numbers; fillColor?: string; strokeColor?: string }[] }>(),
    round_chart_data_collection: json<{ label: string; value: Numbers[number]; color?: string }[]>(),
    default_graph_type: text(),
    filters: json<ChartFilters>(),
  },
});

/**
 * One of the entries behind a section of a chart, with the charted attributes beside its name. The resource of documents answers them,
 * but they may come from any table: as documents they would overwrite the device's copies of those with the same ids.
 */
export const DocumentEntry = entity({
  stored: false,
  plural: 'Documents',
  urls: { front: '/feature/core/coredocument/api', admin: '/admin/core/coredocument/api' },
  fields: { name: text() },
});
