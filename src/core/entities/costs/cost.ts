import { choice, date, entity, number, one, text, whileOffered } from '../../../lib/entity';
import { recordVersion } from '../../record-version';
import { costTypeEnum, unitTypesEnum } from '../../values';

/** A priced entry, which may be attached to any other record. For administrators only. */
export const Cost = entity({
  display: 'name',
  titled: true,
  fields: {
    name: text({ required: true }),
    date: date({ required: true, dayFirst: true }),
    foreign_id: number({ pattern: 'digits', label: 'Foreign Id' }),
    foreign_entity: text(),
    unit: choice(unitTypesEnum, { initial: 'One off', required: true }),
    type: choice(costTypeEnum, { initial: 'Credit', required: true }),
    quantity: number({ initial: 1, pattern: 'digits' }),
    total: number({ required: true, pattern: 'number' }),
    cost_classification_id: one('Core.CostClassification', { far: false, keeps: 'costs belong to it' }),
    currency_id: one('Core.Currency', { required: whileOffered('Core'), keeps: 'costs are in it' }),
    _version: recordVersion,
  },
  local: {},
  admin: {
    columns: ['name', 'date', 'type', 'total', 'currency_id'],
    filters: [],
    expand: ['cost_classification_id', 'currency_id'],
    editCancel: false,
  },
});
