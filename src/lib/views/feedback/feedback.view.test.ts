/*
 * Checks what the user is told and asked: messages, busy buttons, the request spinner, dialogs,
 * the lightbox and the slide show. Most tests use real focus, keys and pointer, because the rules
 * concern what can be pressed and where the keyboard goes on. Those about elapsed time use fake
 * timers instead. Messages, the lightbox, the configuration and the device are shared between
 * tests, so whatever a test changes there is put back afterwards.
 */
import { html } from 'lit-html';
import { afterEach, expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { dialogs, HouseRules } from '../../../gallery/examples/feedback';
import { dialogIsRead, show } from '../../../gallery/testing';
import { device } from '../../../platform/device';
import { configure } from '../../config';
import { Aborted, Refused, vent } from '../../data';
import {
  busy,
  confirm,
  dialog,
  dismissDialogs,
  hideMessage,
  LightboxRegion,
  reportFailure,
  showMessage,
  showRequests,
  View,
  whileSaving,
} from '..';
import { lightboxSlide } from './slides';

const button = (name: string) => page.getByRole('button', { name, exact: true });
/**
 * Undefined when there is no such element, which is how tests tell an absent message from an empty
 * one.
 */
const textOf = (selector: string) => document.querySelector(selector)?.textContent?.trim();

// Real timers come back here, as other tests wait in real time, and a test may end with its
// message or lightbox still open.
afterEach(() => {
  vi.useRealTimers();
  LightboxRegion.close();
  hideMessage();
});

test('a message keeps nobody from pressing what it covers', async () => {
  const press = vi.fn();
  show(() => html`<button style="position: fixed; inset: 0 0 auto; height: 60px" @click=${press}>Press</button>`);
  showMessage('success', 'Saved', 0);
  await expect.element(page.getByText('Saved')).toBeVisible();
  // A real click at the button's place, not a dispatched event, so it would fail if something
  // above took the pointer.
  await button('Press').click();
  expect(press).toHaveBeenCalledOnce();
});

test('a status has its place in the page before its text, or nobody would hear it', async () => {
  showMessage('success', 'Saved');
  // Read in the same turn: the element is there but still empty. Screen readers announce a change
  // within a status region they already know.
  expect(textOf('[role=status].veska-message')).toBe('');
  await expect.poll(() => textOf('[role=status].veska-message')).toBe('Saved');
});

test('a message has its own kind and its own time, whatever came before it', () => {
  vi.useFakeTimers();
  showMessage('success', 'Saved');
  vi.advanceTimersByTime(5000);
  showMessage('alert', '<b>Refused</b>');
  // The alert has its own 7000 ms, counted from when it was shown and not from the message before
  // it. One millisecond earlier it still stands, and its markup is shown as plain text.
  vi.advanceTimersByTime(6999);
  expect([textOf('.veska-message.alert'), textOf('.veska-message.success')]).toEqual(['<b>Refused</b>', undefined]);
  vi.advanceTimersByTime(1);
  expect(textOf('.veska-message')).toBeUndefined();
});

test('a message waits for whoever is in it, and gives the keyboard back to where it was', async () => {
  show(() => html`<input aria-label="Name">`);
  await page.getByLabelText('Name').click();
  showMessage('alert', 'Refused', 20);
  // The focus is now inside the message, which has to outlast its 20 ms and still be there for
  // Enter after 100.
  (button('Dismiss').element() as HTMLElement).focus();
  await new Promise(later => setTimeout(later, 100));
  await userEvent.keyboard('{Enter}');
  await expect.element(page.getByLabelText('Name')).toHaveFocus();
});

test('a message that is dismissed by the mouse leaves the keyboard where it is', async () => {
  const leave = vi.fn();
  show(() => html`<input aria-label="Name" @blur=${leave}>`);
  await page.getByLabelText('Name').click();
  showMessage('alert', 'Refused');
  // Pressing a button with the mouse would normally move the focus to it. The blur listener would
  // catch even a short loss that is given back afterwards.
  await button('Dismiss').click();
  await expect.element(button('Dismiss')).not.toBeInTheDocument();
  expect(leave).not.toHaveBeenCalled();
});

test('a press that meets a message as it slides in goes to the button beneath', () => {
  showMessage('alert', 'Refused');
  const dismiss = button('Dismiss').element();
  const slides = document.querySelector('.veska-message')!.getAnimations({ subtree: true });
  const isPressed = () => {
    const { x, y, width, height } = dismiss.getBoundingClientRect();
    // Elements that let the pointer through are missing from this list, so it tells whether a
    // press would reach the button.
    return document.elementsFromPoint(x + width / 2, y + height / 2).includes(dismiss);
  };
  // Holds each animation at 299 ms, so the check does not depend on how fast the test runs.
  for (const slide of slides) Object.assign(slide, { currentTime: 299 }).pause();
  expect(isPressed()).toBe(false);
  for (const slide of slides) slide.finish();
  expect(isPressed()).toBe(true);
});

test('a message can be pressed above an open dialog, and outlives it', async () => {
  show(dialogs.examples.lightbox);
  await button('House rules').click();
  await button('Accept').click();
  await button('Dismiss').click();
  // Neither the press on the message nor its going may close the lightbox beneath it.
  expect(LightboxRegion.currentView).toBeDefined();
  await button('Accept').click();
  // Now the other way round: the dialog closes, the message stays, and the focus returns to the
  // button that opened the lightbox.
  await userEvent.keyboard('{Escape}');
  await expect.element(page.getByText('The rules have been accepted.')).toBeVisible();
  await expect.element(button('House rules')).toHaveFocus();
});

// A refusal shows the server's own message, or its status and text when there is none. A reload is
// offered for the lost login and the unknown error. An aborted request is not reported at all.
test.each([
  [new Refused(422, { message: 'The event is full.' }), 'The event is full.', false],
  [new Refused(502, {}, 'Bad Gateway'), 'Error (502): Bad Gateway', false],
  [new Refused(401, { message: 'Please login again' }), 'Please login again', true],
  [new TypeError('x is undefined'), 'An unknown error has occurred.', true],
  [new Aborted(), undefined, false],
])('%s is reported as %j, and that a reload helps is %j', (problem, text, helps) => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  reportFailure(problem);
  expect(textOf('.veska-message p')).toBe(text);
  expect(!!button('Reload').query()).toBe(helps);
});

