import { hostedAdministration } from '../../../lib/admin';
import { entityOf, type Id } from '../../../lib/entity';
import type { Document } from '../../../lib/documents/versions';
import '../../late';
import extension from './extension';

export interface DocumentsAdminOptions {
  /** The kind of record whose documents are listed and made. */
  entity: string;
  /** The plugin that a new icon belongs to. */
  plugin_id?: Id;
}

/** The administration of the documents of one kind of record, under the route "documents" of a host. */
export function documentsAdministration({ entity, plugin_id }: DocumentsAdminOptions) {
  const documents = entityOf('Core.Document');
  const admin = { ...documents.admin, columns: ['name'], filters: [], editCancel: undefined };
  const fields = { ...documents.fields, auto_response_email: { ...documents.fields.auto_response_email!, on: undefined } };
  return hostedAdministration(
    { ...documents, admin, fields },
    { root: 'documents', values: { entity_name: entity } },
    {
      ...extension,
      fields: (document: Document) => ({ ...extension.fields(document), entity_name: { control: 'HiddenField' } }),
      beforeSave(document: Document) {
        const icon = document.related('icon');
        if (icon?.isNew() && plugin_id) icon.set({ plugin_id });
      },
    },
  );
}
