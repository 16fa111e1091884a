/*
 * Collects the English words that stand in the sources, each with its file or line, so that
 * missing translations can be looked up. HTML pages and html templates are put into an element and
 * read by pageTexts; the other strings of scripts are found by walking the syntax tree and judged
 * by their form. VALUE stays in the results where the program fills something in, for callers to
 * split or replace. Files that match NOT_FOR_LISTS are left out of this, and stringsBesideLists
 * hands over their raw strings instead.
 */
import { readFileSync } from 'node:fs';
import { Window } from 'happy-dom';
import {
  isArrayLiteralExpression,
  isBinaryExpression,
  isCallExpression,
  isConditionalExpression,
  isImportDeclaration,
  isInterfaceDeclaration,
  isLiteralTypeNode,
  isObjectLiteralExpression,
  isPropertyAssignment,
  isStringLiteral,
  isTaggedTemplateExpression,
  isTemplateExpression,
  type Node,
  type StringLiteral,
  type TaggedTemplateExpression,
  type TemplateLiteral,
} from 'typescript/ast';
import { API } from 'typescript/sync';
import { filesBelow } from '../build/source-files';
import type { FoundText } from './found-text';
import { pageTexts } from './page-texts';

/** Stands where the program puts a value into a text, and where it puts markup. */
export const VALUE = '\uFFFC';
/**
 * Stands for the result of raw(…). Texts of markup are cut at it, so the words before and after it
 * count as two texts.
 */
const MARKUP = '\uFFFB';

/** Files whose texts are for programmers, bring their translations along, or belong to pages of one language. */
const NOT_FOR_LISTS = [
  /\.(test|fixture|d)\.ts$/,
  /^src\/(i18n\/|subsystems\.ts)/,
  /^src\/backoffice\/(catalog|reports)\/.*-(guide|presets)\.ts$/,
  /^src\/backoffice\/reports\/.*\/(bookkeeping|credit-sales|dashboard|pnl-calculations|sales-metric|summary)-texts\.ts$/,
  /^src\/backoffice\/catalog\/menu-panel\//,
  /^src\/backoffice\/framework\/editor\/indonesia-regions\.script\.ts$/,
  /^src\/backoffice\/reports\/preview\/report-document-labels\.script\.ts$/,
  /^src\/bridge\/(keyboard|customer-display)\//,
  /^src\/(consoles\/(?!database-viewer|office\/)|migration\/)/,
  /^src\/customer\/phone-field\//,
  /^src\/devices\/settings\/print-preview-sample\.ts$/,
  /^src\/offline\/lite\/pos-page-report\.ts$/,
  /^src\/orders\/boards\//,
  /^src\/print\/(paper\/print-output|labels\/label-commands|document\/document-profile)\.ts$/,
  /^src\/register\/(catalog\/combo-builder\/|workspace\/calendar\/calendar-texts\.ts)/,
  /^src\/shared\/(time\/jakarta-time|migration)\.ts$/,
  /^src\/site\/(?!landing\/)/,
  /^src\/shell\/(maintenance\/maintenance-notice|start\/(app-startup|startup-texts))\.ts$/,
];

