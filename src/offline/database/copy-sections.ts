import type { LocalCopyHeader } from '../../bridge/bridge-records';
import { type Row, writeSection } from '../../shared/local-changes';
import type { OfflineSnapshot, PosData } from '../../shared/records';

/** An outlet copy without its lists, and the rows of each list under the path that leads to it. */
export interface SectionedCopy {
  header: LocalCopyHeader;
  sections: Record<string, unknown[]>;
}

const UNSAFE_NAMES = ['__proto__', 'constructor', 'prototype'];

export function splitCopy({ posData, ...rest }: OfflineSnapshot): SectionedCopy {
  const sections: SectionedCopy['sections'] = {};
  const members = Object.entries(posData).map(([name, value]) => {
    const path = name === 'offlineViews' ? 'views' : `data.${name}`;
    return [name, withoutLists(value, path, sections)] as const;
  });
  return { header: { ...rest, posData: recordOf(members), _local_parts_format: 2 }, sections };
}

/** Hands the lists over to the sections. They are lists of their own, as somebody may go on selling meanwhile. */
function withoutLists(value: unknown, path: string, sections: SectionedCopy['sections']): unknown {
  if (Array.isArray(value)) {
    sections[path] = [...value];
    return undefined;
  }
  if (typeof value !== 'object' || value === null) return value;
  return recordOf(
    Object.entries(value).map(([name, member]) => [name, withoutLists(member, `${path}.${encoded(name)}`, sections)]),
  );
}

function recordOf(members: (readonly [name: string, value: unknown])[]): object {
  return Object.fromEntries(members.filter(([, value]) => value !== undefined));
}

function encoded(name: string): string {
  return encodeURIComponent(name).replaceAll('.', '%2E');
}

/** Puts the rows of a section back to where they came from. */
export function placeSection(data: PosData, section: string, rows: unknown[]): void {
  const [place, ...words] = section.split('.');
  const path = [...(place === 'views' ? ['offlineViews'] : []), ...words.map(decodeURIComponent)];
  const name = path.pop();
  if (!name || [...path, name].some(word => UNSAFE_NAMES.includes(word))) throw new Error('Invalid local data path');
  let holder = data as unknown as Row;
  for (const word of path) holder = memberOf(holder, word);
  holder[name] = rows;
}

function memberOf(holder: Row, name: string): Row {
  if (!Object.hasOwn(holder, name) || !holder[name]) holder[name] = {};
  return holder[name] as Row;
}

/** The same for copies of earlier versions, in which a saved view was a section of one row. */
export function placeWholeMember(data: PosData, section: string, rows: unknown[]): void {
  writeSection(data, section, section.startsWith('data.') ? rows : rows[0]);
}
