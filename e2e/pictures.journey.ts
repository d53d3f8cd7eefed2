/*
 * Follows pictures from the file input to the places that show them. One journey uploads, replaces
 * and removes a member's picture, and compares the page with what the admin API has stored; the
 * other measures the logo in the banner.
 */
import { expect, seedPassword, test } from './fixtures';
import { photo } from './photo';

test('a member gives themselves a picture, changes it and takes it away', async ({ portal, site }) => {
  const admin = await site.as('admin@example.com');
  const email = 'pictured@example.com';
  const member = await admin('POST', '/admin/core/coremember/api', { firstname: 'Pia', lastname: 'Lund', email, password: seedPassword });
  // Asks the server anew at each call, so it shows the state after the latest save.
  const stored = () => admin('GET', `/admin/core/coremember/api/${member.id}?expand=image`);
  await admin('PUT', `/admin/users/api/${(await stored()).user_id}`, { accepted_eula: 1 });

  const page = await portal(email, '/user');
  const preview = page.getByAltText('Image Preview');
  const inBar = page.locator('.account img');
  const save = () =>
    page
      .getByRole('button', { name: /^(Save|Update)/ })
      .last()
      .click();

  await page.getByLabel('Image', { exact: true }).setInputFiles(await photo(page, 'Pia at home.jpg', 3840, 2160));
  await save();
  // An address of the server shows that the upload is through; reloading earlier could cut it off.
  await expect(preview).toHaveAttribute('src', /^\/site\/img\//);
  await page.reload();
  // The upload was 3840 wide and comes back at half of that. The next one, 300 wide, keeps its
  // size.
  await expect(preview).toHaveJSProperty('naturalWidth', 1920);

  await page.getByLabel('Image', { exact: true }).setInputFiles(await photo(page, 'Pia again.jpg', 300, 400));
  await save();
  await expect(preview).toHaveJSProperty('naturalWidth', 300);
  await expect(preview).toHaveAttribute('src', /^\/site\/img\//);
  expect((await stored())._image.name).toBe('Pia again.jpg');
  await expect(inBar).toHaveJSProperty('naturalWidth', 300);

  await page.getByRole('button', { name: 'Remove', exact: true }).click();
  await save();
  // The click does not wait for the save, so the record is asked for until the picture is gone.
  await expect.poll(async () => (await stored()).image).toBeNull();
  await expect(inBar).toHaveCount(0);
});

test('a site logo that is not square keeps its shape above every page', async ({ portal }) => {
  const logo = (await portal(null)).getByRole('banner').locator('.brand img');
  await logo.evaluate((image: HTMLImageElement) => {
    // 160 by 40 gives the ratio 4 expected below. Decoding is awaited so that the box is measured
    // with this picture.
    image.src = 'data:image/svg+xml,<svg xmlns="http://www.w3.org/2000/svg" width="160" height="40"/>';
    return image.decode();
  });
  const { width, height } = (await logo.boundingBox())!;
  expect(width / height).toBeCloseTo(4);
});
