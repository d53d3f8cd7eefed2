import { closeOuterLightbox, type TileAdminExtension } from '../../../../lib/admin/tiles';
import { listOf, type EntityList, type RecordOf } from '../../../../lib/data';
import type { Id } from '../../../../lib/entity';
import { reportFailure } from '../../../../lib/views';
import { ShowLogic, SkipLogics } from '../../../documents/logic/logics';
import { outlineOf, readSlides } from '../../../documents/logic/outline';

declare global {
  /** What the editor of a document offers, on the window that its lightbox belongs to. */
  interface Window {
    goToCreatedSlide?(pageTile: Id, name: string): void;
    updateSlideName?(pageTile: Id, name: string): void;
  }
}

declare module '../../../../lib/shell/start' {
  /** Of the document whose slide was opened last, for settings forms that are not ours. */
  interface SetByPage {
    slides?: EntityList<'Core.PageTile'>;
    /** The page tiles of its questions, each with `name`, `operators`, `value_type` and perhaps `values`. */
    conditions?: EntityList<'Core.PageTile'>;
  }
}

export default {
  expand: ['page_tile_id', 'skip_logics', 'show_logic_id'],
  savesOwner: true,
  initial: ({ name }) => ({ previous_slide_id: 0, ...(name && { name }) }),

  /** Without the other slides the form still opens, with nothing to skip to and no question to test. */
  async fields(slide) {
    const slides = await readSlides(slide.related('page_tile_id')?.get('content_area_id')).catch(reportFailure);
    const outline = outlineOf(slides || []);
    window.VESKA.slides = listOf('Core.PageTile', outline.slides);
    window.VESKA.conditions = listOf('Core.PageTile', outline.conditions);
    return { show_logic_id: { control: ShowLogic, outline }, skip_logics: { control: SkipLogics, outline } };
  },

  afterCreate(slide) {
    if (!parent.goToCreatedSlide) return false;
    parent.goToCreatedSlide(slide.get('page_tile_id')!, slide.get('name'));
    closeOuterLightbox();
  },

  afterEdit: slide => parent.updateSlideName?.(slide.get('page_tile_id')!, slide.get('name')),
} satisfies TileAdminExtension<RecordOf<'Core.SlideBuilderTile'>>;
