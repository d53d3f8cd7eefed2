/** For a button that may appear just where another was pressed: the second half of a double click is not meant for it. */
export const onFirstClick = (press: () => unknown) => (click: MouseEvent) => click.detail > 1 || press();
