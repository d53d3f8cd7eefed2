import { listOf, quietly, type RecordOf } from '../../../../lib/data';
import { isOn } from '../../../../lib/entity';
import { dialog, failureText, ProgressBar, whileUnderWay } from '../../../../lib/views';
import type { Property } from '../../../places';
import { afterLease, optsOut, statusAfter } from '../../../values';

type Resident = RecordOf<'Corvanta.Student'>;

/** A property's switches that are to reach its residents. What is missing was not touched. */
export interface Switches {
  curfew?: boolean;
  tracking?: boolean;
  optOutRule?: string | null;
}

/** The number of residents saved side by side: as many requests as a browser sends to one server at once. */
const atOnce = 6;
const asFlag = (isOn: boolean): 0 | 1 => (isOn ? 1 : 0);

/** Switches every resident of a property. After failures it asks whether to try again, until all are done or the answer is no. */
export async function pushSwitches(property: Property, switches: Switches) {
  if (!Object.keys(switches).length) return;
  const push = new Push(property, switches);
  for (;;) {
    const obstacle = await withProgress(push);
    if (!obstacle) return;
    const message = `${property.displayText} has been saved, but ${obstacle}`;
    const asked = dialog({ title: 'Not every resident was updated', message, buttons: ['Try again', 'Close'], escKey: true });
    if ((await asked.answer) !== 1) return;
  }
}

async function withProgress(push: Push) {
  const bar = new ProgressBar({
    value: () => push.done / (push.total || 1),
    caption: () => (push.total ? `${push.done} of ${push.total}` : ''),
    inlineStyle: false,
  });
  const shown = dialog({ title: 'Updating residents', view: bar, buttons: false });
  try {
    return await whileUnderWay(push.run(() => bar.redraw()));
  } finally {
    shown.close();
  }
}

class Push {
  done = 0;
  total = 0;
  private waiting?: Resident[];

  constructor(
    private readonly property: Property,
    private readonly switches: Switches,
  ) {}

  /** Goes through those who are not switched yet, and returns what is left undone, in words. */
  async run(onProgress: () => void) {
    try {
      this.waiting ??= await this.fetchResidents();
    } catch (problem) {
      return `its residents could not be fetched.\n${failureText(problem)}`;
    }
    const failures = new Map<Resident, unknown>();
    const queue = this.waiting.values();
    const work = async () => {
      for (const resident of queue) {
        await this.switchOne(resident).catch(problem => failures.set(resident, problem));
        onProgress();
      }
    };
    await Promise.all(Array.from({ length: atOnce }, work));
    this.waiting = [...failures.keys()];
    if (!failures.size) return;
    const names =
      this.waiting
        .slice(0, 5)
        .map(resident => resident.displayText)
        .join(', ') + (failures.size > 5 ? ' and others' : '');
    return `${failures.size} of ${this.total} residents could not be updated: ${names}.\n${failureText([...failures.values()][0])}`;
  }

  private async fetchResidents() {
    const { models } = await listOf('Corvanta.Student').fetch({ where: { property_id: this.property.id }, expand: ['member_id'] }, quietly);
    this.total = models.length;
    // A house keeps its former residents, after some years many times more than live there.
    return models.toSorted((a, b) => Number(afterLease(a)) - Number(afterLease(b)));
  }

  private async switchOne(resident: Resident) {
    const { curfew, tracking, optOutRule } = this.switches;
    const values = {
      ...(curfew !== undefined && { curfew_configuration: asFlag(curfew) }),
      ...(tracking !== undefined && { location_tracking: asFlag(tracking) }),
      ...(optOutRule !== undefined && { opt_out: asFlag(optsOut(resident, optOutRule)) }),
    };
    await resident.update(values, {
      ...quietly,
      amend: (body, latest) => ({ ...body, ...statusAfter.monitoring(isOn(body.curfew_configuration), latest) }),
    });
    this.done++;
  }
}
