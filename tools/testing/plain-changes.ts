import { readFileSync } from 'node:fs';
import { isCallExpression, isVariableDeclaration, type Node } from 'typescript/ast';
import { API } from 'typescript/sync';
import { filesBelow } from '../build/source-files';

/** The table of what may wait on a tablet. */
const RULES = 'src/offline/changes/change-rules.ts';
/** They send by the right way already: the bill's split is handed one that does. */
const SENDERS = ['src/shell/request/send-change.ts', 'src/register/checkout/split/split-request.ts'];

/** Changes that may wait on a tablet, but leave without anybody who looks for them when no answer comes. */
export function breachesOfSending(): string[] {
  const files = filesBelow('src').filter(
    file => file.endsWith('.ts') && !file.endsWith('.test.ts') && !SENDERS.includes(file),
  );
  return plainChanges(files).map(place => `${place}: send a change that may wait with save() or sendChange()`);
}

interface WaitingChange {
  method: string;
  /** `/api/orders/:id` */
  path: string;
}

/** Every place where `api` sends such a change. */
export function plainChanges(files: string[]): string[] {
  const waiting = [...readFileSync(RULES, 'utf8').matchAll(/rule\('(?<method>\w+)', '(?<path>[^']+)'/g)].map(
    ({ groups }) => groups as unknown as WaitingChange,
  );
  if (!waiting.length) throw new Error(`${RULES} names no change that may wait.`);
  const compiler = new API();
  try {
    return files.flatMap(file => {
      const source = readFileSync(file, 'utf8');
      if (!/\bapi[<(]/.test(source) || !/\bmethod\b/.test(source)) return [];
      const { sourceFile } = compiler.createSourceFileFromFile(file);
      const places: string[] = [];
      const values = new Map<string, string>();
      const meant = (text = '') => values.get(text) ?? text;
      const visit = (node: Node): void => {
        if (isVariableDeclaration(node) && node.initializer)
          values.set(node.name.getText(), node.initializer.getText());
        if (isCallExpression(node) && /(?:^|\.)api$/.test(node.expression.getText())) {
          const [address, options] = node.arguments.map(argument => meant(argument.getText()));
          if (options && waiting.some(change => isSent(change, address!, options)))
            places.push(`${file}:${sourceFile.text.slice(0, node.getStart()).split('\n').length}`);
        }
        node.forEachChild(visit);
      };
      visit(sourceFile);
      return places;
    });
  } finally {
    compiler.close();
  }
}

/** Nothing waits that always says that it may not. */
function isSent({ method, path }: WaitingChange, address: string, options: string): boolean {
  const always = options.replace(/\.\.\.\([^{}]*&& \{[^}]*\}\)/g, '');
  const named = /\bmethod\b(?:: '(\w+)')?/.exec(always);
  if (!named || (named[1] ?? method) !== method || /\b(?:offlineReplay|noLiveWriteQueue)\b/.test(always)) return false;
  const parts = address
    .slice(1, -1)
    .replace(/\?.*/, '')
    .replace(/\$\{[^}]*\}/g, '*')
    .split('/');
  const wanted = path.split('/');
  return parts.length === wanted.length && wanted.every((part, index) => part === parts[index] || parts[index] === '*');
}
