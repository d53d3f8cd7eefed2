/*
 * Drives the text controls in a real browser and compares what the input shows with what the
 * control or its record holds. A control is mounted with show, text goes in by keys, fill or
 * paste, and Enter, Tab, a blur or settle then makes the control commit it. Drawing may lag behind
 * a change, so what is on the page is mostly awaited with expect.element or expect.poll, while
 * values that are written at once are read directly. Some tests change things shared by the whole
 * page, such as device, the host objects on window and the session user, and have to put them back
 * when they finish.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import '../../../entities';
import { longText, text } from '../../../gallery/examples/text';
import { sample } from '../../../gallery/samples';
import { show } from '../../../gallery/testing';
import { device } from '../../../platform/device';
import { recordOf, type AnyRecord } from '../../data';
import { setUser } from '../../session/session';
import { fieldView } from '../form/field';
import { MarkdownArea } from './markdown-area';
import { TextArea } from './text-area';
import { TextField } from './text-field';

/**
 * A number field is found here too, because outside the host's own app it is drawn as a text
 * input. With device.isNative it is a real number input, whose role is spinbutton.
 */
const box = () => page.getByRole('textbox').first();
const tool = (name: string) => page.getByRole('button', { name, exact: true });

test.each([
  [true, 0],
  [false, 1],
])('with silentChange %s the record raises %i change, and the control always one', async (silentChange, changes) => {
  const model = sample();
  const [ofRecord, ofControl] = [vi.fn(), vi.fn()];
  model.on('change:title', ofRecord);
  show(() => new TextField({ model, name: 'title', silentChange })).on('trigger:coreTextFieldChange', ofControl);
  await userEvent.type(box(), '“Hi” – <b>{Tab}');
  // After the Backspace the typed text equals the stored one again, so commitTyping takes its
  // render branch and calls no change. That is why a single call is expected after two visits to
  // the input.
  await userEvent.type(box(), 'x{Backspace}{Tab}');
  expect(model.get('title')).toBe('"Hi" - <b>');
  expect(ofControl.mock.calls).toEqual([['"Hi" - <b>']]);
  expect(ofRecord).toHaveBeenCalledTimes(changes);
});

test.each([
  [{ fieldType: 'number' }, '-1a2.5.0', '-12.50'],
  [{ fieldType: 'number' }, '4,50', '4.50'],
  [{ fieldType: 'number', double: true }, '1e3', '1e3'],
  [{ pattern: /^[A-Z]\d*/ }, 'aB2x04', 'B204'],
  [{ keyboardType: 'numeric' }, '٤٢۰۷', '4207'],
  [{ keyboardType: 'numeric', fieldType: 'number' }, '4,50', '4.50'],
  [{ fieldType: 'number' }, '٤٥٫٥{Home}{ArrowRight}٢٣', '4235.5'],
  [{}, '\u200B\u3164', ''],
  [{ fieldClass: 'veska-slug' }, 'House Rules ', 'house-rules'],
  [{ fieldClass: 'veska-slug' }, 'Café Über uns', 'caf-ber-uns'],
] as const)('%j turns %s into %s', async (options, typed, kept) => {
  const field = show(() => new TextField(options));
  // Typing key by key matters: the filter sees the text after each key and falls back on the text
  // before it. With the pattern, "a" leaves "", "B2x" is cut to "B2", and "04" then completes
  // B204. Enter commits without leaving the input.
  await userEvent.type(box(), `${typed}{Enter}`);
  expect(field.value).toBe(kept);
});

// The first row must come back letter for letter: HTML lets p and li go without end tags, so
// nothing in it is open. In the other rows an end tag without a start is dropped, and a div, b or
// comment left open is closed at the end.
test.each([
  ['<p>Call <b>us</b> & wait<br/><ul><li>1<li>2</ul>', '<p>Call <b>us</b> & wait<br/><ul><li>1<li>2</ul>'],
  ['<div><p>Call us</p>', '<div><p>Call us</p></div>'],
  ['<div>Call us</div></div>', '<div>Call us</div>'],
  ['Call <b>us</main>', 'Call <b>us</b>'],
  ['Left</div><div>Right', 'Left<div>Right</div>'],
  ['Call us</div>.', 'Call us.'],
  ['Call us <!-- or not', 'Call us <!-- or not-->'],
])('the markup of a page %s is kept as %s, so that the rest of the page stays around it', async (typed, kept) => {
  const model = sample();
  show(() => new TextArea({ model, name: 'summary', isMarkup: true }));
  await box().fill(typed);
  await userEvent.tab();
  expect(model.get('summary')).toBe(kept);
  await expect.element(box()).toHaveValue(kept);
});

