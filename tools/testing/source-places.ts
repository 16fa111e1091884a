/*
 * Finds places in bundles within a text and looks each up in the source map beside its bundle,
 * keeping the maps it has read.
 */
import { existsSync, readFileSync } from 'node:fs';
import { SourceMap, type SourceMapPayload } from 'node:module';
import { dirname, join, relative } from 'node:path';

const PLACE_IN_BUNDLE = /(?:file:\/\/)?([^\s():]*\/?build\/[^\s():]+\.mjs):(\d+):(\d+)/g;
const maps = new Map<string, SourceMap | undefined>();

/** The text with places in the sources, where it named places in the bundles of the tests. */
export function nameSourcePlaces(text: string): string {
  return text.replace(PLACE_IN_BUNDLE, (place, bundle: string, line: string, column: string) => {
    // The map counts from 0 and the text from 1: 1:1 is looked up as 0, 0, and a found 4, 0 is
    // written as 5:1.
    const found = mapOf(bundle)?.findEntry(Number(line) - 1, Number(column) - 1);
    if (!found || !('originalSource' in found)) return place;
    const source = relative('.', join(dirname(bundle), found.originalSource));
    return `${source}:${found.originalLine + 1}:${found.originalColumn + 1}`;
  });
}

function mapOf(bundle: string): SourceMap | undefined {
  const file = `${bundle}.map`;
  // A missing map is not remembered, so one written later is still found.
  if (!maps.has(file) && existsSync(file))
    maps.set(file, new SourceMap(JSON.parse(readFileSync(file, 'utf8')) as SourceMapPayload));
  return maps.get(file);
}
