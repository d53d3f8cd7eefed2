/*
 * Runs card scans against a replaced sender, so no server takes part. The table gives the requests
 * of one scan a single answer and counts them; the last test follows the built-in sample from
 * `test` to the console.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { connect } from '../data';
import { OCR } from '.';

afterEach(() => vi.useRealTimers());

// In the last row, 121 is the upload plus the 120 questions after which a scan gives up.
test.each([
  ['no picture', undefined, {}, 'No image provided', 0],
  ['no task', new Blob(), { id: 0 }, 'Failed to retreive TaskId', 1],
  ['a task that has failed', new Blob(), { id: 7, status: 'ProcessingFailed' }, 'could not be read', 2],
  ['a task that never ends', new Blob(), { id: 7, status: 'InProgress' }, 'takes too long', 121],
])('a scan with %s ends with a message', async (_, picture, answer, message, requests) => {
  const response = { ok: true, headers: new Headers(), text: async () => JSON.stringify(answer), clone: () => response } as Response;
  const send = vi.fn(() => response);
  vi.useFakeTimers();
  connect({ send });
  // Both run at once: awaited alone, the scan would stay in its pause, since the faked timers move
  // only when told to.
  await Promise.all([expect(OCR.ScanBusinessCard(picture)).rejects.toThrow(message), vi.runAllTimersAsync()]);
  expect(send).toHaveBeenCalledTimes(requests);
});

test('the sample is sent as a TIFF, and its card written to the console', async () => {
  const log = vi.spyOn(console, 'log').mockImplementation(() => {});
  const files: unknown[] = [];
  connect({
    send(_, { body }) {
      if (body instanceof FormData) files.push((body.get('file') as File).type);
      return Response.json({ id: 7, status: 'Completed', businessCard: { name: 'Mia' } });
    },
  });
  await OCR.test();
  expect(files).toEqual(['image/tiff']);
  expect(log).toHaveBeenLastCalledWith('done', { name: 'Mia' });
  log.mockRestore();
});
