import { findEntity, type EntityName } from '../../../src/lib/entity';
import type { Seed } from '../../seed/seed';

const staffPages = [
  { name: 'Portfolios', slug: 'portfolio-menu', show: 1 },
  { name: 'Residents', slug: 'residents', tile: 'ResidentsTile' },
  { name: 'Posts', slug: 'posts', tile: 'MainPostsTile' },
  { name: 'Events', slug: 'events', tile: 'MainEventsTile' },
  { name: 'Universities', slug: 'universities', tile: 'UniversityListTile' },
  { name: 'Corporate portal', slug: 'corporate', tile: 'CorpPortalTile', security_scheme: 'corporate' },
  { name: 'My account', slug: 'account', tile: 'AccountSettingTile', security_scheme: 'members' },
];

export function seedPages(seed: Seed) {
  const layout = seed.save('Core.Layout', { name: 'Staff portal', description: 'The main navigation around the page' });
  const area = seed.save('Core.ContentArea', { name: layout.name, layout_id: layout.id });
  seed.place(area.id, [{ tile: 'Corvanta.MainNavTile', row: 1 }]);
  for (const { tile, ...page } of staffPages) {
    const tiles = findEntity(`Corvanta.${tile}`) ? [{ tile: `Corvanta.${tile}` as EntityName }] : [];
    seed.page({ show: 0, security_scheme: 'staff', layout_id: layout.id, ...page }, tiles);
  }
  seed.page({ name: 'Confirmation', slug: 'confirmation', show: 0 }, [{ tile: 'Corvanta.ConfirmationTile' }]);
}