test("a message's action stands below large text, rather than cutting its words", () => {
  showMessage('alert', 'Your answer was not sent.', 0, { label: 'Try again', run() {} });
  const message = document.querySelector<HTMLElement>('.veska-message')!;
  // A function, because the end of the text is measured again after the message has become narrow
  // and its font large.
  const textEnd = () => message.querySelector('p')!.getBoundingClientRect().bottom;
  const action = button('Try again').element();
  expect(action.getBoundingClientRect().top).toBeLessThan(textEnd());
  Object.assign(message.style, { width: '19rem', fontSize: '1.75rem' });
  expect(action.getBoundingClientRect().top).toBeGreaterThanOrEqual(textEnd());
});

test('a busy button takes no second press, and is free again after a failure', async () => {
  let fail!: (problem: unknown) => void;
  const save = vi.fn(
    () =>
      new Promise((_, reject) => {
        // Keeps the reject of the latest attempt, so that the test decides when the save fails.
        fail = reject;
      }),
  );
  show(() => html`<button class="button" @click=${(event: Event) => busy(event, save)}>Save</button>`);
  await button('Save').click();
  // The clicked button still has the focus, so Enter would press it again.
  await userEvent.keyboard('{Enter}');
  expect(save).toHaveBeenCalledOnce();
  fail(new Refused(409, { message: 'Somebody was quicker.' }));
  // Waits until the failure has been reported before the next press, which must then reach the
  // save.
  await expect.element(page.getByRole('alert')).toHaveTextContent('Somebody was quicker.');
  await userEvent.keyboard('{Enter}');
  expect(save).toHaveBeenCalledTimes(2);
});

