// What follows a property to another portfolio. Our server sees to it with the save; another one may leave it to the client.
import { listOf } from '../../lib/data';
import { compareIds, type Id } from '../../lib/entity';
import { getLogger } from '../../lib/log';
import { alert, failureText } from '../../lib/views';
import { realPortfoliosOnly, type Property } from '../places';
import { shared } from '../state/shared';

const quietly = { suppressSpinner: true };

/** Brings the team along. Whoever also works at another property of the former portfolio stays in its team, and is named. */
export async function followProperty(property: Property, former: Id) {
  const place = shared?.currentPortfolios.get(former)?.displayText ?? 'the former portfolio';
  try {
    const staying = await bringTeam(property, former);
    await dropNameless(former);
    if (staying.length) void alert(`Still in the team of ${place}, for another property there:\n${staying.join('\n')}`);
  } catch (problem) {
    void alert(`${property.displayText} has been saved, but its team is still that of ${place}.\n${failureText(problem)}`);
  }
}

async function bringTeam(property: Property, former: Id) {
  const portfolio_id = property.get('portfolio_id');
  if (!portfolio_id) return []; // Taken out of its portfolio, it has no other to bring them to.
  const team = await listOf('Corvanta.TeamMember').fetch({ expand: ['propertys'], params: { portfolio_id: former } }, quietly);
  const members = team.models.filter(member => member.get('propertys')?.some(id => compareIds(id, property.id)));
  const staying = members.filter(member =>
    member.related('propertys')?.models.some(other => !compareIds(other.id, property.id) && compareIds(other.get('portfolio_id'), former)),
  );
  for (const member of members) if (!staying.includes(member)) await member.update({ portfolio_id }, quietly);
  return staying.map(({ displayText }) => displayText);
}

/** Deletes a portfolio without a name once no property needs it. It is offered nowhere, so a failure is only logged. */
export async function dropNameless(id: Id) {
  try {
    const portfolios = await listOf('Corvanta.Portfolio').fetch({ where: { id }, expand: ['has_propertys'] }, quietly);
    const portfolio = portfolios.get(id);
    if (portfolio && (realPortfoliosOnly(portfolio) || portfolio.get('has_propertys')?.length)) return;
    await portfolio?.destroy(quietly);
    const known = shared?.currentPortfolios.get(id);
    if (known) shared.currentPortfolios.remove(known);
  } catch (problem) {
    getLogger('VESKA.Corvanta').warn('A nameless portfolio was left behind', problem);
  }
}
