import polar from '@tabler/icons/outline/chart-arcs.svg?raw';
import bar from '@tabler/icons/outline/chart-bar.svg?raw';
import doughnut from '@tabler/icons/outline/chart-donut-4.svg?raw';
import line from '@tabler/icons/outline/chart-line.svg?raw';
import pie from '@tabler/icons/outline/chart-pie.svg?raw';
import radar from '@tabler/icons/outline/chart-radar.svg?raw';
import { html, nothing } from 'lit-html';
import { chartKinds, isRound, type ChartKind } from '../../lib/chart';
import { sentence } from '../../lib/entity';
import { icon } from '../../lib/views';

const pictures = { bar, line, radar, pie, doughnut, polar };

/** A name that is none of the kinds draws bars. */
export const kindNamed = (name: unknown) => chartKinds.find(kind => kind === name) ?? 'bar';

/** A round chart draws one series only. */
export const kindsFor = ({ allowsRound }: { allowsRound: boolean }) => chartKinds.filter(kind => allowsRound || !isRound(kind));

/** Figures may come as texts. */
export const asNumbers = (values: readonly unknown[] = []) => values.map(value => (value == null || value === '' ? null : Number(value)));

interface KindButtons {
  kinds: readonly ChartKind[];
  chosen: ChartKind;
  choose(kind: ChartKind): void;
  /** Lets the buttons be dragged. Called with the kind that is picked up, and with nothing when it is let go. */
  drag?(kind?: ChartKind): void;
}

export function kindButtons({ kinds, chosen, choose, drag }: KindButtons) {
  const pickUp = (kind: ChartKind, { dataTransfer }: DragEvent) => {
    dataTransfer?.setData('text/plain', kind);
    drag?.(kind);
  };
  const button = (kind: ChartKind) => html`
    <button type="button" aria-label=${sentence(kind)} title=${sentence(kind)} aria-pressed=${kind === chosen}
      class="veska-button-dashboard-graph-type veska-button-dashboard-graph-type-${kind} ${kind === chosen ? 'selected' : ''}"
      draggable=${drag ? 'true' : nothing} @click=${() => choose(kind)}
      @dragstart=${(event: DragEvent) => pickUp(kind, event)} @dragend=${() => drag?.()}>${icon(pictures[kind])}</button>`;
  return html`<div class="graph-types ${drag ? 'to-drag' : 'btn-group'}" role="group" aria-label="Kind of chart">${kinds.map(button)}</div>`;
}
