/** Starts and stops the tiles inside an element. The shell knows how, and hands this in at the start. */
export interface TileRunner {
  renderContentArea(element: HTMLElement, startOptions?: object): unknown;
  destroyContentArea(element: HTMLElement): unknown;
}

let runner: TileRunner | undefined;

export function runTilesWith(given: TileRunner) {
  runner = given;
}

export function tileRunner() {
  if (!runner) throw new Error('Tiles cannot run before the shell has started: call runTilesWith first');
  return runner;
}
