/*
 * Tests groups of fields as a person meets them: the member's details and addresses, and the page
 * tile. The details stand in a real form whose `save` is a mock, so a test can tell what the group
 * hands over itself from what the form saves. Address tests listen for the group's own events, and
 * then play the screen's part by refusing or saving the address they were given. Where a
 * connection is needed, `openLine` comes before the group is made.
 */
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { members, mia, pageTiles } from '../../../gallery/examples/field-groups';
import { show } from '../../../gallery/testing';
import type { AnyRecord } from '../../data';
import { openLine } from '../../data/testing/line';
import { settleWork } from '../../views';
import { Form } from '../form/form';
import { MemberFields, type MemberFieldsOptions } from './member-fields';

/**
 * `exact` matters here: "Address" is also part of "Address 2", and "Password" of "Confirm
 * password".
 */
const field = (name: string) => page.getByRole('textbox', { name, exact: true });
const press = (name: string) => page.getByRole('button', { name, exact: true }).click();

/**
 * The view gets the form's draft as `model`, not `member`, so `group.model` and `member` are two
 * records. `group` is assigned when the form first renders, which has to happen before this
 * returns.
 */
function detailsForm(options: Omit<MemberFieldsOptions, 'model'>) {
  const [member, save] = [mia(), vi.fn()];
  let group!: MemberFields;
  show(() => new Form({ model: member, save, fields: { details: { view: model => (group = new MemberFields({ model, ...options })) } } }));
  return { member, save, group };
}

// The rows stand on both sides of the limit: 7 characters are refused, 8 are taken. Two empty
// fields are no error either, so a member can be saved without a new password.
test.each([
  ['seven77', 'seven77', 'Password must be at least 8 characters'],
  ['eight888', 'eight889', 'Confirm password must be the same as Password'],
  ['eight888', 'eight888', undefined],
  ['', '', undefined],
])('the password "%s" confirmed as "%s": %s', async (password, confirmation, message) => {
  const { member, save } = detailsForm({ displayPassword: true });
  await field('Password').fill(password);
  await field('Confirm password').fill(confirmation);
  await press('Save');
  if (message) await expect.element(page.getByRole('alert')).toHaveTextContent(message);
  await expect.poll(() => save.mock.calls.length).toBe(message ? 0 : 1);
  // The record that was passed in must come out without any `checks`, whether the save went
  // through or not.
  expect(member.checks).toBeUndefined();
});

test('two-factor login warns, needs a phone, and sends the code along', async () => {
  const { save, group } = detailsForm({ display2FACheckbox: true, displayPhone: true });
  await page.getByLabelText('Two-factor authentication').click();
  await expect.element(page.getByText('you must be able to recieve text messages')).toBeVisible();
  await press('Save');
  await expect.element(field('Phone')).toHaveAccessibleDescription('Phone is required');
  await field('Phone').fill('0400 000 000');
  // Opened by a call from outside, as a screen would do it; ticking the box is not what asks for
  // the code.
  group.display2FACodeField();
  await field('Authorisation Code').fill('123456');
  await press('Save');
  await expect.poll(() => save.mock.lastCall?.[0].toJSON()).toMatchObject({ two_factor_auth_enabled: 1, TWOFACode: '123456' });
  // Raised by hand on the draft that the group shows. The code field must go then, as its code has
  // served.
  group.model.trigger('sync', group.model);
  await expect.element(field('Authorisation Code')).not.toBeInTheDocument();
});

