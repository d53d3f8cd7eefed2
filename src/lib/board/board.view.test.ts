/*
 * Runs whole boards in a browser against answers made up in each test through `connect`. The tests
 * act as a user does, by typing, clicking and pressing keys, and then compare what is on the
 * screen or what was sent. Because requests and redraws take time, many expectations poll until
 * they hold.
 */
import { html } from 'lit-html';
import { expect, onTestFinished, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import '../../entities';
import { boardRecords } from '../../examples/board/options';
import { show } from '../../gallery/testing';
import { TextField } from '../controls';
import { connect, type AnyRecord } from '../data';
import type { Row } from '../entity';
import { View } from '../views';
import { BoardApplication } from '.';

class Shout extends View<{ model: AnyRecord }> {
  static override tag = 'li';

  override template() {
    return html`${this.model.displayText}!`;
  }
}

test('a host without boards gets one set of columns, with its own cards and its own way to a new column', async () => {
  const requests: { address: string; body?: object }[] = [];
  connect({
    send(address, { body }) {
      // A request without a body is a read and gets the column with its card. One with a body is a
      // write and gets id 2.
      requests.push({ address, body: body && JSON.parse(String(body)) });
      return Response.json(body ? { id: 2 } : [{ id: 1, name: 'Soon', order: 4, _cards: [{ id: 1, title: 'Cake', order: 1 }] }]);
    },
  });
  // Without these two, `renderViewBoardView` looks for no board and shows the columns alone.
  const { ClassBoardModel: _, boardCollection: __, ...records } = boardRecords();
  const board = new BoardApplication({
    ...records,
    region: { show: view => show(() => view) },
    router: { navigate() {} },
    // The example's columns are not valid without a board.
    ClassCategoryModel: class extends records.ClassCategoryModel {
      constructor(values?: Row) {
        super({ board_id: 1, ...values });
      }
    },
    ViewItem: Shout,
    ViewCategoryCreate: TextField,
  });
  // Registered before the first expectation, so that the board is also stopped when one fails.
  onTestFinished(() => board.stop());
  await board.renderViewBoardView();
  const { el } = board.boardView!;
  expect(el.querySelector('li')!.textContent).toBe('Cake!');
  expect(el.querySelector('.veska-board-list, .board-selector, [id^=BoardManagement]')).toBeNull();
  expect(requests[0]!.address).not.toContain('board_id');

  board.vent.trigger('trigger:item:search', 'cak');
  await page.getByRole('textbox', { name: 'Add an item to Soon' }).fill('Tea');
  await userEvent.keyboard('{Enter}');
  const cards = () => [...el.querySelectorAll('li')].map(({ textContent }) => textContent);
  // "Tea!" does not match the search for "cak", yet a card just added stays in sight until the
  // next search.
  await expect.poll(cards).toEqual(['Cake!', 'Tea!']);
  board.vent.trigger('trigger:item:search', 'cake');
  await expect.poll(cards).toEqual(['Cake!']);
  // One read and one new card: the searches sent nothing. The new column is therefore the request
  // at index 2.
  await expect.poll(() => requests.length).toBe(2);

  await page.getByRole('button', { name: 'Add a column' }).click();
  await page.getByRole('dialog').getByRole('textbox').fill('Later');
  await userEvent.keyboard('{Enter}');
  // The only column has the order 4, so the new one gets 5.
  await expect.poll(() => requests[2]?.body).toMatchObject({ name: 'Later', order: 5 });
  expect([...el.querySelectorAll('h2')].map(({ textContent }) => textContent)).toEqual(['Soon', 'Later']);
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();
});

test('a column that a colleague has deleted goes once it takes no card', async () => {
  const columns = ['Soon', 'Later'].map((name, index) => ({ id: index + 1, name, order: index + 1 }));
  connect({
    send(_, { body }) {
      if (!body) return Response.json(columns);
      // The first write removes "Later" from what later reads return, as if somebody else had
      // deleted it. The refusal names `column_id`, the card's column.
      columns.pop();
      return Response.json({ errors: { column_id: ['This column is not there.'] } }, { status: 403 });
    },
  });
  const { el } = await showColumns();
  await page.getByRole('textbox', { name: 'Add an item to Later' }).fill('Cake');
  await userEvent.keyboard('{Enter}');
  await expect.poll(() => [...el.querySelectorAll('h2')].map(({ textContent }) => textContent)).toEqual(['Soon']);
});

test('whoever comes back to a board sees what others have done there, and a column that looks empty tells of its archived cards', async () => {
  // Each read turns this object into JSON anew, so changing it below changes the next answer.
  const cake = { id: 1, title: 'Cake', order: 1, is_active: 1 };
  connect({ send: () => Response.json([{ id: 1, name: 'Done', order: 1, _cards: [cake] }]) });
  const { el } = await showColumns();
  expect(el.querySelectorAll('li')).toHaveLength(1);
  await page.getByRole('button', { name: 'Menu of Done' }).click();
  await page.getByRole('menuitem', { name: 'Rename' }).click();
  // No Enter follows, so the new name is typed but not sent when the board is read again.
  await userEvent.keyboard('Finished');
  cake.is_active = 0;
  document.dispatchEvent(new Event('visibilitychange'));
  await expect.poll(() => el.querySelectorAll('li').length).toBe(0);
  // The card has gone, which shows that the board was redrawn, and the unsent name has survived
  // it.
  await expect.element(page.getByLabelText('Column name')).toHaveValue('Finished');
  await userEvent.keyboard('{Escape}');

  // Escape dropped the new name, so the menu is still that of "Done".
  await page.getByRole('button', { name: 'Menu of Done' }).click();
  await page.getByRole('menuitem', { name: 'Delete' }).click();
  await expect.element(page.getByRole('dialog')).toHaveTextContent('Archived items in this column: 1');
});

/** A host's columns without boards. */
async function showColumns() {
  const { ClassBoardModel: _, boardCollection: __, ...records } = boardRecords();
  // The example's column class is used as it is, since these tests add no column.
  const board = new BoardApplication({ ...records, region: { show: view => show(() => view) }, router: { navigate() {} } });
  onTestFinished(() => board.stop());
  await board.renderViewBoardView();
  return board.boardView!;
}
