/*
 * Lists the pages of the site as a visitor sees them and the admin's tools that build them. Two of
 * the visitor's rows open a menu over the home page, whose "Welcome home" is awaited in both.
 */
import type { Page } from '@playwright/test';
import type { Screen } from '../screen';

/**
 * The name must fit as a whole, so "Menu" does not press a button with a longer name; of several
 * that fit, the first is taken.
 */
const press = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).first().click();

export default [
  { name: 'the home page of the site', as: null, portal: '/', shows: 'Welcome home', open: page => press(page, 'More under Contact') },
  { name: 'a page with pictures, a table and a sheet', as: null, portal: '/rooms', onPhone: true, shows: 'Twin share' },
  { name: 'the folded menu', as: null, portal: '/', onPhone: true, shows: 'Welcome home', open: page => press(page, 'Menu') },
  { name: 'the menu builder', as: 'admin', portal: '/menus', shows: 'Write to reception', open: page => press(page, 'Configure') },
  { name: 'the ordering screen', as: 'admin', portal: '/admin/core_supermenu_link#order', shows: 'Staff portal' },
  {
    name: 'builders in the page editor',
    as: 'admin',
    portal: '/admin/pages',
    shows: 'Come and look around',
    // The editor is reached through the list of pages, by the page's name and not by an id.
    open: page => page.getByRole('link', { name: 'Rooms' }).click(),
  },
] satisfies Screen[];
