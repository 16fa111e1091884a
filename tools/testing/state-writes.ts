/*
 * Parses the given files and lists each write to `state` with its file and line, leaving it to the
 * caller to judge them. Every node of the tree is asked which fields it writes, by assignment,
 * delete, ++ or --, or Object.assign.
 */
import {
  isBinaryExpression,
  isCallExpression,
  isDeleteExpression,
  isObjectLiteralExpression,
  isPostfixUnaryExpression,
  isPrefixUnaryExpression,
  isPropertyAssignment,
  isShorthandPropertyAssignment,
  type Node,
} from 'typescript/ast';
import { API } from 'typescript/sync';

export interface StateWrite {
  /** `order`, `offlineMode.active` */
  field: string;
  file: string;
  line: number;
}

/** `state.offlineMode` is often taken out of `state` first. */
const FIELD = /^(?:state\.(\w+(?:\.\w+)?)|(offlineMode\.\w+))/;
/**
 * Must match the whole target of an Object.assign; a group is filled only when that target is
 * offlineMode.
 */
const RECORD = /^(?:state(?:\.(offlineMode))?|(offlineMode))$/;
/**
 * Leaves out comparisons such as === and <=, which also end in =.
 */
const ASSIGNS = /^(?:=|[^=!<>]+=|<<=|>>=|>>>=)$/;

/** Every place in these files that gives a field of `state` another value. */
export function writesToState(files: string[]): StateWrite[] {
  const compiler = new API();
  try {
    return files.flatMap(file => {
      const { sourceFile } = compiler.createSourceFileFromFile(file);
      const writes: StateWrite[] = [];
      const visit = (node: Node): void => {
        for (const field of fieldsWritten(node))
          writes.push({ field, file, line: sourceFile.text.slice(0, node.end).split('\n').length });
        node.forEachChild(visit);
      };
      visit(sourceFile);
      return writes;
    });
  } finally {
    compiler.close();
  }
}

function fieldsWritten(node: Node): string[] {
  if (isBinaryExpression(node) && ASSIGNS.test(node.operatorToken.getText())) return fieldOf(node.left);
  if (isDeleteExpression(node)) return fieldOf(node.expression);
  // The text is checked because `!state.order` is a prefix expression as well.
  if (isPostfixUnaryExpression(node) || isPrefixUnaryExpression(node))
    return /^(\+\+|--)|(\+\+|--)$/.test(node.getText()) ? fieldOf(node.operand) : [];
  if (isCallExpression(node) && node.expression.getText() === 'Object.assign') return fieldsAssigned(node.arguments);
  return [];
}

function fieldOf(target: Node): string[] {
  // Nothing ties the pattern to the end, so `state.order!.status` gives `order.status`, and
  // whatever lies deeper than two names is cut off.
  const [, field, alias] = FIELD.exec(target.getText().replaceAll('!', '')) ?? [];
  return field || alias ? [(field ?? alias)!] : [];
}

/** `Object.assign(state, { order: null })`, a literal inside a condition included. */
function fieldsAssigned([target, ...values]: readonly Node[]): string[] {
  const record = target && RECORD.exec(target.getText());
  if (!record) return [];
  // Keys are named as in a direct write: `{ active: true }` assigned to offlineMode becomes
  // `offlineMode.active`.
  const prefix = record[1] || record[2] ? 'offlineMode.' : '';
  return values.flatMap(literalsIn).flatMap(keysOf).map(key => prefix + key);
}

function literalsIn(node: Node): Node[] {
  if (isObjectLiteralExpression(node)) return [node];
  const found: Node[] = [];
  // Without `void` the length that push returns would stop the search at the first literal.
  node.forEachChild(child => void found.push(...literalsIn(child)));
  return found;
}

function keysOf(literal: Node): string[] {
  if (!isObjectLiteralExpression(literal)) return [];
  return literal.properties.flatMap(property =>
    isPropertyAssignment(property) || isShorthandPropertyAssignment(property) ? [property.name.getText()] : [],
  );
}