// For a number, inPlainSigns runs before the signs are read: " A$1,200.50" loses its blank and
// currency to become "1,200.50", and "−1 200 000,5" becomes "-1200000,5". A comma before three
// digits groups thousands elsewhere, but after a lone 0 it is the decimal point, so "0,500" is
// 0.5. The password row keeps its blanks because commit skips trimming for that type.
test.each([
  ['price', 'number', ' A$1,200.50', 1200.5],
  ['price', 'number', '1.200,50', 1200.5],
  ['price', 'number', '0,500', 0.5],
  ['price', 'number', '−1 200 000,5', -1200000.5],
  ['title', 'text', ' https://example.org/a ', 'https://example.org/a'],
  ['title', 'url', 'www.example.org/help', 'https://www.example.org/help'],
  ['title', 'url', 'help@example.org', 'mailto:help@example.org'],
  ['title', 'url', '(02) 9876 5432', 'tel:0298765432'],
  ['title', 'url', '/house-rules', '/house-rules'],
  ['title', 'url', 'Ask at reception.', 'Ask at reception.'],
  ['title', 'tel', ' 0491 570 156 ', '0491 570 156'],
  ['title', 'email', '\u202Amia@example.org \u200B', 'mia@example.org'],
  ['title', 'text', ' Long table ', 'Long table'],
  ['title', 'password', ' a secret ', ' a secret '],
] as const)('a %s of type %s that is pasted as "%s" is %j', async (name, fieldType, pasted, kept) => {
  const model = sample();
  show(() => fieldView(model, name, { fieldType }));
  // Unlike type, fill puts the whole text in with one input event, so the filter meets it
  // complete, as it does after a paste.
  await userEvent.fill(box(), pasted);
  await userEvent.tab();
  expect(model.get(name)).toBe(kept);
});

test.each([
  [
    'an address',
    'https://example.org/' + 'a'.repeat(300),
    (model: AnyRecord) => new TextField({ model, name: 'title', fieldType: 'url' }),
    255,
  ],
  ['a message', 'Hot water is back. '.repeat(20).trim(), (model: AnyRecord) => new TextArea({ model, name: 'title', maxlength: 160 }), 160],
])('%s that is too long is not cut: it stays to be shortened, and the record keeps what it had', async (_, pasted, make, limit) => {
  // The stored title has to be short. The limit is the larger of maxlength and the length of the
  // present value, so a stored text of 300 characters would let one of 300 through.
  const model = sample({ title: 'Before' });
  const field = show(() => make(model));
  await box().click();
  await userEvent.keyboard('{Control>}a{/Control}');
  // This inserts as an edit by the user would, so a maxlength attribute on the input would cut the
  // text here and the next expectation would fail.
  document.execCommand('insertText', false, pasted);
  await field.settle();
  await expect.element(box()).toHaveValue(pasted);
  await expect.element(box()).toHaveAccessibleDescription(`Use at most ${limit} characters. These are ${pasted.length}.`);
  expect(model.get('title')).toBe('Before');
  await userEvent.fill(box(), pasted.slice(0, limit));
  await userEvent.tab();
  // The first input event already clears the error in noteTyping, and the commit on Tab finds a
  // text of exactly the limit, which is still allowed.
  expect(field.hasError).toBe(false);
  expect(model.get('title')).toBe(pasted.slice(0, limit).trim());
});

// A comma is judged by what follows it: "1,200" is 1200, but "4,50" is 4.5. In the last row Enter
// commits 4.5 while the text is still "4,5", so the two zeros only lengthen the fraction; typed
// without a break, "4,500" would have the form of a grouped number.
test.each([
  ['1,200', 1200],
  ['-1,200,000.50', -1200000.5],
  ['4,50', 4.5],
  ['1.200', 1.2],
  ['1,200,5', 1200.5],
  ['1.200,50', 1200.5],
  ['4,5{Enter}00', 4.5],
])("a number that is typed as %s into the app's own input is %j", async (typed, kept) => {
  // The input's type is chosen while drawing, so this has to be set before the control is shown.
  // The object is shared with the other tests, hence the reset.
  Object.assign(device, { isNative: true });
  onTestFinished(() => void Object.assign(device, { isNative: false }));
  const model = sample();
  show(() => fieldView(model, 'price', { fieldType: 'number' }));
  await userEvent.type(page.getByRole('spinbutton'), `${typed}{Tab}`);
  expect(model.get('price')).toBe(kept);
});

