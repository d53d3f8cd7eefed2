/*
 * Joins the parts of the residents' feature into one object: tables, a public scope, rules by
 * entity, routes, a job for each minute and a config value. The work itself is done in the
 * imported modules.
 */
import type { ServerFeature } from '../../feature';
import { checkInQuestions, serveCheckInForms, signInRules } from './check-in-forms';
import { serveCommunity } from './community';
import { serveExports } from './exports';
import { serveImport } from './import';
import { invitedRules, serveInvitations } from './invitations';
import { closedLoginRules, closedWithLeaseTable, closeEndedLeases } from './leases';
import { serveRegistrations } from './registrations';
import { residentRules } from './rules';
import { starrezRules } from './starrez';

/** One of the numbers that are set aside for fiction: nobody answers. */
const emergencyNumber = '0491 570 006';

/**
 * The entity rules are spread by name, so a later entry replaces an earlier one of the same name
 * whole; their hooks are not merged. Check for a shared name before adding one.
 */
export const residents: ServerFeature = {
  tables: closedWithLeaseTable,
  publicScopes: { published: checkInQuestions },
  entities: {
    ...residentRules,
    ...starrezRules,
    'Core.Member': invitedRules,
    'Core.User': closedLoginRules,
    'Core.Submission': signInRules,
    'Corvanta.ResidentsTile': { startOptions: ({ id, sign_in_form_id }) => ({ model: { id, sign_in_form_id } }) },
  },
  routes(server) {
    serveCheckInForms(server);
    serveRegistrations(server);
    serveInvitations(server);
    serveImport(server);
    serveExports(server);
    serveCommunity(server);
  },
  everyMinute: closeEndedLeases,
  config: () => ({ emergencyNumber }),
};
