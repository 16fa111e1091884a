/*
 * Prepares the Indonesian table from its main list, the lists of single pages, which form feeds
 * separate within one file, and those of the screens.
 */
import { publishedTexts } from './prepared-texts';
import indonesian from './texts/indonesian.tsv';
import pages from './texts/pages/all.tsv';
import floor from './texts/screens/floor.tsv';
import members from './texts/screens/members.tsv';
import orders from './texts/screens/orders.tsv';
import payments from './texts/screens/payments.tsv';
import selling from './texts/screens/selling.tsv';
import shifts from './texts/screens/shifts.tsv';
import ticket from './texts/screens/ticket.tsv';

/** What guests read, and what cashiers read all day. */
const screens = [...pages.split('\f'), selling, ticket, payments, orders, floor, shifts, members];

/**
 * The dictionary test expects the same 1786 texts in the published table.
 */
export const { id } = publishedTexts(['id'], 1786, [indonesian, ...screens]);