test('a value from elsewhere that fails the pattern is taken back', async () => {
  const model = sample({ title: 'B204' });
  show(() => new TextField({ model, name: 'title', pattern: /^[A-Z]\d*/ }));
  // The refusal happens inside set: follow finds that "none" fails the pattern and silently
  // restores the previous value, so the very next get already returns B204.
  expect(model.set({ title: 'none' }).get('title')).toBe('B204');
  model.set({ title: 'C1' });
  await expect.element(box()).toHaveValue('C1');
});

// Months are counted from 0, as in Date: December goes out as 11, and a picked 2 is written as 03.
// Single digits are padded, so 9 and 5 give 09:05.
test.each([
  ['time', '21:30', [21, 30], [9, 5], '09:05'],
  ['date', '2021-12-24', [2021, 11, 24], [2022, 2, 3], '2022-03-03'],
] as const)('the picker of a host opens at the %s that is held, and its pick is written', (fieldType, value, start, picked, written) => {
  const opened = vi.fn();
  window.hostPicker = { showTime: opened, showDate: opened };
  onTestFinished(() => {
    delete window.hostPicker;
  });
  const field = show(() => new TextField({ model: sample({ title: value }), name: 'title', fieldType }));
  field.focus();
  expect(opened).toHaveBeenCalledExactlyOnceWith(...start, expect.any(Function), expect.any(Function));
  // The callback that takes the pick is the last argument but one. It is counted from the end
  // because a time passes two numbers before it and a date three.
  opened.mock.calls[0]!.at(-2)(...picked);
  expect(field.record!.get('title')).toBe(written);
});

test('the keyboard of a host writes each value, and closes once', () => {
  const keyboard = (window.hostKeyboard = { open: vi.fn(), close: vi.fn() });
  onTestFinished(() => {
    delete window.hostKeyboard;
  });
  const field = show(() => new TextField({ model: sample({ title: '1|2' }), name: 'title', keyboardType: 'numeric' }));
  field.focus();
  const [value, type, report, end] = keyboard.open.mock.calls[0]!;
  report('123');
  // Ending takes the focus out of the field, and the blur calls hideKeyboard in turn. The host
  // must still be told to close just once.
  end();
  expect([value, type, field.record!.get('title')]).toEqual(['12', 'numeric', '123']);
  expect(keyboard.close).toHaveBeenCalledOnce();
  expect(field.el.contains(document.activeElement)).toBe(false);
});

// The half-typed "12." lives in typed, which draw prefers to the value, so drawing the error does
// not lose it. A change of the record runs follow, which drops both typed and the error. The 0 at
// the start also shows that a zero is not taken for an empty value.
test('half-typed text outlives an error mark, and a change of the record replaces it', async () => {
  const model = sample({ price: 0 });
  const field = show(() => new TextField({ model, name: 'price' }));
  await expect.element(box()).toHaveValue('0');
  await userEvent.fill(box(), '12.');
  field.showRefusal('Too much');
  await expect.element(box()).toHaveValue('12.');
  await expect.element(box()).toHaveAccessibleDescription('Too much');
  model.set({ price: 3 });
  await expect.element(box()).toHaveValue('3');
});

test('editing on a double click: Escape discards that edit and no later one', async () => {
  const { record } = show(text.examples['double click']);
  await userEvent.dblClick(box());
  // Escape ends the edit begun by the double click, so the first Enter opens a new one and the
  // second commits and locks. If isEditing survived the Escape, that first Enter would close the
  // field and the words after it would be lost.
  await userEvent.keyboard('{Escape}{Enter}{End} for ten{Enter}');
  expect(record!.get('title')).toBe('Long table for ten');
  await userEvent.dblClick(box());
  await userEvent.keyboard('nothing');
  // The button cancels its mousedown, so the input keeps the focus and no blur writes "nothing"
  // before discard drops it. The Tab below then finds nothing typed to commit.
  await tool('Discard').click();
  await userEvent.tab();
  expect(record!.get('title')).toBe('Long table for ten');
  await expect.element(box()).toHaveValue('Long table for ten');
  await expect.element(box()).toHaveAttribute('readonly');
});

