/*
 * Declares the dashboard tiles: the settings each one offers, the values a new one is created with
 * and where its screens come from. The loaders import on demand, so a tile's code is fetched when
 * it is first needed and not with these definitions. The choices offered here are stored as plain
 * keys, which the chart screens read back to pick a kind and to build their queries.
 */
import { choice, drawnByServer, number, text, tile } from '../../../lib/entity';

/**
 * Turns { bar: 'Bar' } into [{ value: 'bar', option: 'Bar' }]. Keys that are whole numbers are
 * listed in ascending order however they are written, and become strings, so the entity chart's
 * initial unit is '1' and not 1.
 */
const named = (options: { [value: string]: string }) => Object.entries(options).map(([value, option]) => ({ value, option }));

/**
 * A chart looks its kind up by these keys, so renaming one would cut off the tiles that have it
 * stored.
 */
const graphTypes = named({ bar: 'Bar', line: 'Line', radar: 'Radar', pie: 'Pie', doughnut: 'Doughnut', polar: 'Polar area' });
/**
 * `as const` keeps 'digits' a literal type instead of widening it to any string.
 */
const entriesShown = { required: true, pattern: 'digits', tip: 'How many periods the chart shows, up to the present one' } as const;

/** Charts how many documents came in. */
export const DocumentDashboardTile = tile({
  fields: {
    metric: choice(named({ countOverTime: 'Count over time' }), { initial: 'countOverTime' }),
    number_of_entries_displayed: number({ ...entriesShown, initial: 7 }),
    time_unit: choice(named({ days: 'Days', weeks: 'Weeks', months: 'Months', years: 'Years' }), { initial: 'days', required: true }),
    default_graph_type: choice(graphTypes, { initial: 'bar', required: true }),
    attributes: text({ tip: "A setting for the server's metric" }),
    reference: text({ tip: 'A relation that is fetched with the documents behind an entry' }),
  },
  createValues: { metric: 'countOverTime', number_of_entries_displayed: 7, time_unit: 'days', default_graph_type: 'bar' },
  load: () => import('./document-chart'),
});

/** Charts the answers that were given in documents. */
export const DocumentEntityTile = tile({
  fields: {
    metric: choice(
      named({
        regularFieldValueOverTime: 'Total',
        cumulativeFieldValueOverTime: 'Running total',
        averageFieldValueOverTime: 'Average',
        maxFieldValueOverTime: 'Highest',
        minFieldValueOverTime: 'Lowest',
        commonFieldValueEntityAttributeTile: 'Most common',
      }),
      { required: true },
    ),
    number_of_entries_displayed: number(entriesShown),
    time_unit: choice(named({ 1: 'Days', 7: 'Weeks', 30: 'Months', 365: 'Years' }), { required: true }),
    default_graph_type: choice(graphTypes, { required: true }),
    // A tile is placed first, and told what to chart afterwards.
    attributes: text({ required: ({ id }) => !!id, tip: 'The names of the questions to chart, with commas between them' }),
  },
  createValues: {
    metric: 'regularFieldValueOverTime',
    number_of_entries_displayed: 7,
    time_unit: '1',
    default_graph_type: 'bar',
    attributes: '',
  },
  // The extension brings a check of its own for `attributes`, beside the `required` rule above,
  // which holds as soon as the tile has an id.
  load: () => import('./entity-chart'),
  admin: { extension: () => import('./entity-chart-administration') },
});

/** Shows Core's own dashboard, whatever `feature` says. */
export const DashboardDisplayTile = tile({
  fields: { feature: number({ initial: 0, required: true, pattern: 'digits', tip: 'Displays the dashboard tiles for this feature' }) },
  load: () => import('./display'),
});

/**
 * This tile and the next three declare no fields, so they have nothing to set up.
 */
export const SetupTodoDashboardTile = tile({ load: () => import('./setup-todos') });
export const SocialTodoDashboardTile = tile({ load: () => import('./social-todos') });
export const ExportDocumentationDashboardTile = tile({ load: () => import('./export-documentation') });
export const TimelineTile = tile({ load: () => import('./timeline') });

/**
 * From here on the loader is `drawnByServer` in place of an import, so these tiles have no screens
 * module in this folder.
 */
export const PageTrafficDashboardTile = tile({ load: drawnByServer });
/**
 * Not to be mixed up with `TimelineTile`, which has screens of its own.
 */
export const TimelineDashboardTile = tile({ load: drawnByServer, isBlank: true });
export const SocialDashboardTile = tile({ load: drawnByServer, isFramed: true });
export const SocialCampaignDashboardTile = tile({ load: drawnByServer, isFramed: true });
