import { html, nothing } from 'lit-html';
import type { Control, Form, FormField } from '../../../../lib/controls';
import { draft, listOf, recordOf, type EntityList } from '../../../../lib/data';
import { flag } from '../../../../lib/entity';
import { alert, confirm, mayLeave, reportFailure, showMessage } from '../../../../lib/views';
import { fieldCard, type InstanceView } from '../../../management';
import type { Property } from '../../../places';
import { noOptOut } from '../../../records';
import { PropertyMap } from './map';
import { PortfolioChoice, withOutlines } from './portfolio-choice';
import type { Switches } from './residents';

const locationId = 'CorvantaCorpPortalTilePropertyExpansionPropertyLocation';

const description: { [name: string]: FormField } = {
  name: { width: 'medium-8' },
  number_of_beds: { width: 'medium-4' },
  address: { width: 'medium-8' },
  suburb: { width: 'medium-4' },
  state: { width: 'small-6 medium-2' },
  postcode: { width: 'small-6 medium-2' },
  url: { width: 'medium-4' },
  archived: { width: 'medium-4' },
};

const curfewTime: FormField = { required: true, dateFormat: 'h:mm a', width: 'small-6 medium-4' };
const noCurfew = { curfew_start: null, curfew_end: null } as const;
const isTracked = (property: Property) => !!property.get('location_tracking');

const tracking: { [name: string]: FormField } = {
  location_tracking: { control: 'Switch', width: '' },
  property_location: { fieldId: locationId, when: isTracked },
  boundary_interior_margin: { label: 'Interior margin', width: 'small-6 medium-3', when: isTracked },
  boundary_exterior_margin: { label: 'Exterior margin', width: 'small-6 medium-3', when: isTracked },
  allow_optout: { control: 'Switch', width: '', when: isTracked },
  opt_out_in: {
    control: 'RadioButtonGroup',
    width: '',
    options: [
      { value: 'opt-out', option: 'Opt-out: everybody is tracked, unless an administrator opts them out' },
      { value: 'opt-in', option: 'Opt-in: adults are tracked only once an administrator opts them in' },
    ],
    when: property => isTracked(property) && property.get('allow_optout'),
  },
};

/** The form of a property, on a page of its own or in its row of the list. */
export class PropertyEditor implements InstanceView<Property> {
  /** The curfew switch. A property has no such flag: a curfew applies while it has a start. */
  private readonly switches;
  private readonly clicked = new Set<string>();
  private readonly portfolio;
  /** The property as the form found it. */
  private readonly former;
  /** The stored property's own list, since a sub-region is saved at once, whatever becomes of this form. Missing until it has come. */
  private subRegions?: EntityList<'Corvanta.SubRegion'> | null;

  constructor(
    property: Property,
    private readonly reachesResidents = false,
  ) {
    const curfew = flag({ initial: property.get('curfew_start') ? 1 : 0, label: 'Curfew applies' });
    this.switches = draft('Property', { fields: { curfew } });
    this.portfolio = new PortfolioChoice(property);
    this.former = property.copy();
    this.subRegions = property.isNew() ? listOf('Corvanta.SubRegion') : property.related('sub_regions');
  }

  content(form: Form<Property>) {
    const { draft: property } = form;
    const times = { curfew_start: { ...curfewTime, label: 'Curfew Start' }, curfew_end: { ...curfewTime, label: 'Curfew End' } };
    const { subRegions: collection } = this;
    const map = () => new PropertyMap({ property, collection: collection!, locationInput: () => form.el.querySelector(`#${locationId}`)! });
    const note = property.isNew() ? nothing : html`<p class="notes">${this.switchNote}</p>`;
    return [
      fieldCard('Details', form.fields(description)),
      fieldCard('Portfolio', this.portfolio.content(form)),
      fieldCard(
        'Curfew',
        [form.field('curfew', { control: 'Switch' }, this.switches), this.hasCurfew ? form.fields(times) : nothing],
        note,
      ),
      fieldCard('Location', [form.fields(tracking), isTracked(property) && collection ? form.place('map', map) : nothing], note),
    ];
  }

