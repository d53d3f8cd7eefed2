/*
 * Defines how a university is shown, edited, saved and removed in a managed list. When a stored
 * one opens, its linked properties are fetched if the draft lacks them. A save goes to the server
 * first, then into the shared list of universities, and last into the universities that each
 * loaded property holds. The shared lists therefore change only after the server has accepted the
 * draft.
 */
import type { Form } from '../../lib/controls';
import { recordOf, type RecordOf } from '../../lib/data';
import { compareIds, type Id } from '../../lib/entity';
import { reportFailure, showMessage } from '../../lib/views';
import { shared } from '../state';
import { u18sReportingTypesEnum } from '../values';
import type { InstanceView } from './frames';

export type University = RecordOf<'Corvanta.University'>;

/** The name of the region in which a university or a portfolio lies. */
export const regionName = (record?: University | RecordOf<'Corvanta.Portfolio'>) =>
  shared.currentRegions.get(record?.attributes.region_id)?.text('name') ?? '';

export const reportingType = (value: unknown) => u18sReportingTypesEnum.find(type => type.value === value)?.option ?? '';

export class UniversityEditor implements InstanceView<University> {
  content(form: Form<University>) {
    return form.fields({
      name: { label: 'Name', placeholder: 'Name' },
      region_id: { label: 'Region', options: shared.currentRegions, empty: { value: 0, option: 'Select' } },
      contact_name: { label: 'Contact Name', placeholder: 'Contact name', width: 'medium-4' },
      email_preference: { label: 'Email Preference', empty: 'Reporting Type', width: 'medium-4' },
      email: { label: 'Email', placeholder: 'Email', width: 'medium-4' },
      propertys: {
        label: 'Reporting Properties',
        control: 'ChipsView',
        collection: shared.currentProperties,
        displayLimit: 10,
        addCustomChipItem: false,
      },
    });
  }

  /** Not every list has asked for the properties, and the form must not say that there are none. */
  onOpen({ draft }: Form<University>) {
    // A new draft has nothing stored to fetch, and a list that is already there, even an empty
    // one, is kept.
    if (draft.isNew() || draft.get('propertys')) return;
    recordOf('Corvanta.University', { id: draft.id })
      .fetch({ expand: ['propertys'] })
      .then(stored => draft.set({ _propertys: stored.related('propertys') }, { fromServer: true }), reportFailure);
  }

  modelExpand(): { propertys: Id[] } {
    return { propertys: [] };
  }

  async save(draft: University) {
    await draft.save();
    // Without a shared record of this id the optional call gives undefined, and a copy of the
    // draft is added instead. A failed save throws before this line, so the list stays as it was.
    if (!shared.currentUniversities.get(draft.id)?.take(draft)) shared.currentUniversities.add(draft.copy());
    tellProperties(draft);
    return draft;
  }

  preDestroy(university: University) {
    const isKnown = !!shared.currentUniversities.get(university.id);
    if (!isKnown) showMessage('alert', `${university.displayText} cannot be removed here.`);
    return isKnown;
  }
}

/** Updates the properties' own lists of universities, as values from the server: no later save of a property sends them. */
function tellProperties(university: University) {
  // Undefined means that the links were not loaded, so no property is touched. An empty list is a
  // real answer: the university is then taken out of each property.
  const linked = university.get('propertys');
  for (const property of linked ? shared.currentProperties : []) {
    const others = property.related('universitys')?.models.filter(({ id }) => !compareIds(id, university.id));
    // A property whose universities are not loaded is left alone, since a list with just this one
    // would look complete.
    if (!others) continue;
    // The university was filtered out first, so adding it cannot double it: with 3 and 5 stored,
    // saving a linked 5 gives 3 and the new 5.
    const _universitys = linked!.some(id => compareIds(id, property.id)) ? [...others, university] : others;
    property.set({ _universitys }, { fromServer: true });
  }
}
