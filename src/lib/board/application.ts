/*
 * Connects the views of a board with its data and the host's router. Views trigger events on
 * `vent`, and the table in `reactions` passes each on to `BoardContent`, to a method here or to a
 * new address. The render methods fetch first and then show a screen in the host's region, while
 * the `init` methods only build a form. They share `turn`: whatever asks for another screen raises
 * it, and work that finds a different number after waiting leaves the screen alone.
 */
import { config } from '../config';
import { Emitter, isOutOfDate, vent, type AnyRecord } from '../data';
import { castId, timestampOf, type Flag, type Id } from '../entity';
import { isOnline, setUpgrade } from '../shell';
import { isPageCovered, LightboxRegion, onWake, reportFailure, showMessage, type AnyView } from '../views';
import { BoardContent } from './content';
import type { BoardOptions, BoardViews, HostOptions } from './options';
import { BoardView, CategoryCollection } from './views/board';
import { BoardCreateEdit } from './views/board-form';
import { BoardListItem, BoardListLayout } from './views/board-list';
import { CategoryView } from './views/column';
import { CategoryDeleteView } from './views/column-delete';
import { BoardHeaderView } from './views/header';
import { ItemEditView, ItemView } from './views/item';
import { CategoryItemCollection } from './views/items';

const usualViews: BoardViews = {
  ViewItem: ItemView,
  ViewCategory: CategoryView,
  ViewCategoryDelete: CategoryDeleteView,
  ViewCategoryCollection: CategoryCollection,
  ViewCategoryItemCollection: CategoryItemCollection,
  ViewBoard: BoardView,
  ViewBoardHeader: BoardHeaderView,
  ViewBoardListLayout: BoardListLayout,
  ViewBoardListItem: BoardListItem,
  ViewBoardCreate: BoardCreateEdit,
  ViewBoardEdit: BoardCreateEdit,
};

/** Shows a host's records as boards of columns and cards. It knows no entity of its own. */
export class BoardApplication extends Emitter {
  readonly vent = new Emitter();
  readonly options: BoardOptions;
  /** The screen or form that was built last. */
  boardView?: AnyView;
  private readonly content: BoardContent;
  private formBoard?: AnyRecord;
  /** Counts the screens that were asked for, so that a late answer loses. */
  private turn = 0;

  constructor(options: HostOptions) {
    super();
    // A view that the host passes replaces the usual one of the same name.
    this.options = { ...usualViews, ...options };
    this.content = new BoardContent(this.options);
    for (const [event, handle] of Object.entries(this.reactions())) {
      // The async wrapper turns an error thrown at once into a rejection, so that it reaches
      // `reportFailure` just as a failed request does.
      const react = async (...details: unknown[]) => handle(...details);
      this.listenTo(this.vent, `trigger:${event}`, (...details) => void react(...details).catch(reportFailure));
    }
  }

  stop() {
    // Answers still under way find another number and show nothing after the stop.
    this.turn++;
    this.endListening();
    LightboxRegion.close();
  }

  async renderViewBoardListView() {
    const turn = ++this.turn;
    const read = async () => this.options.boardCollection?.fetch();
    await read();
    // If the list was asked for as turn 1 and a board as turn 2 before the list arrived, 1 no
    // longer equals 2 and the list is not shown.
    if (turn === this.turn) this.show(new this.options.ViewBoardListLayout({ vent: this.vent, appOptions: this.options }), read);
  }

  async renderViewBoardView(id?: Id, given: object = {}) {
    const { options } = this;
    const turn = ++this.turn;
    // Set before the first read, since `content.fetch` is called without an id.
    options.boardId = castId(id);
    /** Resolves with whether the board is still there, and wanted. */
    const read = async () => {
      await Promise.all([this.content.fetch(), options.ClassBoardModel && options.boardCollection?.fetch()]);
      // Has to come before `options.board` is written, or a late answer would put its board into
      // the options of a newer screen.
      if (turn !== this.turn) return false;
      if (options.ClassBoardModel) options.board = options.boardCollection?.get(id);
      // A board that is gone leads to the list. Showing the list raises `turn`, so the comparison
      // below answers false and the caller does not draw the board over it. The same happens when
      // a later read finds the board deleted.
      if (options.ClassBoardModel && !options.board) await this.renderViewBoardListView();
      return turn === this.turn;
    };
    if (!(await read())) return;
    // The application's options are spread last, so `given` can add to them but not replace them.
    const own = { vent: this.vent, model: options.board, collection: options.categoryCollection, appOptions: { ...given, ...options } };
    this.show(new options.ViewBoard({ ...given, ...own }), read);
  }

  /** Builds the form as `boardView`. The caller shows it. */
  initViewBoardCreate() {
    this.buildForm('create', new this.options.ClassBoardModel!());
  }

  /** Builds the form as `boardView`. The caller shows it once the board has arrived. */
  initViewBoardEdit(id: Id) {
    const board = new this.options.ClassBoardModel!({ id });
    // The form receives these options, so they name the new board before it is built.
    Object.assign(this.options, { board, boardId: board.id });
    this.buildForm('edit', board);
    return board.fetch();
  }

