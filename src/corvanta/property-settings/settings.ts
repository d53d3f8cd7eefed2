import '../late-definitions';
import { listOf, recordAt, recordOf, Refused, type AnyRecord, type EntityList, type RecordOf, type Settable } from '../../lib/data';
import { isOn, isSame, type Errors, type Id } from '../../lib/entity';
import { reportFailure } from '../../lib/views';
import type { Property } from '../places';
import { getAndSetCurrentColourForCurrentProperty, shared } from '../state';

/** A record as the server has it, and as it stands in the panes: what is typed outlives its tab. */
export class Edited<R extends AnyRecord> {
  draft: R;

  constructor(readonly stored: R) {
    this.draft = stored.copy();
  }

  async save() {
    const { draft, stored } = this;
    if (stored.isNew()) {
      // A colleague may have made it since, and of a property's two records nobody reads the second.
      const { property_id } = stored.attributes;
      await stored.fetch({ where: { property_id } });
      draft.set({ id: stored.id ?? null }, { fromServer: true });
    }
    stored.take(await draft.save());
  }

  get isChanged() {
    return !isSame(this.draft.changes(), this.stored.changes());
  }

  /** Puts these fields back. What other panes have changed stays. */
  revert(names: readonly string[]) {
    const others = Object.entries(this.draft.changes()).filter(([key]) => !names.includes(key.replace(/^_/, '')));
    this.draft = this.stored.copy();
    this.draft.set(Object.fromEntries(others));
  }
}

/** The tabs of the fields in which something wrong can be entered. */
const tabs: { [field: string]: string } = {
  starrez_domain: 'StarRez',
  category: 'StarRez',
  cyclical_welfare_report_email: 'Cyclical Welfare',
};

export class EditedProperty extends Edited<Property> {
  /** Saves the panes' changes, and `more`. What is wrong may stand in another pane, so the refusal says where. */
  override async save(more: Settable<'Corvanta.Property'> = {}) {
    const errors = this.draft.validate() ?? this.syncWithoutSite();
    if (errors) {
      const faults = Object.entries(errors).map(([field, fault]) => (tabs[field] ? `${fault} (under "${tabs[field]}")` : fault));
      throw new Refused(422, { message: ['Please check your form', ...faults].join('\n'), errors });
    }
    const saved = await this.draft.update(more, { expand: ['logo'] });
    for (const holder of [this.stored, shared.currentProperties.get(saved.id)]) holder?.take(saved);
  }

  /** Once the sync is on, residents come from StarRez alone, and staff cannot switch it off: without a site nobody could move in. */
  private syncWithoutSite(): Errors | undefined {
    const { draft, stored } = this;
    const isStarting = isOn(draft.get('sync_with_starrez')) && !isOn(stored.get('sync_with_starrez'));
    return isStarting && !draft.get('starrez_domain') ? { starrez_domain: 'Starrez Site is required' } : undefined;
  }
}

/** All that one visit edits. Each visit has its own, so that a late answer about another property can change nothing here. */
export interface Settings {
  property: EditedProperty;
  links: EntityList<'Corvanta.Link'>;
  alertMessages: Edited<RecordOf<'Corvanta.AlertSettings'>>;
  alertConfig: Edited<RecordOf<'Corvanta.AlertConfig'>>;
  starrezDomains: EntityList<'Corvanta.StarrezDatabase'>;
}

export async function loadSettings(id: Id): Promise<Settings> {
  const property = (shared.currentProperty = recordAt('Corvanta.Property', id));
  await property.fetch({ expand: ['logo', 'links'] });
  getAndSetCurrentColourForCurrentProperty();

  const where = { property_id: property.id };
  const starrezDomains = listOf('Corvanta.StarrezDatabase');
  const [texts, numbers] = await Promise.all([
    listOf('Corvanta.AlertSettings').fetch({ where }),
    listOf('Corvanta.AlertConfig').fetch({ where }),
    starrezDomains.fetch().catch(reportFailure),
  ]);
  return {
    property: new EditedProperty(property),
    links: listOf('Corvanta.Link').reset(property.related('links')?.models),
    alertMessages: new Edited(texts.at(0) ?? recordOf('Corvanta.AlertSettings', where)),
    alertConfig: new Edited(numbers.at(0) ?? recordOf('Corvanta.AlertConfig', where)),
    starrezDomains,
  };
}