/** The strings of the files that no list is for, a line each. */
export function stringsBesideLists(): string {
  const files = filesBelow('src').filter(file => NOT_FOR_LISTS.some(pattern => pattern.test(file)));
  // A match ends at the next quote of its own kind on the same line and keeps its quotes, so the
  // result serves to search for words, not as a list of texts.
  return files.flatMap(file => readFileSync(file, 'utf8').match(/(['"`])[^\n]+?\1/g) ?? []).join('\n');
}

/** The English texts that stand in the sources of the pages: in their markup, and as strings that look like a text. */
export function textsInSources(): FoundText[] {
  const sources = filesBelow('src');
  // A pattern that matches no file stops the run, so moving or deleting a folder also means
  // changing its pattern above.
  const stale = NOT_FOR_LISTS.filter(pattern => !sources.some(file => pattern.test(file)));
  if (stale.length) throw new Error(`No source is left for ${stale.join(', ')} in tools/texts/source-texts.ts.`);
  const files = sources.filter(file => !NOT_FOR_LISTS.some(pattern => pattern.test(file)));
  const compiler = new API();
  const { document } = new Window();
  // Cutting at MARKUP can leave empty pieces, which both users of this drop with hasWords.
  const textsOfMarkup = (markup: string) => {
    const host = document.createElement('div');
    host.innerHTML = markup;
    return pageTexts(host as unknown as Element).flatMap(text => text.split(MARKUP));
  };
  try {
    return files.flatMap(file => {
      if (file.endsWith('.html'))
        return textsOfMarkup(translatedBody(file))
          .map(text => ({ text: text.trim(), place: file }))
          .filter(({ text }) => hasWords(text));
      return file.endsWith('.ts') ? textsOfScript(compiler, file, textsOfMarkup) : [];
    });
  } finally {
    // By now flatMap has gone through the files, or one of them has thrown; the compiler is closed
    // either way.
    compiler.close();
  }
}

/** Only pages with the translation runtime get their texts from the lists. */
function translatedBody(file: string): string {
  const page = readFileSync(file, 'utf8');
  // A page without the runtime gives an empty string and so no texts. Starting at the body leaves
  // out the title and the rest of the head.
  return /i18n\.js/.test(page) ? page.slice(page.indexOf('<body')) : '';
}

/** Attributes, currencies, units and fonts are the same in every language. */
function hasWords(text: string): boolean {
  // The replacing serves only this test: of "Rp 500" or "80 mm" no two letters in a row are left,
  // while "Total Rp" still has "Total".
  return /\p{L}{2}/u.test(text.replace(/\bdata-\S*|^disabled .*|.*\bserif$|\b(?:Rp\d*|mm|KB|dpi|No|Kuvo POS)\b/g, ''));
}

function textsOfScript(compiler: API, file: string, textsOfMarkup: (markup: string) => string[]): FoundText[] {
  const { sourceFile } = compiler.createSourceFileFromFile(file);
  const texts: FoundText[] = [];
  const note = ({ end }: Node, contents: string[], translated = false): void => {
    const found = contents.map(text => text.trim()).filter(hasWords);
    if (!found.length) return;
    const place = `${file}:${sourceFile.text.slice(0, end).split('\n').length}`;
    texts.push(...found.map(text => ({ text, place, ...(translated && { translated }) })));
  };
  const visit = (node: Node): void => {
    const isType = isInterfaceDeclaration(node) || isLiteralTypeNode(node);
    // Returning here also leaves out what is below the node, such as the arguments of a console
    // call.
    if (isType || isImportDeclaration(node) || isCompared(node) || isForProgrammers(node)) return;
    const translations = translationsIn(node);
    if (translations) {
      // A key without quotes is no string and drops out here.
      const words = translations.filter(node => isStringLiteral(node) || isTemplateExpression(node)).map(contentOf);
      note(node, words, true);
      // Going on to the children would note the same strings again, as if they needed a list.
      return;
    }
    // Either way the children are visited too, so a string inside a placeholder is judged by
    // itself. The body of a tagged template doesn't count as a plain string: where it is markup,
    // this branch has read it.
    if (isTaggedTemplateExpression(node) && isMarkup(node)) note(node, textsOfMarkup(contentOf(node.template)));
    else if ((isStringLiteral(node) || isTemplateExpression(node)) && !isTaggedTemplateExpression(node.parent)) {
      const text = contentOf(node);
      // What tr() gets counts even in small letters, which looksLikeText turns down.
      if (isTranslated(node) || looksLikeText(text)) note(node, [text]);
    }
    node.forEachChild(visit);
  };
  visit(sourceFile);
  return texts;
}

/** Not the lists of attributes, which begin with a blank. */
function isMarkup({ tag, template }: TaggedTemplateExpression): boolean {
  // A name before "=", a lone name such as "disabled", or a name followed by another with "=" is
  // taken for attributes. What begins with a tag passes as markup.
  return tag.getText() === 'html' && !/^\s*[\w-]+(=|$| [\w-]+=)/.test(contentOf(template));
}

/** `tr('points')` */
function isTranslated({ parent }: Node): boolean {
  return isCallExpression(parent) && parent.expression.getText() === 'tr';
}

/** `console.warn('…')`, `request.setRequestHeader('Accept', …)` */
function isForProgrammers(node: Node): boolean {
  return isCallExpression(node) && /^console\.|\.setRequestHeader$/.test(node.expression.getText());
}

/**
 * In state === 'Paid' the string is a value of the program, though it would pass looksLikeText.
 * The root of the tree has no parent to ask.
 */
function isCompared({ parent }: Node): boolean {
  return !!parent && isBinaryExpression(parent) && /^[!=]==$/.test(parent.operatorToken.getText());
}

function contentOf(template: TemplateLiteral | StringLiteral): string {
  if (!isTemplateExpression(template)) return template.text;
  // Each span is a value and the fixed text after it: `Add ${n} items` becomes "Add ", VALUE and "
  // items".
  const pieces = template.templateSpans.map(({ expression, literal }) => filledIn(expression) + literal.text);
  return template.head.text + pieces.join('');
}

/** Of `count === 1 ? '' : 's'`, the last word; `plural(count)` gives the same. */
function filledIn(expression: Node): string {
  // `item${n === 1 ? '' : 's'}` gives "items". A choice that doesn't end in a string goes on to
  // the lines below.
  if (isConditionalExpression(expression) && isStringLiteral(expression.whenFalse)) return expression.whenFalse.text;
  if (expression.getText().startsWith('plural(')) return 's';
  return expression.getText().startsWith('raw(') ? MARKUP : VALUE;
}

/** `{ en: 'Table', id: 'Meja' }`, `['Table', 'Meja', '桌台']` and `Table: ['Meja', '桌台']` need no list. */
function translationsIn(node: Node): readonly Node[] | undefined {
  if (isPropertyAssignment(node)) {
    // The property is visited before its array, so its key is taken along here. For an object with
    // "en" and "id" this gives undefined, and the visit finds that object one step further down.
    const others = translationsIn(node.initializer);
    return others && isArrayLiteralExpression(node.initializer) ? [node.name, ...others] : undefined;
  }
  // One Chinese string is enough to make the whole array translations.
  if (isArrayLiteralExpression(node)) return node.elements.some(isChinese) ? node.elements : undefined;
  if (!isObjectLiteralExpression(node)) return undefined;
  const properties = node.properties.filter(isPropertyAssignment);
  const names = properties.map(({ name }) => name.getText());
  return names.includes('en') && names.includes('id') ? properties.map(({ initializer }) => initializer) : undefined;
}

function isChinese(node: Node): boolean {
  return isStringLiteral(node) && /\p{Script=Han}/u.test(node.text);
}

/** Words for people start with a capital letter; names of events, headers and classes are written in one. */
function looksLikeText(text: string): boolean {
  // "Save" passes as a single word and "Save all" through its blank. "Content-Type" has neither
  // form, "TOTAL DUE" lacks a small letter, and a colon right before a letter or digit rules a
  // string out.
  return (
    /^(?:[A-Z]|\uFFFC )[^<>{}=_]*\p{Ll}/u.test(text) &&
    !/:\w/.test(text) &&
    (text.includes(' ') || /^[A-Z][a-z]+[.…:]?$/.test(text))
  );
}