  /** Not every list of properties has asked for the sub-regions, and the map must not say that there are none. */
  onOpen(form: Form<Property>) {
    if (this.subRegions) return;
    recordOf('Corvanta.Property', { id: form.draft.id })
      .fetch(withOutlines, { suppressSpinner: true })
      .then(stored => {
        this.subRegions = stored.related('sub_regions') ?? listOf('Corvanta.SubRegion');
        form.render();
      }, reportFailure);
  }

  onChange({ name }: Control, { draft: property }: Form<Property>) {
    this.clicked.add(name);
    // What goes with a switch comes back with it: it may have been a slip.
    const { curfew_start, curfew_end, allow_optout, opt_out_in } = this.former.attributes;
    if (name === 'curfew') property.set(this.hasCurfew ? { curfew_start, curfew_end } : noCurfew);
    if (name === 'location_tracking') property.set(isTracked(property) ? { allow_optout, opt_out_in } : noOptOut);
    if (name === 'allow_optout') property.set({ opt_out_in: property.get('allow_optout') ? opt_out_in || 'opt-out' : null });
  }

  async preSave(property: Property, form: Form<Property>) {
    const map = form.el.querySelector<HTMLElement>('.property-map');
    if (map && !(await mayLeave(map))) return false; // The save closes the form, with an outline that was drawn and not confirmed.
    const missing = (['curfew_start', 'curfew_end'] as const).filter(time => this.hasCurfew && !property.get(time));
    if (missing.length) {
      await alert('If curfews applied, then curfew start and end time is required');
      for (const time of missing) form.control(time)?.showRefusal('Please choose a time');
      return false;
    }
    const hasSoundPortfolio = this.portfolio.validate(property);
    if (!property.isValid() || !hasSoundPortfolio) showMessage('error', 'Error saving property, please try again');
    return hasSoundPortfolio; // The form itself stops for the property's errors, and goes to the first.
  }

  save(property: Property) {
    const sent = property.copy();
    // A list that was never fetched holds only what was drawn here, and would stand for all of them.
    if (this.subRegions && (sent.isNew() || sent.related('sub_regions')))
      sent.set({ sub_regions: this.subRegions.models.map(({ id }) => id!) });
    return this.portfolio.saveWith(sent);
  }

  /** The switches that reach the residents. One that was only put back may be a slip, and would overwrite what single residents have. */
  async switchesForResidents(property: Property): Promise<Switches> {
    const { clicked, former, hasCurfew: curfew } = this;
    const [tracking, wasTracked] = [isTracked(property), isTracked(former)];
    const optOutRule = property.get('opt_out_in');
    const isCurfewMeant = clicked.has('curfew') && (curfew !== !!former.get('curfew_start') || (await isMeant('Curfew', curfew)));
    const isTrackingMeant = clicked.has('location_tracking') && (tracking !== wasTracked || (await isMeant('Location tracking', tracking)));
    // The rule ends with tracking: whoever it had opted out would stay untracked once tracking is back.
    // Under the same rule as before, residents keep what they have chosen since.
    const isRuleNew = tracking !== wasTracked || optOutRule !== former.get('opt_out_in');
    const isRuleClicked = ['location_tracking', 'allow_optout', 'opt_out_in'].some(name => clicked.has(name));
    return {
      ...(isCurfewMeant && { curfew }),
      ...(isTrackingMeant && { tracking }),
      ...(isRuleClicked && isRuleNew && { optOutRule }),
    };
  }

  private get hasCurfew() {
    return !!this.switches.get('curfew');
  }

  private get switchNote() {
    return this.reachesResidents
      ? 'Switching this also switches it for every resident.'
      : 'To switch this for every resident too, edit with the pencil.';
  }
}

/** Asks about a switch that was only put back. */
function isMeant(title: string, isOn: boolean) {
  const [state, other] = isOn ? ['on', 'off'] : ['off', 'on'];
  return confirm(`It was ${state} already. Switch it ${state} for residents who have it ${other}, too?`, { title });
}
