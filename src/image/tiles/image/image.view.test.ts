/*
 * Checks an image tile from its record to the page: the attributes it draws, the values its rules
 * refuse, and how it starts when the page brought no record. Drawing and validation need only a
 * record in memory; the last test answers the tile's request by hand.
 */
import { expect, onTestFinished, test } from 'vitest';
import '../../../entities';
import { recordOf } from '../../../lib/data';
import { openLine } from '../../../lib/data/testing/line';
import type { Row } from '../../../lib/entity';
import { TileApplication } from '../../../lib/shell';
import { Image } from '../../feature';
import { ImageItemView } from './screens';

const _image = { id: 4, file: 'house.png', width: 333 };
const drawn = (values: Row) => new ImageItemView({ model: recordOf('Image.ImageTile', { _image, ...values }) }).render().el;

// Types appear in both stored spellings on purpose. A manual width is a percentage of the
// picture's own: 50 percent of 333 gives 166.5 pixels, and a picture of unknown width gets no
// style.
test.each<[Row, string, Row]>([
  [{ alterative_text: 'The house' }, 'img', { src: '/site/img/house.png', style: 'width: 100%;', alt: 'The house' }],
  [{ width_type: 'cropped', plugin_id: 7 }, 'img', { src: '/site/img/7/house.png', style: null }],
  [{ width_type: 'Manual', width: 50 }, 'img', { style: 'width:166.5px;' }],
  [
    { width_type: 'manual', _image: { ..._image, width: null, image_host: 'https://img.example' } },
    'img',
    { src: 'https://img.example/site/img/house.png', style: null },
  ],
  [{ link: 'https://example.org/', nofollow: 1 }, 'a', { href: 'https://example.org/', target: '_blank', rel: 'nofollow' }],
  [{ link: 'https://example.org/', link_type: 'same_page' }, 'a', { target: null, rel: null }],
])('a tile with %j draws its %s with %j', (values, tag, expected) => {
  const element = drawn(values).querySelector(tag)!;
  // Compares only the attributes that a case names; null means that the attribute must be missing.
  expect(Object.fromEntries(Object.keys(expected).map(name => [name, element.getAttribute(name)]))).toEqual(expected);
});

test('a tile without an image is empty, and an address that would run a script is no link', () => {
  expect(drawn({ _image: null, link: 'https://example.org/' }).childElementCount).toBe(0);
  expect(drawn({ link: 'javascript:alert(1)' }).querySelector('a')).toBeNull();
});

// Sizes are judged only while their type is chosen: -5 passes under the initial "New Tab" and is
// refused under "lightbox".
test.each<[Row, string[]]>([
  [{ lightbox_width: -5, width: 101 }, []],
  [{ lightbox_width: -5, link_type: 'lightbox' }, ['lightbox_width']],
  [{ width: 12.5, width_type: 'Manual' }, ['width']],
  [{ link: 'not an address' }, ['link']],
])('%j is refused for %j', (values, keys) => {
  expect(Object.keys(recordOf('Image.ImageTile', values).validate() ?? {})).toEqual(keys);
});

test('a tile that came without its record asks for it by the id of its page tile, and takes the place of what the server has written', async () => {
  const { call } = openLine();
  const regionId = document.createElement('div');
  // Plays the part of the picture that the server has written into the page.
  regionId.append(document.createElement('img'));
  const tile = new TileApplication(Image.tileTypes.image_image_tile!, { regionId, tileAppId: 25, featureTileId: 3, tileAppName: 'image' });
  onTestFinished(() => tile.stop());
  // Not awaited yet: the start cannot end before the request below is answered.
  const started = tile.start();
  const request = await call(0);
  // 25 is the tileAppId; the record's own id, 3, must not be used here.
  expect(request.address).toBe('/feature/image/imageimagetile/api/25?expand=all');
  request.answer({ id: 3, _image });
  await started;
  // One picture means that the old one went and the new one was drawn.
  expect(regionId.querySelectorAll('img')).toHaveLength(1);
});