test('a quick request shows nothing; slow ones share one spinner, which names what still runs', () => {
  vi.useFakeTimers();
  configure({ isApp: true, showXhrUploadProgress: 10 });
  onTestFinished(() => void configure({ isApp: false }));
  showRequests();
  // Start, progress and end are raised with the same object for a request, so two that overlap can
  // be told apart.
  const [links, photo] = [
    { hasSpinner: true, status: 'Loading Links' },
    { hasSpinner: true, status: 'Saving Image' },
  ];
  // Advances the clock first and reads the spinner then: advanceTimersByTime returns vi, which is
  // truthy. Runs of white space become one space.
  const after = (ms: number) => vi.advanceTimersByTime(ms) && textOf('.veska-spinner')?.replace(/\s+/g, ' ');
  vent.trigger('trigger:request:start', links);
  // Ended after 300 ms, before a spinner was due, and none may turn up later either.
  expect(after(300)).toBeUndefined();
  vent.trigger('trigger:request:end', links);
  expect(after(1000)).toBeUndefined();

  vent.trigger('trigger:request:start', links).trigger('trigger:request:start', photo);
  vent.trigger('trigger:request:progress', photo, { direction: 'upload', loaded: 375, total: 1000 });
  // Of the two that run, the one started last is named, with 375 of 1000 rounded from 37.5 to 38.
  expect(after(500)).toBe('Saving Image 38%');
  vent.trigger('trigger:request:end', photo);
  expect(after(500)).toBe('Loading Links');
  vent.trigger('trigger:request:end', links);
  expect(after(500)).toBeUndefined();
});

test('only the app is asked to be upgraded, and once', () => {
  // The notice is remembered in local storage, so a trace of an earlier run would keep it silent.
  localStorage.removeItem('upgrade_notified');
  vi.spyOn(console, 'error').mockImplementation(() => {});
  onTestFinished(() => void configure({ isApp: false }));
  showRequests();
  const told = [false, true, true].map(isApp => {
    configure({ isApp });
    // Clears the message of the round before, so that each entry shows only what its own event
    // caused.
    hideMessage();
    vent.trigger('trigger:request:upgrade');
    return textOf('.veska-message');
  });
  expect(told).toEqual([undefined, 'Please upgrade your app as soon as possible!', undefined]);
});

// The last button, "No", has the focus at first, so Enter alone declines. Shift and Tab lead back
// to "Yes", which is button 1. Escape rejects the promise, which the answer turns into undefined
// and confirm into false.
test.each([
  ['{Enter}', false],
  ['{Shift>}{Tab}{/Shift}{Enter}', true],
  ['{Escape}', false],
])('a question answered with %s is %s', async (keys, answer) => {
  const asked = confirm('Remove it?', { warning: true });
  await expect.element(button('Yes')).toBeVisible();
  await dialogIsRead();
  await userEvent.keyboard(keys);
  expect([await asked, document.querySelector('dialog')]).toEqual([answer, null]);
});

test('a phone asks in its own dialog', async () => {
  device.dialogs = { confirm: vi.fn().mockResolvedValue(true), alert: vi.fn() };
  // While device.dialogs is set, confirm goes there, so leaving it would divert the questions of
  // later tests.
  onTestFinished(() => {
    delete device.dialogs;
  });
  expect(await confirm('Remove it?', { title: 'Event' })).toBe(true);
  expect(device.dialogs.confirm).toHaveBeenCalledWith('Remove it?', 'Event', ['Yes', 'No']);
});

test('a dialog that must be answered stays, at Escape and while its callback says so', async () => {
  const view = new HouseRules({});
  // Without a close mark Escape does nothing by default. The callback is true only for button 2,
  // so "Later" leaves the dialog open.
  const { el } = dialog({ view, buttons: ['Later', 'Agree'], callback: pressed => pressed === 2 });
  // Pressed repeatedly, since a browser may close a modal dialog at a further Escape even when the
  // first was held back.
  await userEvent.keyboard('{Escape}{Escape}{Escape}');
  await button('Later').click();
  expect(el.open).toBe(true);
  await button('Agree').click();
  expect([el.isConnected, view.isDestroyed]).toEqual([false, true]);
});

test('a text field goes on where it was after a dialog with a field of its own', async () => {
  show(() => html`<input aria-label="Message" value="Hello ">`);
  await userEvent.click(page.getByLabelText('Message'));
  await userEvent.keyboard('{End}');
  dialog({ message: html`<input aria-label="Name">`, buttons: false, showClose: true });
  await userEvent.click(page.getByLabelText('Name'));
  // After Escape the typing goes to whatever has the focus, so the value shows that both the field
  // and its caret were restored.
  await userEvent.keyboard('Mia{Escape}there');
  await expect.element(page.getByLabelText('Message')).toHaveValue('Hello there');
});

