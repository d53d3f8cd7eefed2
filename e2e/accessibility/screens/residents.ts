/*
 * Names the resident screens to be checked, as plain data: who is signed in, which portal address
 * to go to, what to press first where a screen needs it, and a text that marks it as shown.
 */
import { pressing, type Screen } from '../screen';

/**
 * Shared start of the addresses that belong to property 1; entries such as /residents/add stand
 * outside it.
 */
const house = '/residents/pelbrook-staff/property/1';

export default [
  { name: 'the list', as: 'staff', portal: `${house}/residents`, shows: 'Showing' },
  { name: 'the list on a phone', as: 'staff', portal: `${house}/residents`, onPhone: true, shows: 'Showing' },
  { name: 'an open row', as: 'staff', portal: `${house}/residents`, open: pressing(/^More/), shows: 'Date of birth' },
  { name: 'the filter', as: 'corporate', portal: '/residents', open: pressing('Filter'), shows: 'Over 18' },
  { name: 'the export', as: 'staff', portal: '/residents', open: pressing('Export CSV'), shows: 'Export which property?' },
  { name: 'registration', as: 'staff', portal: `${house}/registration`, shows: 'Showing' },
  { name: 'signing in', as: 'staff', portal: `${house}/sign-in`, shows: 'Showing' },
  { name: 'guardians', as: 'staff', portal: `${house}/guardians`, shows: '@example' },
  { name: 'import', as: 'staff', portal: `${house}/import`, shows: 'Example Email' },
  { name: 'a new resident', as: 'staff', portal: '/residents/add', shows: 'Date of birth' },
] satisfies Screen[];
