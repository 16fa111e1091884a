import { readFileSync } from 'node:fs';
import { filesBelow } from '../build/source-files';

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
