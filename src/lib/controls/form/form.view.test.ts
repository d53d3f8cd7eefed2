/*
 * Mounts real forms in a browser, drives them with keys and clicks, and compares the page, the
 * form's draft and the record it was given. A save is held open in one of two ways, so that a test
 * can look at the form in between: `slowServer` queues what the data layer sends until the test
 * answers it by index, and a `save` option replaces the record's own saving altogether. What
 * depends on rendering or on an answer is polled, while values that the form already holds are
 * read directly.
 */
import { html } from 'lit-html';
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import '../../../entities';
import { forms } from '../../../gallery/examples/forms';
import { properties, sample } from '../../../gallery/samples';
import { show } from '../../../gallery/testing';
import { connect, draft, recordOf, Refused, type AnyRecord } from '../../data';
import { one, text } from '../../entity';
import { isTouched, LightboxRegion, whenFree } from '../../views';
import { Form } from './form';

/**
 * Without `exact` a name also matches as part of a longer one: "House rules" could then hit a
 * delete button that names the same entry.
 */
const button = (name: string) => page.getByRole('button', { name, exact: true });
const input = (name: string) => page.getByRole('textbox', { name, exact: true });

/** A server that answers when it is told to. */
function slowServer() {
  // Handed back live: `requests[1]` is undefined until a second request goes out, hence the `?.`
  // in the polls. An entry that is not answered leaves its sender waiting, which is how a test
  // stops a save halfway.
  const requests: { body: { [key: string]: unknown }; answer(status: number, body: unknown): void }[] = [];
  connect({
    send: (_, init) =>
      new Promise(done =>
        requests.push({
          body: JSON.parse(String(init.body ?? '{}')),
          answer: (status, body) => done(Response.json(body, { status })),
        }),
      ),
  });
  return requests;
}

/**
 * Each call makes a new record, so no test sees the edits of another. Saving it takes two requests
 * if the first is answered with 200: that one gets the stored values back, and the second carries
 * the edited ones.
 */
const link = () => recordOf('Corvanta.Link', { id: 4, link_name: 'Rules', link_url: 'https://example.org' });

test('Enter sends what was just typed, once, and the record changes only when the server has agreed', async () => {
  const [requests, model, submitted] = [slowServer(), link(), vi.fn()];
  const form = show(() => new Form({ model, formId: 'CorvantaLink', fields: ['link_name', 'link_url'] })).on(
    'trigger:formSubmit',
    submitted,
  );
  // The form's id and the field's name make the control's id: "CorvantaLink" and "link_name" give
  // "CorvantaLinkLinkName".
  expect(form.controls.map(({ id }) => id)).toEqual(['CorvantaLinkLinkName', 'CorvantaLinkLinkUrl']);
  // `{End}` puts the caret behind "Rules", so the text is appended. The second Enter arrives
  // during the save, where `onSubmit` returns false at once because of `isBeingSaved`.
  await userEvent.type(input('Link name'), '{End} of the house{Enter}{Enter}');
  await expect.element(button('Save')).toHaveAttribute('aria-busy', 'true');
  await expect.poll(() => requests.length).toBe(1);
  requests[0]!.answer(200, { id: 4, link_name: 'Rules', link_url: 'https://example.org' });
  await expect.poll(() => requests[1]?.body.link_name).toBe('Rules of the house');
  // The new name is already on its way, but it was typed into the draft. The record gets it in
  // `take`, which runs after the save has resolved.
  expect(model.get('link_name')).toBe('Rules');

  requests[1]!.answer(200, requests[1]!.body);
  await expect.poll(() => submitted.mock.calls.length).toBe(1);
  // The event must carry the very record that was passed in, not the draft that was edited, so
  // identity is checked and not equality.
  expect(submitted.mock.calls[0]![0]).toBe(model);
  expect(model.get('link_name')).toBe('Rules of the house');
});

test('Safari, which empties secret inputs of a page that Back brings again, leaves what was typed', async () => {
  show(() => new Form({ model: link(), fields: ['link_name'] }));
  await input('Link name').fill('Rules of the house');
  window.dispatchEvent(new Event('pagehide'));
  // Plays the browser's part: whatever still says `autocomplete=off` after "pagehide" is emptied.
  // The typed name must outlast that, whether its input is passed over here or filled again, since
  // the expectation below is retried.
  for (const secret of document.querySelectorAll<HTMLInputElement>('[autocomplete=off]')) secret.value = '';
  await expect.element(input('Link name')).toHaveValue('Rules of the house');
});

