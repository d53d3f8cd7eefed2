/*
 * Runs `openFile` twice with only the opener mocked, then checks the cache folder and what the
 * opener was given.
 */
import { Directory, Filesystem } from '@capacitor/filesystem';
import { expect, test, vi } from 'vitest';
import { openFile } from './file-opener';

/**
 * Vitest moves `vi.mock` above the imports, so a plain constant would not exist yet when the
 * factory reads it.
 */
const open = vi.hoisted(() => vi.fn());
vi.mock('@capacitor-community/file-opener', () => ({ FileOpener: { open } }));

test('a file stays inside its folder whatever its name, and replaces the one before', async () => {
  await openFile('first.png', 'data:image/png;base64,AAAA');
  await openFile('../my roof.jpg', 'data:image/jpeg;base64,BBBB');
  const directory = Directory.Cache;
  // The slash and the space become `_`, then the leading dots go: `.._my_roof.jpg` ends as
  // `_my_roof.jpg`.
  expect((await Filesystem.readdir({ directory, path: 'opened' })).files.map(({ name }) => name)).toEqual(['_my_roof.jpg']);
  expect((await Filesystem.readFile({ directory, path: 'opened/_my_roof.jpg' })).data).toBe('BBBB');
  expect(open).toHaveBeenLastCalledWith({ filePath: expect.stringMatching(/\/opened\/_my_roof\.jpg$/), contentType: 'image/jpeg' });
});
