import { afterAll, expect, test } from 'vitest';
import { testServer } from '../testing';
import { heavyRequests } from '../testing/heavy-requests';

const site = testServer({ seed: 'world' });
afterAll(() => site.server.close());

test.each(Object.entries(heavyRequests))(
  '%s is refused or answered beside another request',
  async (_, { email, prepare, send, status }) => {
    site.as(email);
    const prepared = await prepare?.(site.request);
    const [heavy, other] = await Promise.all([send(site.request, prepared), site.request('GET', '/custom/core/core/settings')]);
    // A fast machine reads in time what a busy one gives up, and then says what is wrong with it.
    expect([heavy.status, other.status]).toEqual([status ?? expect.toBeOneOf([200, 413, 422]), 200]);
  },
);
