/*
 * Keeps pages open while properties link to them, fills in the outlines of sub regions, and counts
 * residents by university. The rules are applied to records as they are saved, deleted or
 * expanded, with moves and statistics brought in from their own modules. Reads go through the
 * caller's records.
 */
import { linksTo } from '../../core/pages/page-links';
import type { Row } from '../../database';
import { Problem } from '../../problem';
import type { Caller, RulesByEntity } from '../../records';
import type { Server } from '../../server';
import { daysAgo } from '../conditions';
import { moveRules, teamRules } from './moves';
import { addStatistics } from './statistics';

const goesWithProperty = { goesWith: ['property_id'] };
/** Of such records everybody reads a property's first, so that has to stay the same one whatever it says. */
const firstCounts = { ...goesWithProperty, sort: 'id' };

export const placeRules: RulesByEntity = {
  'Corvanta.Property': {
    ...moveRules,
    expands: { polygon: addOutlines, property_stats: addStatistics },
  },
  'Corvanta.TeamMember': teamRules,
  'Corvanta.SubRegion': goesWithProperty,
  'Corvanta.Link': goesWithProperty,
  'Corvanta.Role': goesWithProperty,
  'Corvanta.Calendar': goesWithProperty,
  'Corvanta.AlertConfig': firstCounts,
  'Corvanta.AlertSettings': firstCounts,
  'Core.Page': {
    // A save may carry a single field, so the new values are laid over the old row before the two
    // states are compared. Setting is_active to 0 is caught that way, and a page that was already
    // closed can be changed freely.
    beforeSave({ values, before }, caller) {
      if (before && opensForResidents(before) && !opensForResidents({ ...before, ...values })) refuseWhereResidentsAreLed(before, caller);
    },
    beforeDelete: refuseWhereResidentsAreLed,
  },
};

const opensForResidents = ({ is_active, security_scheme }: Row) =>
  is_active && ['', 'public', 'members', 'residents'].includes(security_scheme ?? '');

/** By the quick links of their property, or by its answer to somebody who feels poor. */
function refuseWhereResidentsAreLed({ name, slug }: Row, caller: Caller) {
  // Links that belong to no property do not hold a page back.
  const leading = linksTo(caller, slug).find(({ row }) => row.property_id);
  if (!leading) return;
  const property = caller.server.records('Corvanta.Property').get(leading.row.property_id);
  throw new Problem(
    409,
    `Properties lead their residents to ${name}, such as ${property.name}. Please change that link in their settings first.`,
  );
}

export function servePlaces(server: Server) {
  server.app.get('/custom/corvanta/corvantastudent/universitiesByProperty/:property', c => {
    const caller = server.callerOf(c);
    const property_id = caller.records('Corvanta.Property').get(c.req.param('property')).id;
    const count = (students: Row) => caller.records('Corvanta.Student').count({ property_id, ...students });
    return c.json(
      caller
        .records('Corvanta.University')
        .list({ property_id })
        .map(university => {
          const university_id = university.id;
          // Whoever has left or is yet to come is subtracted, so residents without lease dates
          // still count. With three residents, one of whom left yesterday, the result is 3 - 1 - 0
          // = 2.
          const [gone, coming] = [count({ university_id, lease_end: daysAgo(1) }), count({ university_id, lease_start: daysAgo(-1) })];
          return { ...university, curfew_u18: university.email_preference, attendance: count({ university_id }) - gone - coming };
        }),
    );
  });
}

/** Gives the sub regions their outlines. The map asks for "sub_regions|polygon", and needs the coordinates too. */
function addOutlines(properties: Row[], caller: Caller) {
  // Relies on the sub regions having been expanded already. Without them there is nothing to
  // outline, and the rows stay as they are.
  const outlined = properties.flatMap(property => property._sub_regions ?? []).filter(({ polygon_id }) => polygon_id);
  if (!outlined.length) return;
  const polygons = caller.records('Corvanta.Polygon').list({ ids: outlined.map(({ polygon_id }) => polygon_id), expand: 'coordinates' });
  const byId = new Map(polygons.map(polygon => [polygon.id, polygon]));
  // The sub regions are changed in place, within their properties. A polygon that the caller's
  // list does not return becomes null.
  for (const subRegion of outlined) subRegion._polygon_id = byId.get(subRegion.polygon_id) ?? null;
}
