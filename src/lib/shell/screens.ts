import type { AnyView, LoadingShape } from '../views';
import type { RouteParts } from './routes';
import type { TileApplication } from './tile-application';

export interface Needs {
  readonly [name: string]: (tile: TileApplication) => unknown;
}

/** What every screen of a tile is given: its needs by their names, and the running tile. */
export type Given<N extends Needs = {}> = { [Name in keyof N]: Awaited<ReturnType<N[Name]>> } & { tile: TileApplication };

/** A view's class, or a function that makes the view. It may take its time; when it answers nothing, the screen stays as it is. */
export type Screen<Options> = (new (options: Options) => AnyView) | ((options: Options) => AnyView | void | Promise<AnyView | void>);

export interface Screens<N extends Needs = Needs, Pattern extends string = string> {
  /** For the title bar of the app; a screen with a title of its own calls `setTitle`. */
  title?: string;
  /** What the first screen looks like from afar: drawn until its needs have arrived. Without it, a card with lines of text. */
  loadingShape?: LoadingShape;
  /** Asked for side by side. The first screen is drawn when all have arrived. */
  needs?: N;
  /** By pattern, as "" or "edit/:id". The first that fits is shown; when none does, the first of all. */
  routes?: { [P in Pattern]: Screen<Given<NoInfer<N>> & RouteParts<P>> };
  /** Runs before the first screen. What it listens to with `tile.listenTo` ends with the tile. */
  start?(given: Given<NoInfer<N>>): unknown;
  /** Runs when a tile that has started stops. */
  stop?(given: Given<NoInfer<N>>): void;
}

/**
 * All that a person sees of a tile, the same in the app and on the portal:
 *
 *     export default screens({ title: 'Links', needs: { property }, routes: { '': LinkList, 'edit/:id': LinkForm } });
 */
/* @__NO_SIDE_EFFECTS__ */
export const screens = <N extends Needs = {}, Pattern extends string = never>(definition: Screens<N, Pattern>) =>
  definition as unknown as Screens; // Checked here against its own needs and patterns; the shell runs all tiles alike.

/** The default export of a tile's code. A tile that hosts other screens, chosen by its settings, exports a function that finds them. */
export type TileCode = Screens | ((tile: TileApplication) => Screens | Promise<Screens>);
