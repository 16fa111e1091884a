import { readdirSync } from 'node:fs';
import { basename, join } from 'node:path';

/** Every file below a folder, in a stable order. */
export function filesBelow(folder: string): string[] {
  return readdirSync(folder, { recursive: true, withFileTypes: true })
    .filter(entry => entry.isFile())
    .map(entry => join(entry.parentPath, entry.name))
    .sort();
}

/** Files by the flat name they ship under; two files with one name stop the build. */
export function byShippedName(files: string[], shippedName: (file: string) => string): Map<string, string> {
  const names = new Map<string, string>();
  for (const file of files) {
    const name = shippedName(basename(file));
    const other = names.get(name);
    if (other) throw new Error(`Two files would ship as ${name}: ${other} and ${file}. Rename one of them.`);
    names.set(name, file);
  }
  return names;
}
