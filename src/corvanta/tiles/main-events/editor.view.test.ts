import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { show } from '../../../gallery/testing';
import { Emitter, recordOf } from '../../../lib/data';
import { openLine } from '../../../lib/data/testing/line';
import { corporateScope } from '../../scope';
import { initialiseGlobals } from '../../state';
import { CorvantaMainEventsTileEventSidePanelView } from './editor';

test('another house that is ticked takes none away from those that somebody else looks after', async () => {
  const line = openLine();
  initialiseGlobals().currentProperties.reset([
    { id: 1, name: 'Wattle House', portfolio_id: 7 },
    { id: 2, name: 'Banksia Court', portfolio_id: 7 },
  ]);
  const stored = { id: 5, name: 'Tea', start: '2090-03-10 18:00:00', end: '2090-03-10 19:00:00', propertys: [1, 9], portfolios: [7, 8] };
  const model = recordOf('Corvanta.Event').set(stored, { fromServer: true });
  show(
    () =>
      new CorvantaMainEventsTileEventSidePanelView({ page: { ...corporateScope(), vent: new Emitter() }, model, hasEdits: () => false }),
  );
  await page.getByLabelText('Banksia Court').click();
  await page.getByRole('button', { name: 'Save' }).click();
  expect((await line.saveOver(stored)).json).toMatchObject({ propertys: expect.arrayContaining([1, 2, 9]) });
});
