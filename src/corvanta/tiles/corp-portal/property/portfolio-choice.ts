import { html, nothing } from 'lit-html';
import { ComboBox, type Form } from '../../../../lib/controls';
import { isRefusal, listOf, recordOf } from '../../../../lib/data';
import { reportFailure } from '../../../../lib/views';
import { noPortfolioText, realPortfoliosOnly, type Portfolio, type Property } from '../../../places';
import { dropNameless } from '../../../records/moved-property';
import { shared } from '../../../state';
import { portfolioDetails, savePortfolio, wholeNumbersOf } from '../portfolios';

/** Asks for a property's sub-regions as the map needs them. */
export const withOutlines = { params: { expand: ['sub_regions', 'polygon'] } };

/**
 * Which portfolio a property belongs to. One that belongs to no real portfolio has a ghost: an unnamed one of its own,
 * which carries its managers, region and team.
 */
export class PortfolioChoice {
  private ghost?: Portfolio;
  /** What the form says of the ghost, whether or not there is one yet. */
  private readonly details: Portfolio;

  constructor(private readonly property: Property) {
    const old = shared.currentPortfolios.get(property.get('portfolio_id'));
    this.ghost = old && !realPortfoliosOnly(old) ? old : undefined;
    this.details = this.ghost?.copy() ?? recordOf('Corvanta.Portfolio', wholeNumbersOf(old?.attributes ?? {}));
    this.details.checks = ({ region_id }) => (Number(region_id) ? undefined : { region_id: 'Region must be set' });
  }

  content(form: Form<Property>) {
    const noPortfolio = { id: isInRealPortfolio(this.property) ? '' : (this.property.get('portfolio_id') ?? ''), name: noPortfolioText };
    const options = [...shared.currentPortfolios.models.filter(realPortfoliosOnly), noPortfolio];
    return [
      form.fields({ portfolio_id: { options, empty: undefined } }),
      isInRealPortfolio(form.draft) ? nothing : this.detailFields(form),
    ];
  }

  validate(property: Property) {
    return isInRealPortfolio(property) || this.details.isValid();
  }

  /** Saves the property and its ghost: a new ghost before the property points at it. An old one goes with the property's own save. */
  saveWith(property: Property) {
    if (isInRealPortfolio(property)) return save(property.set({ portfolio_id: Number(property.get('portfolio_id')) }));
    return this.ghost ? this.saveWithGhost(property, this.ghost) : this.saveNewGhostPortfolio(property);
  }

  private async saveWithGhost(property: Property, ghost: Portfolio) {
    // Where a colleague has moved the property since, the ghost is gone, and the property stays where it is now.
    if (this.details.isChanged()) ghost.take(await savePortfolio(this.details));
    return save(property.set({ portfolio_id: ghost.id }));
  }

  private async saveNewGhostPortfolio(property: Property) {
    const ghost = (this.ghost = await recordOf('Corvanta.Portfolio', wholeNumbersOf(this.details.attributes)).save());
    shared.currentPortfolios.add(ghost);
    this.details.take(ghost); // Without an answer the property may have been stored, and the next try changes this one.
    return save(property.set({ portfolio_id: ghost.id })).catch(async problem => {
      if (isRefusal(problem)) {
        // Left behind, it would keep its general manager from being removed, and no screen shows it.
        this.ghost = undefined;
        await dropNameless(ghost.id!);
      }
      throw problem;
    });
  }

  private detailFields(form: Form<Property>) {
    const { region_id, ...managers } = portfolioDetails();
    const fields = Object.entries({ ...managers, region_id: { ...region_id, required: true }, team_id: { view: teamChoice } });
    const columns = fields.map(([name, settings]) => html`<div class="columns medium-6">${form.field(name, settings, this.details)}</div>`);
    return html`<div class="row form-fields">${columns}</div>`;
  }
}

function teamChoice(model: Portfolio) {
  const teams = listOf('Corvanta.Team');
  teams.fetch().catch(reportFailure);
  return new ComboBox({ model, name: 'team_id', label: 'Team', options: teams, empty: { value: 0, option: 'Select' } });
}

function isInRealPortfolio(property: Property) {
  const portfolio = shared.currentPortfolios.get(property.get('portfolio_id'));
  return !!portfolio && realPortfoliosOnly(portfolio);
}

const save = (property: Property) => property.save({}, withOutlines);
