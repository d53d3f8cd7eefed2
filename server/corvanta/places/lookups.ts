import { Problem } from '../../problem';
import type { Server } from '../../server';
import { employeeOf } from '../person';

/** The resident's portal of the outside housing system. */
export function serveHousingLink(server: Server) {
  server.app.get('/custom/corvanta/corvantastudent/getLink/*', c => {
    const { resident } = server.signedIn(c);
    const property = resident && server.records('Corvanta.Property').first({ id: resident.property });
    if (!property?.show_starrez_section) throw new Problem(404, 'Your property has no portal.');
    const site = encodeURIComponent(property.starrez_domain || 'residents');
    return c.json({ link: `https://housing.example.com/${site}` });
  });
}

/** Stands in for the housing system's categories, which are the same at every site. */
const categories = new Map([
  [12, 'Undergraduate residences'],
  [100, 'Studio apartments'],
  [190, 'Shared flats'],
  [360, 'Residential college'],
]);

export function serveHousingCategories(server: Server) {
  server.app.get('/custom/corvanta/corvantaproperty/getCategory/:category/:site', c => {
    employeeOf(server.callerOf(c));
    const isKnownSite = server
      .records('Corvanta.StarrezDatabase')
      .list({})
      .some(({ subdomain }) => subdomain === c.req.param('site'));
    return c.json((isKnownSite && categories.get(Number(c.req.param('category')))) || '');
  });
}

/** The logo and the colour of the property at which the owner of a login lives. */
export function lookOfProperty(server: Server, email: string) {
  const user = server.records('Core.User').first({ email });
  const resident = user && server.describe({ user: user.id }).resident;
  const property = resident && server.records('Corvanta.Property').first({ id: resident.property, expand: 'logo' });
  return property ? { logo: property._logo?.file, colour: property.colour } : {};
}
