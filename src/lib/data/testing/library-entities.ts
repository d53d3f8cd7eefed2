/*
 * Declares five small entities for the tests, with owned and shared relations between them. They
 * point at each other by name, as in 'Library.Book', so the order of the exports does not matter.
 */
import { date, entity, flag, many, number, one, secret, text } from '../../entity';

export const Author = entity({
  display: 'name',
  fields: { name: text({ required: true }), password: secret(), books: many('Library.Book', { filter: 'title_id' }) },
});

/**
 * Of its two lists only `chapters` is owned: before a save, stored records that newly joined it
 * are read from the server, which is not done for `shelfs`.
 */
export const Book = entity({
  display: 'title',
  fields: {
    title: text({ required: true }),
    published: date({ dayFirst: true }),
    is_lent: flag({ initial: 0 }),
    loans: number({ computed: true }),
    author_id: one('Library.Author'),
    shelfs: many('Library.Shelf'),
    label_id: one('Library.Label', { owned: true, far: false }),
    chapters: many('Library.Chapter', { owned: true }),
  },
});

export const Chapter = entity({ fields: { heading: text({ required: true }), book_id: one('Library.Book', { required: true }) } });
export const Label = entity({ fields: { colour: text() } });
export const Shelf = entity({ display: 'name', fields: { name: text() } });
