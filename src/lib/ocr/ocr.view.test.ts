import { afterEach, expect, test, vi } from 'vitest';
import { connect } from '../data';
import { OCR } from '.';

afterEach(() => vi.useRealTimers());

test.each([
  ['no picture', undefined, {}, 'No image provided', 0],
  ['no task', new Blob(), { id: 0 }, 'Failed to retreive TaskId', 1],
  ['a task that has failed', new Blob(), { id: 7, status: 'ProcessingFailed' }, 'could not be read', 2],
  ['a task that never ends', new Blob(), { id: 7, status: 'InProgress' }, 'takes too long', 121],
])('a scan with %s ends with a message', async (_, picture, answer, message, requests) => {
  const response = { ok: true, headers: new Headers(), json: async () => answer, clone: () => response } as Response;
  const send = vi.fn(() => response);
  vi.useFakeTimers();
  connect({ send });
  await Promise.all([expect(OCR.ScanBusinessCard(picture)).rejects.toThrow(message), vi.runAllTimersAsync()]);
  expect(send).toHaveBeenCalledTimes(requests);
});
