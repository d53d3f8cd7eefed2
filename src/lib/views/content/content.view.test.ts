/*
 * Checks the content area, the button bar and the frame of a document in a real browser. Tests
 * that show a content area first hand in a tile runner of their own, because tileRunner() throws
 * without one. That runner is shared by the whole module, so the latest one given counts.
 */
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import '../../../entities';
import { slides } from '../../../gallery/examples/articles';
import { show } from '../../../gallery/testing';
import { recordOf } from '../../data';
import { HtmlView } from '..';
import { AbstractContentArea, DocumentSubmissionLayout, runTilesWith } from '.';

/**
 * Takes the first attribute of a tag, which is its name because writeHeadTags sets that before the
 * content. The selector leaves out the author's link.
 */
const headTags = () =>
  [...document.head.querySelectorAll('meta[property], meta[itemprop], meta[name^=twitter]')].map(tag => tag.attributes[0]!.value);

test('tiles are stopped while their markup is still there, and started in the new one', async () => {
  const happened: string[] = [];
  runTilesWith({
    renderContentArea: element => happened.push(`start ${element.textContent}`),
    destroyContentArea: element => happened.push(`stop ${element.textContent}`),
  });
  const model = recordOf('Core.Page', { html: '<p>one</p>' });
  const area = show(() => new AbstractContentArea({ model }));
  model.set({ html: '<p>two</p>' });
  await expect.element(page.getByText('two')).toBeVisible();
  // Rendering unchanged markup neither stops nor starts tiles, so only destroy() adds to the list
  // here.
  area.render().destroy();
  expect(happened).toEqual(['start one', 'stop one', 'start two', 'stop two']);
});

test('the head describes the page that is shown, once, and only while it is shown', () => {
  runTilesWith({ renderContentArea() {}, destroyContentArea() {} });
  // These are written even for an empty record: their details fall back to an empty string, and
  // only undefined ones are skipped.
  const always = ['og:url', 'article:published_time', 'article:modified_time'];
  show(() => new AbstractContentArea({ model: recordOf('Core.Page') }));
  expect(headTags()).toEqual(always);
  // Shown over the first page, it replaces the tags of the same name instead of doubling them.
  const titled = show(() => new AbstractContentArea({ model: recordOf('Core.Page', { meta_title: '"Rules"' }) }));
  expect(headTags()).toEqual(['name', 'twitter:title', ...always, 'og:title']);
  titled.destroy();
  expect(headTags()).toEqual([]);
});

test('a second press on a busy command skips no slide', async () => {
  const heard = vi.fn();
  const bar = show(slides.examples['on the way']).on('all', heard);
  const [close, , next] = bar.el.querySelectorAll('button');
  // The second press on Next is dropped, while Close gets through although Next is busy.
  for (const button of [next, next, close]) button!.click();
  await expect.poll(() => heard.mock.calls).toEqual([['trigger:questionNextSlideEvent'], ['trigger:questionCancelEvent']]);
  expect(next!.ariaBusy).toBe('true');
  bar.done();
  expect(next!.ariaBusy).toBeNull();
});

test('the frame of a document has a heading only when asked, and takes its slide along', async () => {
  const frame = show(() => new DocumentSubmissionLayout({}));
  const slide = new HtmlView({ html: 'First question' });
  frame.slides.show(slide);
  await expect.element(page.getByText('First question')).toBeVisible();
  frame.destroy();
  expect([frame.heading, slide.isDestroyed]).toEqual([undefined, true]);
});
