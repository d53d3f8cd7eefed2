/*
 * Holds fixed lists of choices, each a stored value with a label derived from it: 'private' gives
 * the option 'Private'. Rewording a value therefore changes what is stored, not just what is
 * shown.
 */
import { upperCaseFirst } from '../lib/text';

/** `value` is what is stored, `option` what a form shows. */
const choices = <const Value extends string>(...values: Value[]) => values.map(value => ({ value, option: upperCaseFirst(value) }));

/**
 * The pure mark lets a bundler drop a list that nothing imports, although a call makes it.
 */
export const chatChannelTypeEnum = /* @__PURE__ */ choices('private', 'public', 'direct');
export const costTypeEnum = /* @__PURE__ */ choices('Credit', 'Debit');
export const dataFieldTypeEnum = /* @__PURE__ */ choices('string', 'numeric', 'boolean');
export const occurrenceStatusEnum = /* @__PURE__ */ choices('created', 'completed', 'cancelled');
export const recurringTypes = /* @__PURE__ */ choices('daily', 'weekly', 'monthly', 'yearly');
export const timeTypesEnum = /* @__PURE__ */ choices('minutes', 'hours', 'days', 'weeks');
export const unitTypesEnum = /* @__PURE__ */ choices('One off', 'Weekly', 'Monthly', 'Daily', 'Quarterly', 'Semi Annually', 'Annually');
export const workflowApprovalTimeActionEnum = /* @__PURE__ */ choices('remind', 'approve', 'reject');