test('Enter hands a new address over, not the form around it; a refusal opens it again', async () => {
  openLine();
  const { save, group } = detailsForm({ displayAddress: true });
  const submitted = vi.fn<(address: AnyRecord) => void>();
  group.on('trigger:coreMemberAddressSubmit', submitted);
  await press('Create');
  await expect.element(field('Address')).toHaveValue('New address');
  // Typed without clearing the field first: the text "New address" of a new record is selected on
  // opening, so the first key replaces it.
  await userEvent.keyboard('3 Mill Street');
  // 12 characters 30 times make 360, more than the field takes. Enter must then hand nothing over
  // and leave the editor open.
  await field('Address 2').fill('Ring twice. '.repeat(30));
  await userEvent.keyboard('{Enter}');
  await expect.element(field('Address 2')).toHaveAccessibleDescription(/^Use at most/);
  expect(submitted).not.toHaveBeenCalled();
  await field('Address 2').fill('Ring twice.');
  await userEvent.keyboard('{Enter}');
  await expect.element(page.getByRole('combobox', { name: 'Addresses' })).toHaveDisplayValue('3 Mill Street');
  const [address] = submitted.mock.lastCall!;
  // The member's id was put in when "Create" made the record, and the typed text came over from
  // the draft on submit.
  expect(address.toJSON()).toMatchObject({ member_id: 7, address: '3 Mill Street' });
  expect(save).not.toHaveBeenCalled();

  // The refusal arrives on the address that was handed over, while the editor shows its draft. The
  // group listens to the one and marks the other.
  address.refuse({ postcode: 'No such postcode' });
  await expect.element(field('Postcode')).toHaveAccessibleDescription('No such postcode');
});

test('an address that could not be saved opens again, and is handed over with the form', async () => {
  const { calls } = openLine();
  const { group } = detailsForm({ displayAddress: true });
  // Plays the screen, which saves what it hears of. The rejection is swallowed here because the
  // group learns of the failure from the record's "error" event.
  const submitted = vi.fn((address: AnyRecord) => void address.save().catch(() => {}));
  group.on('trigger:coreMemberAddressSubmit', submitted);
  await press('Create');
  await field('Address').fill('3 Mill Street');
  await press('Update Address');
  await expect.element(field('Address')).not.toBeInTheDocument();
  // Counts the editor's work as done before the save fails. Reopening has to mark it as touched
  // again, or `submitOpenAddress` would find nothing to hand over and the count below would stay
  // at 1.
  settleWork(group.el); // The form around it was saved meanwhile.
  (await vi.waitUntil(() => calls.find(({ method }) => method === 'POST'), { timeout: 15_000 })).drop();
  await expect.element(field('Address')).toHaveValue('3 Mill Street');
  await group.submitOpenAddress();
  expect(submitted).toHaveBeenCalledTimes(2);
});

test('an address that is left half changed stays what it was, after a question', async () => {
  openLine();
  const group = show(members.examples['at the checkout']);
  const selected = vi.fn();
  group.on('trigger:coreMemberAddressSelect', selected);
  await press('Update');
  await field('Address').fill('Nowhere');
  await userEvent.tab();
  const addresses = page.getByRole('combobox', { name: 'Addresses' });
  await addresses.selectOptions('8 Quarry Lane');
  await press('Keep editing');
  // The picked address has not changed yet, so the redraw sets the list back from "8 Quarry Lane"
  // to the one that is still open.
  await expect.element(addresses).toHaveDisplayValue('12 Pier Road');
  await expect.element(field('Address')).toHaveValue('Nowhere');
  await addresses.selectOptions('8 Quarry Lane');
  await press('Discard');
  // Two attempts, one event: the pick that ended in "Keep editing" must not be announced.
  expect(selected.mock.calls.map(([{ id }]) => id)).toEqual([4]);
  // "Nowhere" was typed into a copy, which Discard drops, so the member's own addresses read as
  // before.
  expect(group.model.text('member_addresss')).toBe('12 Pier Road, 8 Quarry Lane');
});

test('a page tile shows its defaults, and an emptied size is marked', async () => {
  const { model } = show(pageTiles.examples['a new tile']);
  await expect.element(page.getByLabelText('Justify')).toHaveDisplayValue('Left');
  await expect.element(field('Margin')).toHaveValue('0');
  await field('Padding').clear();
  await userEvent.tab();
  // Called by hand, as no form stands around this group to do it on a submit. The field must pick
  // the refusal up from the record itself.
  model.validate();
  await expect.element(field('Padding')).toHaveAccessibleDescription('Padding is required');
});
