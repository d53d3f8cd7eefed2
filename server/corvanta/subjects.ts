import type { ServerFeature } from '../feature';

/** The product's records lie on no shelves, so the administration is told under which heading each stands. */
export const subjects: ServerFeature['subjects'] = {
  events: ['Corvanta.Attendee', 'Corvanta.Calendar', 'Corvanta.Event', 'Corvanta.EventSharePostImage'],
  logs: ['Corvanta.AuditLog', 'Corvanta.NotificationLog'],
  places: [
    'Corvanta.Coordinate',
    'Corvanta.Polygon',
    'Corvanta.Portfolio',
    'Corvanta.Property',
    'Corvanta.Region',
    'Corvanta.StarrezDatabase',
    'Corvanta.SubRegion',
    'Corvanta.University',
    'Corvanta.UniversityContactDetails',
  ],
  posts: ['Corvanta.AdsPiece', 'Corvanta.Link', 'Corvanta.Post'],
  residents: [
    'Corvanta.AlertConfig',
    'Corvanta.AlertSettings',
    'Corvanta.CheckInForm',
    'Corvanta.CyclicalWelfareResponse',
    'Corvanta.Guardian',
    'Corvanta.Holiday',
    'Corvanta.Student',
  ],
  staff: [
    'Corvanta.Administator',
    'Corvanta.CorporateManager',
    'Corvanta.PelbrookStaff',
    'Corvanta.PropertyManager',
    'Corvanta.Role',
    'Corvanta.Team',
    'Corvanta.TeamMember',
  ],
};
