import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { filesBelow } from '../build/source-files';

/** Whoever changes a file in a circle has to know all of it. */
const AT_MOST = 30;

/** The files that each file imports. */
type Imports = Map<string, string[]>;

export function breachesOfCircles(): string[] {
  const files = filesBelow('src').filter(file => file.endsWith('.ts'));
  const known = new Set(files);
  const importsOf = (file: string) =>
    importsIn(readFileSync(file, 'utf8')).flatMap(path => {
      const found = join(file, '..', path);
      return [`${found}.ts`, join(found, 'index.ts')].filter(name => known.has(name));
    });
  return largeCircles(new Map(files.map(file => [file, importsOf(file)])), AT_MOST);
}

/** The project's own files that this source needs to run: types alone tie nothing. */
export function importsIn(source: string): string[] {
  const imports = source.matchAll(/^(?:import|export) (?!type\b)(?:(?:[\w*, ]|\{[^}]*\})+ from )?'(\.[^']+)'/gm);
  return [...imports].map(([, path]) => path!);
}

/** Each circle with more files, and the way round that ties most of it together. */
export function largeCircles(imports: Imports, atMost: number): string[] {
  return circlesOf(imports)
    .filter(({ length }) => length > atMost)
    .map(circle => {
      const way = tightestWay(circle, imports).join(' → ');
      return `${circle.length} files import each other in a circle, and no more than ${atMost} may. Cut this way round: ${way}`;
    });
}

/** Of the imports without which the circle falls apart most, the one with the shortest way back. */
function tightestWay(circle: string[], imports: Imports): string[] {
  const inside = new Map(circle.map(file => [file, imports.get(file)!.filter(other => circle.includes(other))]));
  const ways = [...inside].flatMap(([file, others]) =>
    others.map(other => {
      const without = new Map(inside).set(
        file,
        others.filter(one => one !== other),
      );
      const rest = Math.max(...circlesOf(without).map(({ length }) => length));
      return { rest, way: [file, ...shortestWay(other, file, inside)] };
    }),
  );
  return ways.reduce((best, one) => ((one.rest - best.rest || one.way.length - best.way.length) < 0 ? one : best)).way;
}

function shortestWay(from: string, to: string, imports: Imports): string[] {
  const ways = new Map([[from, [from]]]);
  for (const [file, way] of ways) {
    if (file === to) return way;
    for (const next of imports.get(file)!) if (!ways.has(next)) ways.set(next, [...way, next]);
  }
  return [];
}

/** Files that all lead to each other; one that is in no circle stands alone. */
function circlesOf(imports: Imports): string[][] {
  const circles: string[][] = [];
  const places = new Map<string, number>();
  const open: string[] = [];
  /** The first open file that this one leads back to. */
  const visit = (file: string): number => {
    const own = places.size;
    places.set(file, own);
    open.push(file);
    const first = Math.min(own, ...imports.get(file)!.map(next => places.get(next) ?? visit(next)));
    if (first === own) {
      const circle = open.splice(open.lastIndexOf(file));
      for (const closed of circle) places.set(closed, Number.POSITIVE_INFINITY);
      circles.push(circle);
    }
    return first;
  };
  for (const file of imports.keys()) if (!places.has(file)) visit(file);
  return circles;
}