test('a name that is left empty stays open', async () => {
  const { record } = show(text.examples['double click']);
  await userEvent.dblClick(box());
  await userEvent.clear(box());
  // The first Enter writes the empty title, but endEdit returns early when the value is empty. The
  // input therefore still takes "Short table", and the second Enter locks it.
  await userEvent.keyboard('{Enter}Short table{Enter}');
  expect(record!.get('title')).toBe('Short table');
  await expect.element(box()).toHaveAttribute('readonly');
});

test('a label is text, and the lock can be turned twice', async () => {
  const field = show(() => new TextField({ label: '<img src=x>' }));
  expect(field.el.querySelector('img')).toBeNull();
  field.toggleReadonly();
  await expect.element(page.getByLabelText('<img src=x>')).toHaveAttribute('readonly');
  field.toggleReadonly();
  await expect.element(box()).not.toHaveAttribute('readonly');
});

test('rich text is cleaned when shown, written only when edited, and empty when nothing is left', async () => {
  const stored = '<div>Hello<img src="x" onerror="window.hasRun = true"></div>';
  const model = sample({ summary: stored });
  const field = show(() => new TextArea({ model, name: 'summary', wysiwyg: true }));
  await box().click();
  await field.settle();
  expect(field.el.querySelector('[onerror]')).toBeNull();
  // What is shown has been cleaned, yet merely opening and settling the field must not write that
  // cleaned form over the stored one.
  expect(model.get('summary')).toBe(stored);

  model.set({ summary: '<p>Hello</p>' });
  await expect.poll(() => field.el.querySelector('img')).toBeNull();
  await userEvent.keyboard('{Control>}a{/Control}');
  await tool('Bold').click();
  await expect.poll(() => model.get('summary')).toContain('<b>Hello</b>');
  await expect.element(tool('Bold')).toHaveAttribute('aria-pressed', 'true');
  // The key goes to whatever has the focus, so Bold must have left both focus and selection in the
  // text. Deleting everything has to give an empty string, not the empty tags an editor tends to
  // leave.
  await userEvent.keyboard('{Backspace}');
  await expect.poll(() => model.get('summary')).toBe('');
});

test('a browser that translates the page leaves alone what is written in it', async () => {
  const model = sample({ summary: '<p>Bin day</p>' });
  show(() => new TextArea({ model, name: 'summary', wysiwyg: true }));
  await expect.element(box()).toHaveTextContent('Bin day');
  const paragraph = box().element().querySelector('p')!;
  // Stands in for a browser's translator, which swaps text for font elements unless the element is
  // marked as not to be translated.
  if (paragraph.translate) paragraph.innerHTML = '<font>Müllabfuhr</font>';
  await userEvent.type(box(), '!');
  await expect.poll(() => model.get('summary')).toBe('<p>!Bin day</p>');
});

test('text that is pasted keeps its structure, and takes the look of its new place', async () => {
  const model = sample({ summary: '' });
  show(() => new TextArea({ model, name: 'summary', wysiwyg: true }));
  await box().click();
  const clipboardData = new DataTransfer();
  // The outer b has normal weight and must not make the text bold, while the span of weight 700
  // must become a b. Colours, sizes, classes and the image from a local disk are expected to go.
  clipboardData.setData(
    'text/html',
    `<b style="font-weight:normal"><p style="color: white; font-size: 44px">Hot <span style="font-weight: 700; color: #fff">water</span><img src="file:///C:/logo.png"></p></b>
    <table bgcolor="black"><tr><td class="dark">Floor 1</td></tr></table>`,
  );
  // An event made by script has no default action, so whatever arrives in the text was put there
  // by the editor's own paste handler.
  box()
    .element()
    .dispatchEvent(new ClipboardEvent('paste', { clipboardData, cancelable: true }));
  await expect.poll(() => model.get('summary')).toMatch(/^<p>Hot <b>water<\/b><\/p><table border="1"><tbody><tr><td>Floor 1/);
});

