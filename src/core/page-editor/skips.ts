import type { RecordOf } from '../../lib/data';
import { compareIds } from '../../lib/entity';

type Slide = RecordOf<'Core.SlideBuilderTile'>;

/** The slides whose skip logic leads to a slide that does not lie behind them. `order` has the page tiles of all slides. */
export function skippingBack(slides: readonly Slide[], order: readonly unknown[]) {
  const placeOf = (pageTile: unknown) => order.findIndex(id => compareIds(id, pageTile));
  const leadsBack = (slide: Slide) => {
    const targets = slide.related('skip_logics')?.models.map(logic => placeOf(logic.related('action_id')?.get('skip'))) ?? [];
    return targets.some(target => target >= 0 && target <= placeOf(slide.get('page_tile_id')));
  };
  return slides.filter(leadsBack);
}
