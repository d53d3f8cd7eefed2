/*
 * Draws the fields of one resident inside a form and turns choices into values on the form's
 * draft. Two records stand side by side: `model` is the draft that the controls write to, `stored`
 * is what the server has and serves here for comparison. Every written value redraws the view, so
 * the notes and the isolation dates follow the draft. The isolation switch has no field of its
 * own: its state is kept in the view, and the checks of the draft read it there.
 */
import { html, nothing } from 'lit-html';
import { ComboBox, DatePicker, Switch, TextField } from '../../../../lib/controls';
import { compareIds, dayOf, isOn, labelOf, type Errors } from '../../../../lib/entity';
import { View, type AnyView } from '../../../../lib/views';
import { shared } from '../../../state';
import { isIsolating, neededDates } from '../../../values';
import { propertyOf, takesNewResidents, type Resident } from '../given';
import { managedElsewhere } from '../registration';
import { noIsolation } from './saving';
import { UserDetails } from './user-details';
import { Whereabouts } from './whereabouts';

interface Options {
  /** The form's draft. */
  model: Resident;
  /** As the server has them. */
  stored: Resident;
}

/** What staff know and decide about one resident. Showing it writes nothing: only what a person changes goes into the draft. */
export class ResidentDetails extends View<Options> {
  static override className = 'resident';

  /** An isolation that is over reads as off, although it is stored until the next save. */
  private isIsolated = isIsolating(this.model);

  constructor(options: Options) {
    super(options);
    // A function, so the checks judge the draft and the switch as they are when asked, not as they
    // were at the start. While the switch is off, `false` is spread, which adds no faults.
    this.model.checks = () => ({
      ...missingDates(this.model, options.stored),
      ...(this.isIsolated && faultsOfIsolation(this.model)),
    });
    this.el.addEventListener('written', () => this.redraw());
  }

  override template() {
    const { model, stored } = this.options;
    // Either a text or nothing. The text becomes the note, and its mere presence disables the
    // account, property, room and dates. University and the switches stay open.
    const managed = managedElsewhere(model);
    return html`
      <div class="resident-fields">
        ${this.place('account', () => new UserDetails({ model, fieldsDisabled: !!managed }))}
        ${this.placeAll(this.tenancy(!!managed))}
        ${managed ? html`<p class="notes whole">${managed}.</p>` : nothing}
        <div class="ticks whole">${this.placeAll(this.switches())}</div>
        ${this.isIsolated ? this.placeAll(this.isolationDates()) : nothing}
        ${this.curfewNote()} ${this.welfareNote()}
      </div>
      ${stored.isNew() ? nothing : this.place('where', () => new Whereabouts({ model: stored, draft: model }))}`;
  }

  private placeAll(controls: { [name: string]: () => AnyView }) {
    // Each key becomes the name that its control is placed under, and the order of the keys is the
    // order on the page.
    return Object.entries(controls).map(([name, make]) => this.place(name, make));
  }

  private tenancy(disabled: boolean) {
    const { model } = this;
    const on = (name: string) => ({ model, name, disabled });
    // Marks the dates for a new resident only. For a stored one `missingDates` still refuses to
    // empty a date that the server has.
    const onDate = (name: (typeof neededDates)[number]) => ({ ...on(name), required: model.isNew() });
    // The resident's own property stays on offer even when it takes nobody new, or the box could
    // not show the present choice. The comparison is by identity, so `propertyOf` has to give the
    // very object of the shared list.
    const properties = shared.currentProperties.models.filter(property => takesNewResidents(property) || property === propertyOf(model));
    return {
      property: () =>
        new ComboBox({ ...on('property_id'), options: properties, empty: 'Select a Property' }).on('trigger:coreComboBoxChange', () =>
          this.leaveRoom(),
        ),
      room: () => new TextField(on('room_number')),
      university: () => new ComboBox({ model, name: 'university_id', options: shared.currentUniversities, empty: 'Select a University' }),
      born: () => new DatePicker(onDate('dob')),
      leaseStart: () => new DatePicker(onDate('lease_start')),
      leaseEnd: () => new DatePicker(onDate('lease_end')),
    };
  }

