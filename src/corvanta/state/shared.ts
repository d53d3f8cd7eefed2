import { config } from '../../lib/config';
import { listOf, recordOf, type AnyRecord, type RecordOf } from '../../lib/data';
import type { EntityName } from '../../lib/entity';
import { brands } from '../values';
import { NotificationList } from './notification-list';

type RoleName = 'CorporateManager' | 'PelbrookStaff' | 'Student';
export type RoleRecord = RecordOf<`Corvanta.${RoleName}`>;

/** Code outside lets go of each list that it has shown: these stay. */
const sharedList = <N extends EntityName>(name: N) => listOf(name, [], { preventDestroy: true });

/** All that the product's screens know together about one person, or about a visitor. */
export class SharedState {
  /** What the signed-in member is here. */
  currentUser?: RoleRecord;
  /** The member's picture follows them. Only a screen that is about it waits for it; it never fails. */
  memberPicture?: Promise<void>;

  /** A resident's own. On a staff screen those in scope, which the screen replaces; without an id, none is chosen. */
  currentPortfolio = recordOf('Corvanta.Portfolio');
  currentProperty = recordOf('Corvanta.Property');

  readonly currentRegions = sharedList('Corvanta.Region');
  readonly currentPortfolios = sharedList('Corvanta.Portfolio');
  readonly currentProperties = sharedList('Corvanta.Property');
  readonly currentFilteredProperties = sharedList('Corvanta.Property');
  readonly currentSubRegion = sharedList('Corvanta.SubRegion');
  readonly currentPolygon = sharedList('Corvanta.Polygon');
  readonly currentPolygonCoords = sharedList('Corvanta.Coordinate');

  readonly currentEvents = sharedList('Corvanta.Event');
  readonly currentFilteredEvents = sharedList('Corvanta.Event');
  readonly currentFinishedEvents = listOf('Corvanta.Event');
  readonly currentEventSharePostImages = sharedList('Corvanta.EventSharePostImage');
  readonly currentPosts = sharedList('Corvanta.Post');
  readonly currentFilteredPosts = sharedList('Corvanta.Post');

  readonly currentUniversities = sharedList('Corvanta.University');
  specificUniversities = listOf('Corvanta.University');
  readonly currentRoles = sharedList('Corvanta.Role');
  readonly currentPelbrookStaff = sharedList('Corvanta.PelbrookStaff');
  readonly currentCorporateAdmins = sharedList('Corvanta.CorporateManager');
  readonly currentGuardians = sharedList('Corvanta.Guardian');
  readonly currentResidents = sharedList('Corvanta.Student');

  /** The first record holds the texts of the resident's property. */
  readonly alertMessages = sharedList('Corvanta.AlertSettings');
  readonly notifications = new NotificationList();
  /** Those that have not been seen: their number stands on the "Notices" tab. */
  readonly noticeNotifications = new NotificationList();

  /** The portal has no colour of a brand. */
  readonly defaultColour: string | undefined = config.isApp ? brands[config.brandName]?.colour : undefined;
  currentColourClass: string | undefined = config.isApp ? brands[config.brandName]?.class : undefined;

  /** When all of it was last asked for, and which screens have shown it. */
  filledAt = 0;
  readonly visitedScreens = new Set<string>();

  get currentUserType() {
    return this.currentUser?.entity.entityName as RoleName | undefined;
  }

  /** The member behind the current user. */
  get member() {
    return (this.currentUser as AnyRecord | undefined)?.related('member_id') as RecordOf<'Core.Member'> | undefined;
  }

  /** The current user when they are a resident: another role's id would name somebody else. */
  get resident() {
    return this.currentUserType === 'Student' ? (this.currentUser as RecordOf<'Corvanta.Student'>) : undefined;
  }
}

/** Replaced as a whole when the person changes, so an answer that comes late for the former one reaches nobody. Never keep it. */
export let shared: SharedState;

export function initialiseGlobals() {
  shared = new SharedState();
  return shared;
}
