/*
 * Lists the screens of the example extensions: boards, the checkout, the wizard, card scanning and
 * location. Boards are mostly reached by address, their menus through `choosing`. The checkout is
 * walked from its first step, `toPayment` building on `toCart`.
 */
import type { Page } from '@playwright/test';
import { pressing, type Screen } from '../screen';

/**
 * The cart comes only after a room is given; `first` picks one field where several carry that
 * label.
 */
async function toCart(page: Page) {
  await page.getByLabel('Room').first().fill('A204');
  await pressing('Next')(page);
}

async function toPayment(page: Page) {
  await toCart(page);
  // The address button may read "Create" or "Update". The anchors keep the pattern from also
  // matching "Update Address", which is pressed after it.
  await pressing('Checkout', /^(Create|Update)$/, 'Update Address')(page);
}

/**
 * The menu has to be opened before its entry can be pressed: 'Menu of Ideas' and 'Delete' lead to
 * the question about that column, which is not answered.
 */
const choosing = (menu: string | RegExp, entry: string) => async (page: Page) => {
  await pressing(menu)(page);
  await page.getByRole('menuitem', { name: entry }).click();
};

export default [
  { name: 'the boards', as: 'staff', portal: '/examples/board', shows: 'Welcome week' },
  { name: 'a board', as: 'staff', portal: '/examples/board#1', shows: 'Photo wall in the lobby' },
  { name: 'the name of a board', as: 'staff', portal: '/examples/board#1/edit', shows: 'Edit Welcome week' },
  { name: 'a card', as: 'resident', app: 'examples_board_tile/1', open: choosing(/^Options /, 'Edit'), shows: 'Edit Card' },
  {
    name: 'deleting a column',
    as: 'staff',
    portal: '/examples/board#1',
    open: choosing('Menu of Ideas', 'Delete'),
    shows: 'Move & Delete',
  },
  { name: 'the cart', as: 'resident', app: 'examples_checkout_tile', open: toCart, shows: 'Desk lamp' },
  { name: 'the checkout', as: 'resident', portal: '/examples/checkout', open: toPayment, shows: 'IntegraPay' },
  { name: 'the super wizard', as: 'resident', portal: '/examples/moving-out', shows: '1 of 4' },
  { name: 'card scanning', as: 'resident', portal: '/examples/card-scan', shows: 'Choose a picture' },
  { name: 'location', as: 'resident', portal: '/examples/location', shows: 'Walk in' },
] satisfies Screen[];
