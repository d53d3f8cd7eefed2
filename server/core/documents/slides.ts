import { kindOfQuestion } from '../../../src/lib/entity';
import type { Row } from '../../database';
import { childrenAmong, PlacedTiles } from '../../pages';
import type { Caller, EntityRules } from '../../records';
import { placedIn, questionsByArea, withQuestions } from '../questions';
import { logicsOf, redirectLogics } from './area-copies';

const logics = 'show_logic|skip_logics';

/** By content area: the slides of these versions in their order, each with its markup, its logics and its questions. */
export function slidesIn(caller: Caller, areas: readonly number[]) {
  const slides = new Map(areas.map(area => [area, [] as Row[]]));
  const tiles = new PlacedTiles(caller, areas);
  const placements = tiles.childrenOf(0).filter(({ _tile_type_id: type }) => type?.type === 'CoreSlideBuilderTile');
  if (!placements.length) return slides;
  const { system } = caller.server;
  const records = system.records('Core.SlideBuilderTile').list({ page_tile_id: placements.map(({ id }) => id), expand: logics });
  withQuestions(system, tiles.all);
  for (const placement of placements) {
    slides.get(placement.content_area_id)!.push({
      ...records.find(({ page_tile_id }) => page_tile_id === placement.id),
      html: String(tiles.element(placement)),
      _slide_questions: placedIn(tiles.childrenOf, placement.id).filter(kindOfQuestion),
    });
  }
  return slides;
}

/** A logic is of no use without its rules and its action, so they come with it wherever it is answered. */
export const logicRules: EntityRules = {
  answer(rows, { server }) {
    const bare = rows.filter(row => !('_rules' in row && '_action_id' in row));
    if (!bare.length) return;
    const whole = server.records('Core.Logic').list({ id: bare.map(({ id }) => id), expand: 'rules|action' });
    const byId = new Map(whole.map(logic => [logic.id, logic]));
    for (const row of bare) Object.assign(row, byId.get(row.id));
  },
};

export const slideRules: EntityRules = {
  /** The copy of a slide asks copies of its questions, so its rules test those. */
  afterCopy(id, inside, caller) {
    redirectLogics(caller, inside, logicsOf(caller.records('Core.SlideBuilderTile').get(id, logics)));
  },
  filters: { displayType: () => undefined }, // Lists are always flat.
  expands: {
    questions(rows, { server }) {
      for (const row of rows) {
        const area = server.records('Core.PageTile').first({ id: row.page_tile_id })?.content_area_id;
        const all = area ? server.records('Core.PageTile').list({ content_area_id: area, sort: 'order', expand: 'tile_type_id' }) : [];
        row._slide_questions = withQuestions(server.system, placedIn(childrenAmong(all), row.page_tile_id));
      }
    },
  },
};

export const documentRules: EntityRules = {
  goesWith: ['instance_id'],
  expands: {
    all: versionsOf,
    slides(rows, caller) {
      const versions = versionsOf(rows, caller);
      const slides = slidesIn(caller, areasOf(versions));
      for (const version of versions) version._slides = slides.get(version.content_area_id);
    },
    questions(rows, caller) {
      const versions = versionsOf(rows, caller);
      const questions = questionsByArea(caller, areasOf(versions));
      for (const version of versions) version._questions = questions.get(version.content_area_id);
    },
  },
};

const areasOf = (versions: readonly Row[]): number[] => versions.map(({ content_area_id }) => content_area_id);

/** Gives each document its `_versions`, and returns those with the rows that are versions themselves. */
function versionsOf(rows: Row[], caller: Caller): Row[] {
  return rows.flatMap(row => {
    if (row.instance_id) return [row];
    return (row._versions ??= caller.records('Core.Document').list({ instance_id: row.id, sort: 'version' }));
  });
}