  /** A call for help names the room: with that of the former house, staff would go to somebody else. */
  private leaveRoom() {
    const { model, stored } = this.options;
    const room = stored.text('room_number');
    const isMoving = !compareIds(model.get('property_id'), stored.get('property_id'));
    // Say the stored room is 12. Choosing another property empties it, and choosing the former one
    // again before saving brings 12 back. A room typed by hand, such as 7, is neither empty nor 12
    // and is left alone.
    if (['', room].includes(model.text('room_number'))) model.set({ room_number: isMoving ? '' : room });
  }

  private switches() {
    const { model } = this;
    // A row's form may be open beneath a new resident's.
    const id = (name: string) => (model.isNew() ? `${name}New` : name);
    // For switches whose position is not simply the value of one field: `value` sets where it
    // starts, and the two events hand the new position to `turn`.
    const unbound = (name: string, label: string, value: boolean, turn: (isOn: boolean) => void) =>
      new Switch({ fieldId: id(name), label, value }).on('toggle:on', () => turn(true)).on('toggle:off', () => turn(false));
    return {
      curfew: () => new Switch({ model, name: 'curfew_configuration', fieldId: id('switchResidentCurfew') }),
      isolation: () => unbound('switchSelfIsolation', 'Self-isolation', this.isIsolated, isOn => this.isolate(isOn)),
      // The field holds the opposite of what the switch shows: on writes 0, off writes 1.
      welfare: () =>
        unbound('switchCyclicalWelfare', 'Regular welfare question', !isOn(model.get('cyclical_welfare_notifications_disabled')), isAsked =>
          model.set({ cyclical_welfare_notifications_disabled: isAsked ? 0 : 1 }),
        ),
    };
  }

  private isolationDates() {
    const { model } = this;
    return {
      isolationStart: () => new DatePicker({ model, name: 'self_isolation_start', label: 'Isolation start', required: true }),
      isolationEnd: () => new DatePicker({ model, name: 'self_isolation_end', label: 'Isolation end', required: true }),
    };
  }

  /** Self-isolation brings curfew monitoring with it. */
  private isolate(isIsolated: boolean) {
    const { model, stored } = this.options;
    // An isolation still running on the server gets its stored dates back when it is switched off
    // and on again. Any other starts today with an empty end, which `faultsOfIsolation` refuses
    // until a date is chosen.
    const [start, end] = isIsolating(stored) ? [stored.get('self_isolation_start'), stored.get('self_isolation_end')] : [dayOf(), null];
    // Turned before the draft is written, since both the template and the checks read it.
    this.isIsolated = isIsolated;
    model.set(
      isIsolated ? { self_isolating: 1, self_isolation_start: start, self_isolation_end: end, curfew_configuration: 1 } : noIsolation,
    );
  }

  private curfewNote() {
    const property = propertyOf(this.model);
    // Speaks up only where curfew is on for the resident while the property has no start time for
    // it. Without a property there is nothing to compare.
    if (!property || !isOn(this.model.get('curfew_configuration')) || property.get('curfew_start')) return nothing;
    return html`<p class="notes whole">${property.displayText} has no curfew.</p>`;
  }

  private welfareNote() {
    const property = propertyOf(this.model);
    const isSwitchedOff = isOn(this.model.get('cyclical_welfare_notifications_disabled'));
    // The two flags run in opposite directions: the resident's says disabled, the property's says
    // enabled. The note appears when neither is set.
    if (!property || isSwitchedOff || isOn(property.get('cyclical_welfare_check_enabled'))) return nothing;
    return html`<p class="notes whole">${property.displayText} asks no regular welfare question.</p>`;
  }
}

/** One who is stored without them can still be changed. */
const missingDates = (resident: Resident, stored: Resident): Errors =>
  Object.fromEntries(
    neededDates
      .filter(key => !resident.get(key) && (stored.isNew() || stored.get(key)))
      .map(key => [key, `${labelOf(resident.entity, key)} is required`]),
  );

/** Saved without these, the switch would read as off the next time and nobody would be watching. */
function faultsOfIsolation(resident: Resident): Errors | undefined {
  // One fault at a time, in this order: `isIsolating` is asked only when both dates are filled.
  // Without a fault the result is undefined, which adds nothing to the checks.
  if (!resident.get('self_isolation_start')) return { self_isolation_start: 'Isolation start is required' };
  if (!resident.get('self_isolation_end')) return { self_isolation_end: 'Isolation end is required' };
  if (!isIsolating(resident)) return { self_isolation_end: 'Isolation end must be after today' };
}
