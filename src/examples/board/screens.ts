/*
 * Connects the tile's routes to a `BoardApplication`, which draws the lists, boards and forms.
 * `startBoards` makes it as something the routes need, each route asks it for a view, and `stop`
 * ends it with the tile.
 */
import { BoardApplication } from '../../lib/board';
import { TextArea } from '../../lib/controls';
import type { AnyRecord, Emitter } from '../../lib/data';
import { screens, type TileApplication } from '../../lib/shell';
import { View } from '../../lib/views';
import { boardRecords } from './options';

export default screens({
  title: 'Boards',
  needs: { boards: startBoards },
  routes: {
    '': ({ boards }) => boards.renderViewBoardListView(),
    create({ boards }) {
      boards.initViewBoardCreate();
      return boards.boardView;
    },
    ':id': ({ boards, id }) => boards.renderViewBoardView(id),
    async ':id/edit'({ boards, id }) {
      // The form is taken from `boardView` before the wait, so that a change of that property
      // during the fetch cannot alter which view is returned.
      const fetched = boards.initViewBoardEdit(id);
      const form = boards.boardView;
      await fetched;
      return form;
    },
  },
  stop: ({ boards }) => boards.stop(),
});

function startBoards(tile: TileApplication) {
  // Every screen is a step of its own here: the app goes back one after a save, and Back leads from a board to the list.
  const router = { navigate: (fragment: string) => tile.navigate(fragment.slice(1), { replace: /(create|edit)$/.test(tile.route) }) };
  return new BoardApplication({ ...boardRecords(), region: tile, router, enableDragScroll: true, ViewItemEdit: CardNotes });
}

/**
 * Has no button for saving: a change in the text area is passed on through `vent` as the board's
 * own save event, with the card as its detail.
 */
class CardNotes extends View<{ model: AnyRecord; vent: Emitter }> {
  override template() {
    const { model, vent } = this.options;
    const save = () => vent.trigger('trigger:item:save:clicked', model);
    return this.place('notes', () => new TextArea({ model, name: 'notes' }).on('trigger:coreTextAreaChange', save));
  }
}
