import type { Row } from '../../database';
import { PlacedTiles } from '../../pages';
import type { Caller, EntityRules } from '../../records';
import { placedIn, questionsIn, withQuestions } from '../questions';
import { logicsOf, redirectLogics } from './area-copies';

const logics = 'show_logic|skip_logics';

/** A version's slides in their order, each with its markup, its logics and its questions. */
export function slidesIn(caller: Caller, area: number) {
  const tiles = new PlacedTiles(caller, area);
  const placements = tiles.childrenOf(0).filter(({ _tile_type_id: type }) => type?.type === 'CoreSlideBuilderTile');
  if (!placements.length) return [];
  const { system } = caller.server;
  const slides = system.records('Core.SlideBuilderTile').list({ page_tile_id: placements.map(({ id }) => id), expand: logics });
  const questions = new Set(withQuestions(system, tiles.all));
  return placements.map(placement => ({
    ...slides.find(({ page_tile_id }) => page_tile_id === placement.id),
    html: String(tiles.element(placement)),
    _slide_questions: placedIn(tiles.all, placement.id).filter(tile => questions.has(tile)),
  }));
}

/** A logic is of no use without its rules and its action, so they come with it wherever it is answered. */
export const logicRules: EntityRules = {
  answer(rows, { server }) {
    const bare = rows.filter(row => !('_rules' in row && '_action_id' in row));
    if (!bare.length) return;
    const whole = server.records('Core.Logic').list({ id: bare.map(({ id }) => id), expand: 'rules|action' });
    for (const row of bare)
      Object.assign(
        row,
        whole.find(({ id }) => id === row.id),
      );
  },

  /** An action that was made inside its logic learns whose it is. */
  afterSave({ id, values: { action_id } }, caller) {
    if (action_id) caller.records('Core.Action').store({ logic_id: id }, action_id);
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
        row._slide_questions = withQuestions(server.system, placedIn(all, row.page_tile_id));
      }
    },
  },
};

export const documentRules: EntityRules = {
  goesWith: ['instance_id'],
  expands: {
    all: versionsOf,
    slides(rows, caller) {
      for (const version of versionsOf(rows, caller)) version._slides = slidesIn(caller, version.content_area_id);
    },
    questions(rows, caller) {
      for (const version of versionsOf(rows, caller)) version._questions = questionsIn(caller, version.content_area_id);
    },
  },
};

/** Gives each document its `_versions`, and returns those with the rows that are versions themselves. */
function versionsOf(rows: Row[], caller: Caller): Row[] {
  return rows.flatMap(row => {
    if (row.instance_id) return [row];
    return (row._versions ??= caller.records('Core.Document').list({ instance_id: row.id, sort: 'version' }));
  });
}
