import { entityOf, mirrorOf, type EntityName } from '../../src/lib/entity';
import type { Row } from '../database';
import { insertPair, insertRow, pairsOf, updateRow } from '../records';
import type { Server } from '../server';

/** Beside `tile` and `settings`: the fields of its page tile, such as `row` and `column`. */
export interface PlacedTile extends Row {
  tile: EntityName;
  settings?: Row;
  /** The tiles in a builder. */
  inside?: readonly PlacedTile[];
}

export const seededLogins = (server: Server) => {
  server.database.script('CREATE TABLE IF NOT EXISTS seeded_logins (email TEXT, role TEXT)');
  return server.database.all('SELECT email, role FROM seeded_logins');
};

/** Fills an empty site, all of it or nothing, and asks for a password's hash only then. Answers whether it was empty. */
export function seedOnce(server: Server, passwordHash: () => string, features = server.features) {
  if (seededLogins(server).length) return false;
  const seed = new Seed(server, passwordHash());
  server.database.transaction(() => features.forEach(feature => feature.seed?.(seed)));
  return true;
}

/** What features fill the site with. */
export class Seed {
  constructor(
    readonly server: Server,
    /** Hashing takes long on purpose, so all seeded logins share one hash. */
    private readonly passwordHash: string,
  ) {}

  get database() {
    return this.server.database;
  }

  /** As an administrator would: through the rules and hooks, with parts. */
  save(name: EntityName, values: Row, id?: number) {
    return this.server.records(name).save(values, id);
  }

  /** For thousands of rows: values in their stored form, past rules and hooks. Lists of ids are tied. Answers the id. */
  insert(name: EntityName, values: Row) {
    const entity = entityOf(name);
    const id = insertRow(this.database, entity, values);
    for (const relation of entity.relations) {
      const { key, field } = relation;
      if (!values[key]) continue;
      const [pairs, mirror] = [pairsOf(entity, key), mirrorOf(relation)];
      if (mirror) updateRow(this.database, entityOf(field.to), values[key], { [mirror]: id });
      for (const other of field.kind === 'many' ? values[key] : []) {
        if (pairs.place === 'between') insertPair(this.database, pairs, id, other);
        else if (pairs.place === 'through') this.insert(field.through!, { [pairs.own]: id, [pairs.other]: other });
        else updateRow(this.database, entityOf(field.to), other, { [pairs.own]: id });
      }
    }
    return id;
  }

  /** A member who can sign in with the seeded password. With a `role`, the login is named on the console. */
  login(person: Row & { email: string }, { role, ...account }: Row & { role?: string } = {}) {
    const member = this.insert('Core.Member', person);
    const usual = { email: person.email, password: this.passwordHash, active: person.active ?? 1, accepted_eula: 1 };
    const user = this.insert('Core.User', { ...usual, member_id: member, ...account });
    if (role) this.database.run('INSERT INTO seeded_logins VALUES (?, ?)', [person.email, role]);
    return { user, member };
  }

  /** Answers the id of its record. */
  image(name: string, content: string | Buffer): number {
    return this.save('Core.Image', { name, alt: name, data: `data:;base64,${Buffer.from(content).toString('base64')}` }).id;
  }

  /** Unless `show` is 0, the page joins the public site: it has the site's layout, and a link in the site's menu. */
  page(values: Row & { name: string; slug: string }, tiles: readonly PlacedTile[] = []): number {
    const menu = values.show === 0 ? undefined : this.siteMenu();
    const layout = menu && { layout_id: this.server.records('Core.Layout').first({ sort: 'id' })?.id };
    const { id, content_area_id } = this.save('Core.Page', { ...layout, ...values });
    this.place(content_area_id, tiles);
    if (menu) {
      const link = { text: values.name, url: `/${values.slug}`, page_id: id };
      this.save('Core.SupermenuTile', { _supermenu_links: [...menu._supermenu_links, link] }, menu.id);
    }
    return id;
  }

  /** The links of the site's bar, as soon as its layout has been seeded. */
  private siteMenu() {
    return this.server.records('Core.SupermenuTile').first({ sort: 'id', expand: 'supermenu_links' });
  }

  place(content_area_id: number, tiles: readonly PlacedTile[], parent_id?: number) {
    for (const { tile, settings, inside = [], ...place } of tiles) {
      const box = entityOf(tile).question ? {} : { padding: 0 }; // As the editor places them.
      const { page_tile_id } = this.save(tile, { ...settings, _page_tile_id: { ...box, content_area_id, parent_id, ...place } });
      this.place(content_area_id, inside, page_tile_id);
    }
  }
}
