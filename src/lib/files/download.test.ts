/*
 * Checks that `download` refuses an answer that begins like a web page and saves one that only
 * contains such a tag, with `saveFile` replaced by a mock.
 */
import { expect, test, vi } from 'vitest';
import { saveFile } from '../../platform/download';
import { connect } from '../data';
import { download } from './download';

vi.mock('../../platform/download', () => ({ saveFile: vi.fn() }));

test('the page that a server shows to somebody who is not logged in is not saved as their export', async () => {
  // Both go out as text/html, so only their beginnings tell them apart.
  const answers = ['\n<!DOCTYPE html><title>Login</title>', 'Name,Room\n<html>,7'];
  connect({ send: () => new Response(answers.shift(), { headers: { 'Content-Type': 'text/html' } }) });
  await expect(download('/export')).rejects.toThrow('log in again');
  expect(saveFile).not.toHaveBeenCalled();
  await download('/export');
  expect(saveFile).toHaveBeenCalledWith(expect.any(Blob), 'download.csv');
});
