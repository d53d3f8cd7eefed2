import type { RecordOf } from '../../lib/data';
import { confirm } from '../../lib/views';
import type { Arrangement } from './arrangement';

/** Asks before a tile or a slide is deleted, and says what goes with it and which rules it leaves behind. */
export async function confirmDeletion(pageTile: number, arrangement: Arrangement, question: string, title = 'Delete tile?') {
  await arrangement.load(); // What was just moved out of a builder would be deleted with it, if that move is still on its way.
  const deleted = [pageTile, ...arrangement.tilesIn(pageTile)];
  const broken = (arrangement.slides?.models ?? []).filter(
    slide => !isAmong(deleted, slide.get('page_tile_id')) && reliesOn(deleted, slide),
  );
  const names = broken.map(slide => `"${slide.get('name')}"`).join(', ');
  const lines = [
    question,
    deleted.length > 1 && 'All the tiles in it are deleted too.',
    names && `The logic of ${names} relies on it, and will have to be changed.`,
  ];
  return confirm(lines.filter(Boolean).join('\n'), { title, warning: true });
}

/** Whether a slide's logic tests one of these questions or skips to one of these slides. */
function reliesOn(pageTiles: readonly number[], slide: RecordOf<'Core.SlideBuilderTile'>) {
  const logics = [slide.related('show_logic_id') ?? [], slide.related('skip_logics')?.models ?? []].flat();
  return logics.some(logic => {
    const tested = logic.related('rules')?.models.map(rule => rule.get('condition')) ?? [];
    return [...tested, logic.related('action_id')?.get('skip')].some(id => isAmong(pageTiles, id));
  });
}

const isAmong = (pageTiles: readonly number[], id: unknown) => pageTiles.includes(Number(id));
