import { readFileSync } from 'node:fs';
import { filesBelow } from '../build/source-files';
import type { FoundText } from './found-text';
import { VALUE } from './source-texts';

/** Where the sandbox refuses what a guest asks for, in the words of the real service. */
const FILES =
  /^sandbox\/service\/(families\/(customer\/|loyalty\/member-rules)|live\/guest-bill|(blocked-contacts|member-(book|visits)|one-time-codes|redeemed-codes|reservations|sale-limits)\.)/;
const SENTENCE = /(['`])([A-Z$](?:\\.|(?!\1).)* (?:\\.|(?!\1).)*\.)\1/g;

/** It makes a sentence of what it is given. */
const NOT_FOUND = /notFound\('([^']+)'\)/g;

/** What stands in a letter has translations there. */
const MAIL = /[^$]\{/;

/** The sentences with which the service answers on guests' pages. */
export function answersToGuests(): FoundText[] {
  const files = filesBelow('sandbox/service').filter(file => FILES.test(file) && !file.endsWith('.test.ts'));
  return files.flatMap(file => {
    const source = readFileSync(file, 'utf8');
    const sentences = [...source.matchAll(SENTENCE)]
      .filter(([sentence]) => !MAIL.test(sentence))
      .map(([, , sentence]) => sentence!.replace(/\$\{[^}]*\}/g, VALUE).replaceAll("\\'", "'"));
    const missing = [...source.matchAll(NOT_FOUND)].map(([, what]) => `${what} was not found.`);
    // They are shown there.
    return [...sentences, ...missing].map(text => ({ text, place: `src/customer/ (${file})` }));
  });
}
