// What follows a property to another portfolio, beside its posts and events, which are the server's to bring along.
import { listOf, quietly } from '../../lib/data';
import { compareIds, type Id } from '../../lib/entity';
import { getLogger } from '../../lib/log';
import { alert, failureText, reportFailure } from '../../lib/views';
import { realPortfoliosOnly, type Property } from '../places';
import { shared } from '../state/shared';

/** Brings the team along, and says what has stayed as it was. */
export async function followProperty(property: Property, former: Id) {
  const notes = await Promise.all([whoIsTold(property).catch(reportFailure), whoStays(property, former)]);
  const stayed = notes.filter(Boolean).join('\n\n');
  if (stayed) void alert(stayed);
}

/** Says where to change who is alerted. Mostly it is still the former staff: a call for help would reach them, and not those who can come. */
async function whoIsTold(property: Property) {
  const { models } = await listOf('Corvanta.AlertConfig').fetch({ where: { property_id: property.id } }, quietly);
  const hasNumbers = models.some(({ attributes }) => Object.keys(attributes).some(key => key.endsWith('_phone') && attributes[key]));
  const tabs = [hasNumbers && 'Alert Configuration', property.get('cyclical_welfare_report_email') && 'Cyclical Welfare'].filter(Boolean);
  if (!tabs.length) return;
  return `Alerts about residents of ${property.displayText} still go to the same people as before. Please check in its settings:\n${tabs.join('\n')}`;
}

/** Whoever also works at another property of the former portfolio stays in its team, and is named. */
async function whoStays(property: Property, former: Id) {
  const place = shared?.currentPortfolios.get(former)?.displayText ?? 'the former portfolio';
  try {
    const staying = await bringTeam(property, former);
    await dropNameless(former);
    if (staying.length) return `Still in the team of ${place}, for another property there:\n${staying.join('\n')}`;
  } catch (problem) {
    return `${property.displayText} has been saved, but its team is still that of ${place}.\n${failureText(problem)}`;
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
