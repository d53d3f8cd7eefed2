import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { show } from '../../../gallery/testing';
import { Emitter, recordOf } from '../../../lib/data';
import { openLine } from '../../../lib/data/testing/line';
import { corporateScope } from '../../scope';
import { initialiseGlobals } from '../../state';
import { CorvantaEventAttendeesWebView } from './attendees';

test.each([[[]], [[{ id: 2, member_name: 'Ava Cohen', _student_events: [{ id: 3, event_id: 1, status: 'GOING', quantity: 2 }] }]]])(
  'an event of several houses says that not all who go are listed, and get a message: %j',
  async listed => {
    initialiseGlobals();
    const line = openLine();
    const model = recordOf('Corvanta.Event').set({ id: 1, name: 'Tea', attendee_count: 5 }, { fromServer: true });
    show(() => new CorvantaEventAttendeesWebView({ page: { ...corporateScope(), vent: new Emitter() }, model, hasEdits: () => false }));
    (await line.call(0)).answer(listed);
    await expect.element(page.getByText(`whom other staff look after: ${listed.length ? 3 : 5}.`)).toBeVisible();
    expect(page.getByText('No Attendees').elements()).toEqual([]);
  },
);