test('what breaks a rule is not sent: the first such field has the focus, and its mark goes with the first key', async () => {
  const requests = slowServer();
  // The order matters: the category comes first but breaks no rule, so the focus must skip it and
  // land on the name. "Address" replaces the field's own label, also in the message.
  const fields = { link_category: {}, link_name: {}, link_url: { label: 'Address' } };
  show(() => new Form({ model: recordOf('Corvanta.Link'), fields }));
  await button('Save').click();
  await expect.element(input('Link name')).toHaveFocus();
  await expect.element(input('Address')).toHaveAccessibleDescription('Address is required');
  // Sent to whatever has the focus, so this depends on the refused save having put it into "Link
  // name".
  await userEvent.keyboard('R');
  await expect.element(input('Link name')).toBeValid();
  expect(requests).toEqual([]);
});

test('a press on Save counts also where leaving a field shows what is wrong with it, and moves the button', async () => {
  // "Too long" has 8 characters where 5 are allowed, so the title is refused as soon as it is
  // left, which is what pressing Save does.
  const model = draft('Note', { fields: { title: text({ length: [0, 5] }), body: text({ required: true }) } });
  show(() => new Form({ model, fields: ['body', 'title'] }));
  await userEvent.fill(input('Title'), 'Too long');
  await button('Save').click();
  // Nobody has been in this field, so its message can come only from the submit's validation: it
  // proves that the click arrived.
  await expect.element(input('Body')).toHaveAccessibleDescription('Body is required');
});

test('a refused save keeps what was typed, tells also what has no field, and can be tried again', async () => {
  const [requests, model] = [slowServer(), link()];
  show(() => new Form({ model, fields: ['link_name'] }));
  await userEvent.fill(input('Link name'), 'Taken');
  await button('Save').click();
  await expect.poll(() => requests).toHaveLength(1);
  // Covers three destinations at once: `link_name` has a control and is told beside it,
  // `property_id` has none and goes to the form's own list, and `message` speaks for the save as a
  // whole.
  requests[0]!.answer(422, { message: 'Not saved', errors: { link_name: ['It is taken'], property_id: ['The house is archived'] } });
  await expect.element(input('Link name')).toHaveAccessibleDescription('It is taken');
  await expect.element(page.getByText('The house is archived')).toBeVisible();
  await expect.element(page.getByText('Not saved')).toBeVisible();
  await expect.element(input('Link name')).toHaveValue('Taken');
  expect(model.get('link_name')).toBe('Rules');

  await button('Save').click();
  await expect.poll(() => requests).toHaveLength(2);
  // The second request is still unanswered here. The old message goes because `submit` clears the
  // errors before it sends anything.
  await expect.element(page.getByText('The house is archived')).not.toBeInTheDocument();
});

test.each([
  ['an answer that comes meanwhile takes them on', true],
  ['a refusal that comes meanwhile still finds the form', false],
])('who keeps trying to leave a save without an answer is asked, and %s', async (_, isSaved) => {
  vi.useFakeTimers({ toFake: ['setTimeout'] });
  const leave = vi.fn();
  // Assigned when the form calls `save`, which happens after the awaits in `submit`. Calling it
  // right after `onSubmit` would be too early; the timer steps below give the form time to get
  // there.
  let answer!: () => void;
  const save = () =>
    new Promise<void>((resolve, reject) => (answer = isSaved ? resolve : () => reject(new Refused(422, { message: 'Not today' }))));
  const form = show(() => new Form({ model: link(), fields: ['link_name'], save }));
  await userEvent.fill(input('Link name'), 'Mine');
  const saved = form.onSubmit();
  // Asks to leave at 0 ms and again at 2000 ms, then lets the clock reach 3000 ms. The question is
  // expected after that, for one save that has had no answer throughout.
  for (const wait of [2000, 1000]) {
    whenFree(form.el, leave);
    await vi.advanceTimersByTimeAsync(wait);
  }
  vi.useRealTimers(); // What follows is waited for.
  const question = page.getByText('This is still being saved.');
  await expect.element(question).toBeVisible();
  answer();
  // A refusal is thrown on by the form's `save`, yet `onSubmit` answers false instead of
  // rejecting, so a caller needs no catch of its own.
  expect(await saved).toBe(isSaved);
  await expect.element(question).not.toBeInTheDocument();

  // After a refusal the text is still unsaved, so the next attempt to leave gets the other
  // question, about discarding. After a success nothing is left to ask about, and the earlier wish
  // to leave is carried out.
  if (!isSaved) {
    whenFree(form.el, leave);
    await expect.element(page.getByText('Do you want to discard your changes?')).toBeVisible();
    expect(leave).not.toHaveBeenCalled();
    await button('Discard').click();
  }
  // Two or three attempts to leave end in a single call: repeated wishes must not pile up.
  await expect.poll(() => leave.mock.calls.length).toBe(1);
});

