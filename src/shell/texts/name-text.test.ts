/*
 * Runs the name helpers over one table of inputs, with the fallbacks for empty names.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { itemInitials } from '../../shared/catalog/item-names';
import { initials } from '../../shared/texts/initials';
import { landingSlug, titleCase } from './name-text';

test('names become titles, initials and addresses', () => {
  // In the long slug the cut at 80 characters falls right after the hyphen, which then goes too,
  // leaving 79 letters. In "Ñ" the accent is split off and dropped, and the plain letter stays.
  const cases: [(value: unknown) => string, unknown, string][] = [
    [titleCase, 'admin_store', 'Admin Store'],
    [titleCase, null, ''],
    [initials, 'Budi  Santoso Putra', 'BS'],
    [initials, '', 'MP'],
    [initials, undefined, 'MP'],
    [itemInitials, 'nasi goreng spesial ayam', 'NGS'],
    [itemInitials, '  ', 'I'],
    [itemInitials, '牛肉面 (大)', '牛大'],
    [landingSlug, 'Kopi Ñusantara_Jaya!!', 'kopi-nusantara-jaya'],
    [landingSlug, `${'a'.repeat(79)} b`, 'a'.repeat(79)],
    [landingSlug, '!!', ''],
  ];
  for (const [make, value, text] of cases) assert.equal(make(value), text);
});
