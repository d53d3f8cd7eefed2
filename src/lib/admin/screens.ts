import { blank, unlessMissing, type AnyRecord } from '../data';
import { castId, type Entity, type Row } from '../entity';
import { screens, setTitle, type Screens, type TileApplication } from '../shell';
import { FailedView } from '../views';
import './admin.css';
import { Administration, routeUnder, type Hosting } from './administration';
import { extensionOf, type AdminExtension, type FormKind } from './extension';
import { demandFields, withMember } from './form-fields';
import { expandsOf } from './form-layout';
import { OrderScreen } from './order-screen';
import { ownFormAt } from './own-form';
import { RecordForm } from './record-form';
import { ResultList } from './result-list';
import { SearchForm } from './search-form';

/** Forms in place of the generated ones, by the paths under which features offer them. */
export interface CustomViews {
  customCreateView?: unknown;
  customEditView?: unknown;
  rowLinks?: readonly RowLink[];
  [option: string]: unknown;
}

/** A link in each row to a page of the host's own. Its address has ":id" in the place of the record's id. */
export interface RowLink {
  label: string;
  address: string;
}

type Route = (given: { admin: Administration; [part: string]: any }) => unknown; // Each pattern takes other parts.

/** List, search, create, edit and delete for one entity, as the screens of a tile. */
export async function administrationOf(entity: Entity, custom: CustomViews = {}): Promise<Screens> {
  const extension = await extensionOf(entity);
  const links = custom.rowLinks?.map(({ label, address }) => ({
    label,
    href: ({ id }: AnyRecord) => address.replace(':id', String(id)),
  }));
  return screensOf(entity, links ? { ...extension, rowCommands: [...(extension.rowCommands ?? []), ...links] } : extension, custom);
}

/** The administration for a host that adds these screens to its own. The host's route "" is where Back leads. */
export const hostedAdministration = (entity: Entity, hosting: Hosting, extension: AdminExtension<any>) =>
  screensOf(entity, extension, {}, hosting); // The extension knows its own record.

function screensOf(entity: Entity, extension: AdminExtension, custom: CustomViews, hosting?: Hosting) {
  const { list, ordering, only = ['create', 'edit'] } = entity.admin || {};
  const create: Route = ({ admin }) => formFor(admin, withMember(newRecord(admin, hosting?.values)), 'create', custom.customCreateView);
  const further = Object.entries(extension.routes ?? {}).map(([pattern, show]): [string, Route] => [
    pattern,
    ({ admin, ...parts }) => show(admin, parts),
  ]);

  const routes: { [pattern: string]: Route } = {
    '': list === false ? create : showList,
    search: showSearch,
    ...(only.includes('create') && { create }),
    ...(only.includes('create') &&
      entity.isMemberBacked && { promote: ({ admin }) => formFor(admin, newRecord(admin, { member_id: null }), 'promote') }),
    ...(only.includes('edit') && { 'edit/:id': ({ admin, id }) => showEdit(admin, id, custom.customEditView) }),
    ...(ordering && { order: showOrder }),
    ...Object.fromEntries(further),
  };
  return screens({
    needs: { admin: (tile: TileApplication) => new Administration(entity, tile, extension, hosting) },
    start: ({ admin }) => admin.start(),
    stop: ({ admin }) => admin.stop(),
    // Made from the definition, so the compiler cannot know the patterns.
    routes: Object.fromEntries(Object.entries(routes).map(([pattern, show]) => [routeUnder(hosting, pattern), show])) as {},
  });
}

function showList({ admin }: { admin: Administration }) {
  setTitle(admin.texts.plural);
  void admin.load();
  return new ResultList({ admin, collection: admin.list });
}

function showSearch({ admin }: { admin: Administration }) {
  if (admin.hasList && !admin.hasFilters) return showList({ admin });
  setTitle(admin.searchTitle);
  if (!admin.hasList) void admin.load();
  return new SearchForm({ admin });
}

function showOrder({ admin }: { admin: Administration }) {
  setTitle(admin.texts.order);
  return new OrderScreen({ admin });
}

/** A new record. Its lists are sent even when nothing was chosen, unless no form may show them. */
function newRecord({ entity, expands, relations, settings: { formExpand = [] } }: Administration, values?: Row) {
  const isSent = (key: string) => entity.fields[key]?.kind === 'many' && entity.fields[key].control !== false;
  const lists = [...expands, ...relations, ...formExpand].filter(isSent);
  return blank.record(entity, { ...Object.fromEntries(lists.map(key => [key, []])), ...values });
}

async function showEdit(admin: Administration, id: string, customPath?: unknown) {
  const { entity, extension, texts } = admin;
  const record = blank.record(entity, { id: castId(id) });
  const { formExpand = [...admin.expands, ...expandsOf(entity)] } = admin.settings;
  const expand = [...new Set([...formExpand, ...(extension.expand ?? [])])];
  // Without an id the server would be asked for any record that matches.
  const isThere = record.id && (await record.fetch({ expand }).catch(unlessMissing));
  if (isThere) return formFor(admin, record, 'edit', customPath);
  return new FailedView({ text: texts.missing, back: () => admin.showList() });
}

async function formFor(admin: Administration, model: AnyRecord, kind: FormKind, customPath?: unknown) {
  const options = { model, label: admin.texts[kind], layoutId: admin.entity.prefix };
  demandFields(model);
  await admin.extension.beforeForm?.(model, kind);
  setTitle(options.label);
  const own = await ownFormAt(
    customPath,
    kind,
    { ...options, vent: admin.tile },
    {
      async save() {
        const { route } = admin.tile;
        await admin.save(model, kind);
        if (admin.tile.route === route) admin.afterSave(model, kind);
      },
      cancel: () => admin.showList(),
    },
  );
  return own ?? new RecordForm({ ...options, admin, kind });
}
