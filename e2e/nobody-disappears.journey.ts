/*
 * Walks through the portal in a browser to show that people and houses do not vanish at one press,
 * that a search copes with plain typing and keeps its text, and that the corporate top bar leads
 * on to the whole portal. The first two tests make their own records on the server, under unique
 * names so that their rows can be told from others, and then act and look on the page. The third
 * works with what is already there.
 */
import { expect, press, test } from './fixtures';
import { api, corporate, field, newHouse, openRow, openTab, unique } from './house';
import { newAccount } from './login';
import { admit, rowOf, rows, search } from './residents';

test('no single press takes a person or a house out of sight, least of all oneself', async ({ portal, site }) => {
  const house = await newHouse(site);
  const { id } = await house.admit();
  const lastname = unique('Walsh');
  const { email, member } = await newAccount(site, {}, { lastname });
  // This makes the new account a corporate manager, so the list below has the viewer's own row in
  // it.
  await house.admin('POST', api('corporatemanager'), { member_id: member });
  const page = await portal(email, '/corporate/admin');
  await openTab(page, 'Corporate Admins.');
  // The other admin's button is awaited first, because the count of 0 on the next line would also
  // hold for a table that has not loaded.
  await expect(rowOf(page, 'Novak').getByRole('button', { name: 'Deactivate' })).toBeVisible();
  await expect(rowOf(page, lastname).getByRole('button', { name: 'Deactivate' })).toHaveCount(0);
  await openRow(page, lastname);
  await field(page, 'First Name').fill(' Nora ');
  await expect(page.getByRole('button', { name: 'Remove' })).toHaveCount(0);
  await press(page, 'Update');
  await expect(page.getByRole('button', { name: `Nora ${lastname}`, exact: true })).toBeVisible();

  await rowOf(page, 'Novak').getByRole('button', { name: 'Deactivate' }).click();
  await expect(page.getByRole('dialog')).toContainText(/Sofia Novak, \S+@\S+ can no longer log in/);
  await press(page, 'No');
  await expect(rowOf(page, 'Novak')).toContainText('Deactivate');

  await page.goto('/corporate/property');
  const removeHouse = () => rowOf(page, house.name).getByRole('button', { name: 'Remove' }).click();
  await removeHouse();
  await expect(page.getByText(`${house.name} cannot be deleted while residents belong to it, such as `)).toBeVisible();
  // Without the resident the same press gets as far as the question, where No must leave the house
  // in its place.
  await house.admin('DELETE', api('student', id));
  await removeHouse();
  await expect(page.getByRole('dialog')).toContainText(`${house.name} will be deleted.`);
  await press(page, 'No');
  await expect(rowOf(page, house.name)).toBeVisible();
});

test('a resident is found as a keyboard writes them, and the search outlasts a look at them', async ({ portal, site }) => {
  const name = unique('O’Brién').replace(' ', '');
  const { list } = await admit(site, name, { synced_with_starrez: null });
  const page = await portal('staff@example.com', list);
  // Typed this way, O’Brién becomes O'Brien, with a straight apostrophe and no accent, and still
  // has to find the one row.
  await search(page, name.replace('’', "'").replace('é', 'e'));
  await expect(rows(page)).toHaveCount(1);
  await page.getByRole('link', { name: `Edit Robin ${name}` }).click();
  await press(page, 'Back');
  await expect(page.getByRole('searchbox')).toHaveValue(/^O'Brien/);
  await expect(rows(page)).toHaveCount(1);
  await page.getByRole('searchbox').fill('nobody at all');
  // A status added to a search without matches must not bring rows back.
  await page.getByRole('group', { name: 'Status' }).getByRole('button', { name: 'Late' }).click();
  await expect(rows(page)).toHaveCount(0);
});

test('once a property was open, a corporate manager’s top bar still leads from the corporate portal to all of them', async ({ portal }) => {
  const page = await portal(corporate, '/events/corporate/property/1');
  await page.getByRole('link', { name: 'Corporate portal' }).click();
  // Residents stands last because the count read below is on the page where the loop ends.
  for (const section of ['Posts', 'Events', 'Universities', 'Residents']) {
    await page.getByRole('navigation', { name: 'Corporate Manager' }).getByRole('link', { name: section }).click();
    await expect(page).toHaveURL(`/${section.toLowerCase()}/corporate`);
  }
  const shown = page.getByText(/^Showing 25\//);
  const everybody = (await shown.textContent())!;
  await page.getByRole('link', { name: 'Harbour', exact: true }).click();
  await expect(shown).not.toHaveText(everybody);
  await page.goBack();
  await expect(shown).toHaveText(everybody);
});