test('an answer that comes after its form has gone is told, and closes nothing that was opened since', async () => {
  const [requests, told] = [slowServer(), vi.fn()];
  function open() {
    // `whenDone` closes whatever the region shows, not this form in particular. That is why a late
    // answer to a form that has gone must not set it off.
    const form = new Form({ model: link(), fields: ['link_name'] }).on('trigger:formSubmit', told).whenDone(LightboxRegion.close);
    LightboxRegion.show(form);
    return form;
  }
  open();
  await button('Save').click();
  await expect.poll(() => requests.length).toBe(1);
  // Takes the first form away while its request 0 is open. Its save goes on regardless: request 1
  // follows as soon as request 0 is answered.
  LightboxRegion.close();
  const next = open();
  requests[0]!.answer(200, link().attributes);
  await expect.poll(() => requests.length).toBe(2);
  requests[1]!.answer(200, requests[1]!.body);
  // The one call belongs to the first form, as the second was never submitted. Its listener still
  // hears of the save, though the form is no longer on the page.
  await expect.poll(() => told.mock.calls.length).toBe(1);
  expect(LightboxRegion.currentView).toBe(next);
  // Shows that the second form is still tied to the region: its own end does close it.
  await button('Cancel').click();
  expect(LightboxRegion.currentView).toBeUndefined();
});

test.each([true, false])('during a save nothing can be changed, by mouse or by key, and Cancel waits for the answer: %s', async isSaved => {
  const cancelled = vi.fn();
  let answer: (() => void) | undefined;
  const save = () =>
    new Promise<void>((resolve, reject) => (answer = isSaved ? resolve : () => reject(new Refused(422, { message: 'Not today' }))));
  const houses = { control: 'PepperBox', options: properties() } as const;
  const fields = { firstname: {}, published: {}, status: { control: 'ComboBox' }, propertys: houses } as const;
  const model = sample({ firstname: 'Mia', published: 0, status: 0 });
  const form = show(() => new Form({ model, fields, save })).on('trigger:formCancel', cancelled);
  const house = page.getByRole('option', { name: 'Wattle House' });
  // Marks the house before the save, so that the double click during the save has something that
  // could move it across.
  await house.click();
  vi.useFakeTimers({ toFake: ['setTimeout'] }); // However slow the machine is, the save is too young to be asked about.
  await userEvent.type(input('First name'), '{End} R.{Enter}');
  await expect.poll(() => answer).toBeTruthy();
  // Three attempts by key: the X aims at the first name, which has the focus, and the arrow at the
  // status two stops further on. The clicks below try the checkbox, the houses and Cancel.
  await userEvent.keyboard('X{Tab}{Tab}{ArrowDown}');
  await page.getByLabelText('Published').click();
  await house.dblClick();
  await button('Cancel').click();
  expect(form.draft.toJSON()).toMatchObject({ firstname: 'Mia R.', published: 0, status: 0 });
  expect(form.control('propertys')!.value).toEqual([]);
  expect(cancelled).not.toHaveBeenCalled();

  vi.useRealTimers();
  answer!();
  await expect.element(button('Save')).not.toHaveAttribute('aria-busy');
  // The same click that had no effect during the save must work now, after a success and after a
  // refusal alike: 0 becomes 1.
  await page.getByLabelText('Published').click();
  expect(form.draft.get('published')).toBe(1);
  // The press on Cancel was kept until the answer. A success lets it through, while a refusal
  // drops it, so that what was typed stays open for another try.
  expect(cancelled).toHaveBeenCalledTimes(isSaved ? 1 : 0);
});

test('who hears that a record is saved finds nothing in its form that is still to be saved', async () => {
  const model = link();
  const form = show(() => new Form({ model, fields: ['link_name'], save: async () => {} }));
  await userEvent.fill(input('Link name'), 'Mine');
  const heard: boolean[] = [];
  // Listens on the record, not on the form, as a list elsewhere would. If the form took the draft
  // over before it settled its work, this would hear true.
  model.on('sync', () => heard.push(isTouched(form.el)));
  await form.onSubmit();
  expect(heard).toEqual([false]);
});

test('the errors of a part stand beside its fields, not beside those of the same name in its owner', async () => {
  const requests = slowServer();
  // Owner and part both have an `email`. The label "Office" tells the owner's apart on the page.
  const model: AnyRecord = draft('Guardian', {
    fields: { email: text({ label: 'Office' }), member_id: one('Core.Member', { owned: true }) },
  });
  const form = show(() => new Form({ model, fields: { email: {}, member_id: { fields: ['firstname', 'email'] } } }));
  await button('Save').click();
  await expect.element(input('First name')).toHaveFocus();
  // The part is new and empty, and its last name is required but has no input in this form, so the
  // message goes to the form's list.
  expect(form.el.querySelector('.form-errors')!.textContent.trim()).toBe('Last name is required');

  // Set on the draft's part directly, since the last name cannot be typed here.
  (form.draft.related('member_id') as AnyRecord).set({ firstname: 'Mia', lastname: 'Reed', email: 'mia@example.org' });
  await button('Save').click();
  await expect.poll(() => requests[0]?.body._member_id).toMatchObject({ firstname: 'Mia' });
  // The path names the part first: "member_id.email" must reach the part's control, where a plain
  // "email" would mean the owner's.
  requests[0]!.answer(422, { errors: { 'member_id.email': ['It is taken'] } });
  await expect.element(input('Email')).toHaveAccessibleDescription('It is taken');
  await expect.element(input('Office')).toBeValid();
});