// Complete JSON is stored as an object and a bare word as a string. The broken JSON is kept as
// typed, so that it can be mended, but makes the record invalid.
test.each([
  ['{ "text": "Tap" }', { text: 'Tap' }, true],
  ['Tap', 'Tap', true],
  ['{ "text": "Tap', '{ "text": "Tap', false],
])('an answer that is typed as %s is stored as %j', async (typed, stored, isSound) => {
  const model = recordOf('Core.SubmissionData', { data: { text: 'Sink' } });
  show(() => fieldView(model, 'data'));
  await expect.element(box()).toHaveValue('{\n  "text": "Sink"\n}');
  await box().fill(typed);
  await userEvent.tab();
  expect([model.get('data'), model.isValid()]).toEqual([stored, isSound]);
});

test('a link in rich text is completed, and one that would run is refused', async () => {
  const { record } = show(longText.examples.rich);
  await box().click();
  await userEvent.keyboard('{Control>}a{/Control}');
  await tool('Link').click();
  await userEvent.type(page.getByLabelText('Address'), 'javascript:alert(1){Enter}');
  await expect.element(page.getByLabelText('Address')).toBeInvalid();
  await userEvent.fill(page.getByLabelText('Address'), 'example.org');
  await tool('Insert').click();
  await expect.poll(() => record!.get('summary')).toContain('<a href="https://example.org">');
});

test('a super user can edit the source of rich text', async ({ onTestFinished }) => {
  setUser({ id: 1, isGod: true });
  onTestFinished(() => setUser());
  show(longText.examples.rich);
  await expect.element(box()).toHaveTextContent('Beanbags');
  await tool('HTML source').click();
  await userEvent.fill(box(), '<h2>Films</h2>');
  // The second press returns from source to rich text. Looking for a heading proves that the tags
  // were read as markup and not shown as characters.
  await tool('HTML source').click();
  await expect.element(page.getByRole('heading', { name: 'Films' })).toBeVisible();
});

test('markdown is written as it is typed, embeds a chosen file, and is previewed without what could run', async () => {
  const field = show(longText.examples.markdown);
  await userEvent.fill(box(), '# Hi <img src=x onerror=alert(1)>\n');
  await tool('Embed file').click();
  await userEvent.selectOptions(page.getByLabelText('File', { exact: true }), 'Fire plan');
  await tool('Embed').click();
  // The stored text keeps the img exactly as typed; the handler is absent only from the preview
  // checked below.
  await expect.poll(() => field.value).toBe('# Hi <img src=x onerror=alert(1)>\n<embedFile>/site/files/fire.pdf</embedFile>');
  await tool('Preview').click();
  await expect.element(page.getByRole('heading', { name: 'Hi' })).toBeVisible();
  expect(field.el.querySelector('[onerror]')).toBeNull();
});

test('the address of a link in markdown stands in the text alone, and floats over nothing else', async () => {
  const model = sample().set({ title: '[Us](https://example.org/us)' });
  const field = show(() => new MarkdownArea({ model, name: 'title' }));
  await expect.element(box()).toBeVisible();
  // That something does not appear cannot be polled for, so a fixed wait gives a late overlay time
  // to show up and be counted.
  await new Promise(done => setTimeout(done, 200));
  expect(field.el.innerText.match(/example/g)).toHaveLength(1);
});

test('a save waits for an image of a markdown area; other types and failed uploads leave the text alone', async () => {
  const asked = vi.fn();
  const field = show(() => new MarkdownArea({ canUpload: true })).on('trigger:coreMarkdownAreaStartImageUpload', asked);
  await expect.element(box()).toBeVisible();
  const choose = (name: string, type: string) => userEvent.upload(field.el.querySelector('[type=file]')!, new File(['x'], name, { type }));
  await choose('a.gif', 'image/gif');
  await expect.element(page.getByText('Please choose a PNG or JPEG image.')).toBeVisible();
  await choose('a.png', 'image/png');
  field.imageUploaded(null);
  await choose('my (1).png', 'image/png');
  // The promise is taken before the upload is answered, so it proves the wait: a settle that
  // returned early would yield a text without the image.
  const settled = field.settle().then(() => field.value);
  await userEvent.click(box());
  field.imageUploaded('/img/my (1).png');
  // The blank and the brackets are escaped because a bare closing bracket could end the address in
  // markdown. The failed first upload has left no trace, and the GIF never led to a request, hence
  // two calls.
  expect(await settled).toBe('![](/img/my%20%281%29.png)');
  expect(asked).toHaveBeenCalledTimes(2);
});
