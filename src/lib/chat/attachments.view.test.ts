/*
 * Reads files with and without the pasted flag, and checks both the values that come back and the
 * message that names the refused ones.
 */
import { expect, test } from 'vitest';
import { appSettings } from '../config';
import { pictureFile } from '../controls/files/testing/files';
import { readAttachments } from './attachments';

/**
 * Its type says picture but its bytes are plain text, so loading it as an image fails and the
 * pasted branch returns it under its own name.
 */
const photo = new File(['no browser draws this'], 'roof.heic', { type: 'image/heic' });

test('files of every type are sent as they are; an empty or oversized one is named and holds back no other', async () => {
  const tooBig = new File([new Uint8Array(appSettings.maxUpload + 1)], 'film.mov');
  const picked = await readAttachments([photo, new File([], 'empty.txt'), tooBig, new File(['x'], 'run.exe')]);
  expect(picked.map(({ name }) => name)).toEqual(['roof.heic', 'run.exe']);
  // The complaints are joined by a line break, which \s+ matches.
  expect(document.querySelector('.veska-message')?.textContent).toMatch(/empty\.txt: This file is empty\.\s+film\.mov: File is too big!/);
});

test('a pasted picture gets a name and its measures, and one that cannot be drawn stays a file', async () => {
  const picked = await readAttachments([await pictureFile('image.png', 30, 20), photo], { arePasted: true });
  expect(picked).toEqual([
    expect.objectContaining({ name: expect.stringMatching(/^Pasted Image [\d-]+ [\d:]+\.png$/), width: 30, height: 20 }),
    expect.objectContaining({ name: 'roof.heic', type: 'image/heic' }),
  ]);
});