test('a submit waits for pending work, and stops at what a control itself objects to and at beforeSubmit', async () => {
  // Only `true` lets a submit pass. The first call returns undefined and so stops it; later ones
  // return true unless a test step puts something in between.
  const [save, beforeSubmit] = [vi.fn(), vi.fn().mockReturnValueOnce(undefined).mockReturnValue(true)];
  const form = show(
    () => new Form({ content: form => html`${form.field('code')}<input name="plain" value="by hand">`, save, beforeSubmit }),
  );
  const code = form.control('code')!;
  expect(await form.onSubmit()).toBe(false);
  // The refusal is shown from within `beforeSubmit`, after the form has cleared the old ones, so
  // it stands and its control gets the focus.
  beforeSubmit.mockImplementationOnce(() => void code.showError('This code is taken'));
  expect(await form.onSubmit()).toBe(false);
  expect(code.el.contains(document.activeElement)).toBe(true);
  code.showError('This is no code');
  // A control that is out of sight cannot show its message, so the form has to repeat it in its
  // own list.
  code.el.hidden = true;
  expect(await form.onSubmit()).toBe(false);
  await expect.element(page.getByRole('alert')).toHaveTextContent('This is no code');
  code.el.hidden = false;
  await expect.element(button('Save')).not.toHaveAttribute('aria-busy');

  // The value arrives a frame later than the submit starts. `submit` settles the controls before
  // it reads the values, otherwise the code would be absent from what `save` gets.
  void code.waitFor(new Promise(requestAnimationFrame).then(() => code.change('1234')));
  expect(await form.onSubmit()).toBe(true);
  // One call for four submits: the three refused ones never got as far as `save`.
  expect(save.mock.calls).toEqual([[{ code: '1234', plain: 'by hand' }]]);
});

test('a relation fetches its choices, a control comes when it is asked for, and Cancel leaves the record alone', async () => {
  const [requests, model, cancelled] = [slowServer(), sample({ propertys: [] }), vi.fn()];
  const form = show(() => new Form({ model, fields: { published: {}, propertys: { when: record => record.get('published') } } }));
  form.on('trigger:formCancel', cancelled);
  // Ticking the box redraws the form, `when` now holds, and the houses' control appears. Its
  // making sends the request for the choices, so none is expected earlier.
  await page.getByLabelText('Published').click();
  await expect.poll(() => requests).toHaveLength(1);
  requests[0]!.answer(200, [{ id: 7, name: 'Wattle House' }]);
  await page.getByRole('option', { name: 'Wattle House' }).dblClick();
  await button('Cancel').click();
  // The double click put 7 into the draft alone. Cancel has nothing to undo, because the record
  // was not written to.
  expect([form.draft.get('propertys'), model.get('propertys')]).toEqual([[7], []]);
  expect(cancelled).toHaveBeenCalledOnce();
});

test('an editable list edits, adds and removes through its form', async () => {
  const { collection } = show(forms.examples['a list edited in forms']);
  await button('House rules').click();
  await userEvent.type(input('Link name'), '{End} 2027{Enter}');
  await button('Add Link').click();
  await userEvent.fill(input('Link name'), 'Laundry');
  await userEvent.type(input('Link url'), 'https://example.org/laundry{Enter}');
  await button('Delete Report a repair').click();
  // One check for all three changes: the first entry renamed, the new one at the end, and the
  // deleted one gone.
  expect(collection.models.map(record => record.displayText)).toEqual(['House rules 2027', 'Laundry']);
});

test('the values of a form without a record are those of its controls and of its plain inputs, and no others', async () => {
  const form = show(
    () =>
      new Form({
        fields: { size: { control: 'RadioButtonGroup', options: ['S', 'M'] }, agreed: { control: 'CheckBox' } },
        content: () => html`<input type="hidden" name="step" value="2">`,
      }),
  );
  await page.getByRole('radio', { name: 'M' }).click();
  // The radio buttons' inputs have names of their own, which must not turn up as keys. The
  // unticked box counts as 0, where plain form data would leave it out, and the hidden input stays
  // the string "2".
  expect(form.values).toEqual({ size: 'M', agreed: 0, step: '2' });
});