  private reactions(): { [event: string]: (...details: any[]) => unknown } {
    const { content, options } = this;
    return {
      'board:render': () => this.boardView?.redraw(),
      'board:list:clicked': () => this.navigate('/'),
      'board:add:clicked': () => this.navigate('/create'),
      'board:edit:clicked': id => this.navigate(`/${id}/edit`),
      switchBoard: id => this.navigate(`/${id}`),
      'board:save:clicked': () => this.saveBoard(),
      'board:delete:clicked': board => this.deleteBoard(board),
      'board:archive:clicked': board => archiveBoard(board, 0),
      'board:unarchive:clicked': board => archiveBoard(board, 1),
      'board:search': text => (options.boardCollection!.searchText = text),
      'column:edit': column => content.editCategory(column),
      'column:moved': order => content.moveColumn(order),
      'delete:category': column => content.deleteCategory(column),
      'move:delete:category': (column, targetId) => content.deleteCategory(column, targetId),
      'item:add': async (column, text) => {
        // Only an exact `false` counts as a refusal. The text goes back with the event, so that a
        // listener still has what was typed.
        if ((await content.addItem(column, text)) === false) this.vent.trigger('trigger:item:add:refused', column, text);
      },
      'item:moved:position': (item, from, _, to, order) => content.moveItemPosition(item, from, to, order),
      'item:moved:board': (item, boardId, column) => content.moveItemBoard(item, boardId, column),
      'item:edit:clicked': (item, categoryView) => this.editItem(item, categoryView),
      'item:save:clicked': item => content.saveItem(item),
      'item:delete:clicked': item => content.deleteItem(item),
      'item:archive:clicked': item => content.archiveItem(item, 0),
      'item:unarchive:clicked': item => content.archiveItem(item, 1),
      'item:search': text => (options.categoryCollection.searchText = text),
    };
  }

  private buildForm(kind: 'create' | 'edit', model: AnyRecord) {
    const { FeatureLabel, BoardLabel, ViewBoardCreate, ViewBoardEdit } = this.options;
    const Form = kind === 'create' ? ViewBoardCreate : ViewBoardEdit;
    // A screen that is still loading must not take the place of the form.
    this.turn++;
    this.formBoard = model;
    // The names of the events follow from kind and label: "create" with the label "Board" gives
    // `trigger:createBoardEventSubmit`.
    this.boardView = new Form({ vent: this.vent, layoutId: FeatureLabel + BoardLabel, appOptions: this.options, model })
      .on(`trigger:${kind}${BoardLabel}EventSubmit`, () => this.vent.trigger('trigger:board:save:clicked', model))
      .on(`trigger:${kind}${BoardLabel}EventCancel`, () => this.navigate('/'));
  }

  private async saveBoard() {
    // Both are kept from before the save, as another form or screen may be opened while it runs.
    const { formBoard: board, turn } = this;
    if (!board || board.validate()) return;
    if (config.isApp) board.set({ created: board.get('created') || timestampOf(), modified: timestampOf() });
    // Asked before saving, because a stored board is no longer new. A new board that gets id 7
    // leads to "/7", an edited one to "/".
    const wasNew = board.isNew();
    board.remote = isOnline();
    // `refuseBoard` throws the problem again, so a failed save shows no success message and leaves
    // the form open.
    await board.save().catch(problem => this.refuseBoard(problem));
    showMessage('success', 'The board has been saved.');
    // Whoever has moved on still gets the message but is not taken away from the newer screen.
    if (turn !== this.turn) return;
    if (config.isApp) vent.trigger('trigger:app:back');
    else this.navigate(wasNew ? `/${board.id}` : '/');
  }

  private refuseBoard(problem: unknown): never {
    this.vent.trigger('trigger:board:save:refused');
    if (isOutOfDate(problem)) setUpgrade();
    throw problem;
  }

  private async deleteBoard(board: AnyRecord) {
    // A failed deletion rejects here, so neither the message nor the change of address follows.
    await board.destroy();
    showMessage('success', 'The board has been deleted.');
    this.navigate('/');
  }

  private editItem(model: AnyRecord, categoryView: AnyView) {
    const { vent, options: appOptions } = this;
    const view = new ItemEditView({ vent, appOptions, collection: appOptions.categoryCollection, model, categoryView });
    LightboxRegion.show(view, { title: `Edit ${appOptions.ItemLabel}`, width: '90%', maxWidth: 800, maxHeight: 600 });
  }

  private show(view: AnyView, read: () => Promise<unknown>) {
    this.options.region.show((this.boardView = view));
    // An open card is being written in. After a failure the board stays as it was.
    onWake(view, () => isPageCovered() || this.content.holdsUnsent || read().catch(() => {}));
  }

  private navigate(fragment: string) {
    this.options.router.navigate(fragment, { trigger: true, replace: true });
  }
}

/**
 * An `is_active` of 0 archives the board and 1 brings it back.
 */
const archiveBoard = (board: AnyRecord, is_active: Flag) => board.update({ is_active });
