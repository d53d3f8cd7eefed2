import { pluralOf, type Entity } from '../entity';
import type { FormKind } from './extension';

/** All that an administration says, from its entity's names. */
export function textsOf(entity: Entity) {
  const { label, entityName } = entity;
  const plural = pluralOf(entity);
  return {
    plural,
    search: `Search ${plural}`,
    create: `Create ${label}`,
    promote: `Promote to ${label}`,
    edit: `Edit ${label}`,
    order: `Order ${plural}`,
    save: `Save ${entityName}`,
    saved: `The ${label.toLowerCase()} has been saved.`,
    missing: `This ${label.toLowerCase()} is not there. It may have been deleted.`,
    deleteTitle: `Delete ${entityName}?`,
    deleteOne: `Are you sure you want to delete this ${label}?`,
    deleteWhole: `Are you sure you want to delete this ${label} and everything entered for it?`,
    deleteOneLogin: 'Would you like to delete the login credentials for this user also?',
    deletedOne: `The ${label.toLowerCase()} has been deleted.`,
    deleteSeveralButton: `Delete ${label}(s)`,
    deleteSeveral: `Are you sure you want to delete this ${label}(s)?`,
    deleteSeveralLogins: 'Would you like to delete the login credentials for these users also?',
    deletedSeveral: `${label}/s deleted`,
    noneTicked: `Please select at least one ${label}`,
    remove: `Are you sure you want to remove this ${label}?`,
    tip: (field: string) => `The ${field} for your ${label.toLowerCase()}`,
  };
}

/** The name of a form in its events and classes. The one that promotes a person goes by "create". */
const formNameOf = (kind: FormKind) => (kind === 'promote' ? 'create' : kind);

/** The events on the tile's own bus, on the forms, and (`deleted`) on the application's. */
export const eventsOf = ({ entityName, featureName, snakeName }: Entity) => ({
  search: `trigger:search${entityName}Event`,
  showList: `trigger:showList${entityName}`,
  create: `trigger:create${entityName}Event`,
  promote: `trigger:promote${entityName}Event`,
  order: `trigger:order${entityName}Event`,
  showEdit: `trigger:showEdit${entityName}`,
  delete: `trigger:delete${entityName}`,
  deleteMultiple: `trigger:delete${entityName}Multiple`,
  ofForm: (kind: FormKind, button: 'Submit' | 'Cancel') => `trigger:${formNameOf(kind)}${entityName}Event${button}`,
  deleted: `${featureName.toLowerCase()}:delete:${snakeName}:success` as const,
});

/** A class that site styles can hold on to, such as "veska-corvanta-sub_region-edit-name". */
export const classOf = ({ featureName, snakeName }: Entity, ...parts: string[]) =>
  ['veska', featureName.toLowerCase(), snakeName, ...parts].join('-');

/** Fields whose class has another name than their key. */
const namesInClasses: { [key: string]: string } = { is_active: 'is-active', confirm_password: 'confirm-password' };

/** The class of a field in a form or in a row. */
export function fieldClassOf(entity: Entity, place: FormKind | 'table', key: string) {
  const name = key === 'member_id' && entity.isMemberBacked ? 'member' : (namesInClasses[key] ?? key);
  return classOf(entity, place === 'table' ? place : formNameOf(place), name);
}

declare module '../data/bus' {
  interface BusEvents {
    [deleted: `${string}:delete:${string}:success`]: [];
  }
}
