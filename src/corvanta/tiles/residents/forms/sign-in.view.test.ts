/*
 * Runs the sign-in form in a browser against a line on which the test answers each request by its
 * number, counted from 0. The numbers fix the order of requests as well as their content: an added
 * or moved request shifts those after it. The cases cover a save that fails after the signature, a
 * deleted form and the resident's photo.
 */
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import '../../../../core/model';
import { Form } from '../../../../form/feature';
import { show } from '../../../../gallery/testing';
import { recordOf } from '../../../../lib/data';
import { openLine } from '../../../../lib/data/testing/line';
import { feature, screens, tileApplications, type TileApplication } from '../../../../lib/shell';
import { register } from '../../../../lib/shell/features';
import { codeOf, Says } from '../../../../lib/shell/testing/tiles';
import '../../../model';
import { initialiseGlobals } from '../../../state/shared';
import { SignInForm } from './sign-in';

/**
 * Prints the options that the form's tile was given, so that the page text shows which form and
 * answers reached it.
 */
const form_display_tile = codeOf(
  screens({
    routes: { '': ({ tile: { options } }) => new Says({ text: JSON.stringify([options.formId, options.answers]) }) },
  }),
);

test('a submitted form resolves "Late"; when that cannot be saved, nobody has to sign twice', async () => {
  register(feature('Form', { tiles: { form_display_tile } }));
  initialiseGlobals();
  const line = openLine();
  const stored = { id: 4, member_id: 9, member_name: 'Leila Haddad', property_id: 2, status: 'Late' as const };
  const model = recordOf('Corvanta.Student', stored);
  const place = { tile: {} as TileApplication, properties: [] }; // A sign-in needs neither.
  const form: SignInForm = show(() => new SignInForm({ ...place, model, formId: 7, close: () => form.destroy() }));

  await page.getByRole('button', { name: 'Confirm details' }).click();
  (await line.call(0)).answer({ id: 7 });
  await expect.element(page.getByText('[7,{"student_id":9,"property_id":2,"signature":"Leila Haddad"}]')).toBeVisible();
  // Takes the view from the signing step to the note and starts the update: call 1 reads the
  // resident afresh, call 2 is the save that gets lost.
  Form.vent.trigger('trigger:formSubmitted');
  (await line.call(1)).answer(stored);
  (await line.call(2)).drop();
  await expect.element(page.getByText('An unknown error has occurred')).toBeVisible();
  // The resident is left as stored, and the tile has been stopped along with its step.
  expect([model.get('status'), model.get('last_checkin'), tileApplications]).toEqual(['Late', null, {}]);

  // Only the reading and the save are repeated, as calls 3 and 4; the form is not asked for again.
  await page.getByRole('button', { name: 'Sign in' }).click();
  (await line.call(3)).answer(stored);
  const save = await line.call(4);
  const { last_checkin: now } = save.json as { last_checkin: string };
  expect(now).toMatch(/^\d\d-\d\d-\d{4} \d\d:\d\d:\d\d$/);
  expect(save.json).toMatchObject({ status: 'Ok', status_changed: 1, status_resolved: now, recent_status_time: now });
  save.answer(save.json);
  await expect.poll(() => [form.isDestroyed, model.get('status')]).toEqual([true, 'Ok']);
});

test('a form that somebody has deleted keeps nobody from signing in', async () => {
  register(feature('Form', { tiles: { form_display_tile } }));
  const line = openLine();
  const model = recordOf('Corvanta.Student', { id: 4, member_name: 'Leila Haddad' });
  show(() => new SignInForm({ tile: {} as TileApplication, properties: [], model, formId: 7, close() {} }));
  await page.getByRole('button', { name: 'Confirm details' }).click();
  // A 404 counts as no form, so the step after confirming is the note with its button.
  (await line.call(0)).answer({ message: 'Not found' }, { status: 404 });
  await expect.element(page.getByRole('button', { name: 'Sign in' })).toBeVisible();
});

test('staff see by the photo whether a friend signs in for somebody', async () => {
  const line = openLine();
  const model = recordOf('Corvanta.Student', { id: 4, member_name: 'Leila Haddad', member_id: 9, _member_id: { id: 9, image: 3 } });
  const { el } = show(() => new SignInForm({ tile: {} as TileApplication, properties: [], model, formId: null, close() {} }));
  // Call 0 is the picture here, asked for on showing because the member has an image; nothing has
  // been pressed yet.
  (await line.call(0)).answer({ id: 9, image: 3, _image: { id: 3, file: 'leila.jpg' } });
  await expect.poll(() => el.querySelector('img')?.src).toContain('leila.jpg');
});