test('after a dialog that its button has not outlived, the keyboard goes on where that button was', async () => {
  class Guest extends View {
    private isRemoved = false;
    override template() {
      return this.isRemoved ? 'Nobody is coming.' : html`<button @click=${this.remove}>Remove</button>`;
    }
    private remove() {
      this.isRemoved = true;
      // Rendered before the dialog opens, so the button that had the focus is already gone and
      // cannot get it back.
      this.render();
      dialog({ message: 'They have been removed.' });
    }
  }
  const { el } = show(() => new Guest({}));
  await button('Remove').click();
  await dialogIsRead();
  await userEvent.keyboard('{Enter}');
  expect(document.activeElement).toBe(el);
  await expect.element(page.getByRole('group')).toHaveFocus(); // Without a role it would be read out as a whole.
});

test('the second half of the double click that opened a question does not answer it', async () => {
  const answer = confirm('Delete?');
  await expect.element(button('Yes')).toBeVisible();
  // A detail of 2 marks the second click of a double click. Had it counted, the answer would be
  // true, as a promise settles only once.
  button('Yes')
    .element()
    .dispatchEvent(new MouseEvent('click', { detail: 2 }));
  await button('No').click();
  expect(await answer).toBe(false);
});

test('the close mark rejects a dialog, and a button answers with its number', async () => {
  const options = { message: 'Sure?', buttons: ['Cancel', 'Reset status'], showClose: true };
  const [below, above] = [dialog(options), dialog(options)];
  // Both dialogs have a close mark, so the search is limited to the one in front.
  await page.elementLocator(above.el).getByRole('button', { name: 'Close' }).click();
  await expect(above.promise).rejects.toBe(above.el);
  await button('Reset status').click();
  // Closing the front dialog left this one open and unanswered; buttons are counted from 1.
  expect(await below.promise).toBe(2);
});

test('there is one lightbox, and its title bar speaks to its view', async () => {
  const [first, second] = [new HouseRules({}), new HouseRules({})];
  // Handed over without its object, so close has to work without relying on "this".
  first.on('trigger:onModalSaved', LightboxRegion.close);
  LightboxRegion.show(first, { modal: true, saveImage: true });
  // The first view keeps its place, and Save is then raised on that view, whose listener closes
  // the lightbox.
  LightboxRegion.show(second);
  expect(LightboxRegion.currentView).toBe(first);
  await button('Save').click();
  expect([LightboxRegion.currentView, first.isDestroyed]).toEqual([undefined, true]);
});

test('a lightbox that scrolls does so at once, and is not read out as a whole', async () => {
  const rules = new HouseRules({});
  // Twice the height of the window, so that it has to scroll.
  rules.el.style.height = '200vh';
  LightboxRegion.show(rules);
  expect(getComputedStyle(rules.el).pointerEvents).toBe('auto');
  await expect.element(page.getByRole('group')).toHaveFocus();
});

test('all that is open can be dismissed at once, also during a save, and no question counts as answered with yes', async () => {
  LightboxRegion.show(new HouseRules({}), { escKey: false });
  const asked = confirm('Remove it?');
  // The dialog code is loaded asynchronously, so the question must be on the page before all is
  // dismissed.
  await expect.element(page.getByText('Remove it?')).toBeVisible();
  // A promise that never settles keeps this save going for the rest of the test.
  void whileSaving(dialog({ buttons: false }).el, new Promise(() => {}));
  dismissDialogs();
  expect([await asked, LightboxRegion.currentView, document.querySelector('dialog')]).toEqual([false, undefined, null]);
});

test('a slide show goes round', async () => {
  // Start 4 goes round three slides to 4 - 3 = 1, "Gym". Two steps to the left pass "Roof" and
  // come round to the last, "Hall".
  lightboxSlide(
    ['Roof', 'Gym', 'Hall'].map(title => ({ title, href: 'data:image/gif;base64,' })),
    { start: 4 },
  );
  expect(textOf('.veska-slides b')).toBe('Gym');
  await userEvent.keyboard('{ArrowLeft}{ArrowLeft}');
  expect(textOf('.veska-slides b')).toBe('Hall');
});
