import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { filesBelow } from '../build/source-files';
import { importsIn } from './import-circles';

/** Operations that a subsystem offers the others, although none of them asks for it. */
export function breachesOfDoors(): string[] {
  const files = filesBelow('src').filter(file => file.endsWith('.ts') && !/\.(test|fixture)\.ts$/.test(file));
  const asked = files.map(file => ({ file, names: namesAsked(readFileSync(file, 'utf8')) }));
  const doors = readFileSync('src/subsystems.ts', 'utf8').matchAll(/typeof import\('\.\/([^']+)'\)/g);
  return [...doors].flatMap(([, folder]) => {
    const index = `src/${folder}/index.ts`;
    const outside = asked.filter(({ file }) => !file.startsWith(`src/${folder}/`));
    return operationsIn(readFileSync(index, 'utf8'))
      .filter(name => !outside.some(({ names }) => names.has(name)))
      .map(name => `${index}: nobody outside asks for ${name}; a test takes it from its own file`);
  });
}

/** It opens the doors. */
const CONNECTS = 'src/shell/connect-subsystems.ts';

/** Files that take a value from inside another subsystem of the main page, past its door. */
export function breachesPastDoors(): string[] {
  const files = filesBelow('src').filter(file => file.endsWith('.ts') && !/\.(test|fixture)\.ts$/.test(file));
  return files
    .filter(file => file !== CONNECTS)
    .flatMap(file => importsPastDoors(file, readFileSync(file, 'utf8')))
    .map(({ file, path }) => `${file}: ${path} is inside another subsystem; src/subsystems.ts has its door`);
}

export function importsPastDoors(file: string, source: string): { file: string; path: string }[] {
  const own = subsystemOf(file);
  return importsIn(source)
    .filter(path => ![own, undefined].includes(subsystemOf(join(file, '..', path))))
    .map(path => ({ file, path }));
}

/** The register's folders are one, as are the operators' pages. What everything stands on belongs to none. */
function subsystemOf(file: string): string | undefined {
  const [, folder] =
    /^src\/(backoffice\/\w+|register|offline|print|devices|orders|bridge|consoles|migration)\b/.exec(file) ?? [];
  return folder === 'migration' ? 'consoles' : folder;
}

/** What this source takes of any object: `ticket.refreshCart`, or `const { refreshCart } = ticket`. */
export function namesAsked(source: string): Set<string> {
  const taken = [...source.matchAll(/\.(\w+)|\{([^{}]*)\} = \w/g)];
  return new Set(taken.flatMap(([, name, several]) => (name ? [name] : (several!.match(/\w+/g) ?? []))));
}

/** What an index hands on by name, apart from types. */
export function operationsIn(index: string): string[] {
  return [...index.matchAll(/^export \{([^}]*)\}/gm)].flatMap(([, names]) =>
    names!.split(',').flatMap(name => /^(?!type )(?:\w+ as )?(\w+)$/.exec(name.trim())?.[1] ?? []),
  );
}
