import { readFileSync } from 'node:fs';
import { Window } from 'happy-dom';
import {
  isBinaryExpression,
  isCallExpression,
  isConditionalExpression,
  isImportDeclaration,
  isLiteralTypeNode,
  isObjectLiteralExpression,
  isPropertyAssignment,
  isStringLiteral,
  isTaggedTemplateExpression,
  isTemplateExpression,
  type Node,
  type ObjectLiteralExpression,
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
const MARKUP = '\uFFFB';

/** Files whose texts are for programmers, or bring their translations along. */
const NOT_FOR_LISTS = [
  /\.(test|fixture|d)\.ts$/,
  /^src\/(backoffice\/(catalog|reports)|shared\/screen)\/.*-(words|copy|guide|presets)\.ts$/,
  /^src\/backoffice\/catalog\/menu-panel\//,
  /^src\/(i18n\/|subsystems\.ts)/,
  /^src\/(backoffice\/catalog|shared\/screen)\/.*-(words|copy)\.ts$/,
  /^src\/bridge\/(keyboard\/|customer-(bill|display(-shell)?)\.ts)/,
  /^src\/print\/(print-(texts|output)|label-commands|document-profile)\.ts$/,
  /^src\/register\/(catalog\/combo-builder\/|workspace\/calendar\/calendar-texts\.ts)/,
  /^src\/site\/(?!landing\/)/,
  /^src\/shell\/(app-startup|maintenance-notice|startup-texts)\.ts$/,
];

/** The English texts that stand in the sources of the pages: in their markup, and as strings that look like a text. */
export function textsInSources(): FoundText[] {
  const files = filesBelow('src').filter(file => !NOT_FOR_LISTS.some(pattern => pattern.test(file)));
  const compiler = new API();
  const { document } = new Window();
  const textsOfMarkup = (markup: string) => {
    const host = document.createElement('div');
    host.innerHTML = markup;
    return pageTexts(host as unknown as Element).flatMap(text => text.split(MARKUP));
  };
  try {
    return files.flatMap(file => {
      if (file.endsWith('.html')) return found(textsOfMarkup(translatedBody(file)), file);
      return file.endsWith('.ts') ? textsOfScript(compiler, file, textsOfMarkup) : [];
    });
  } finally {
    compiler.close();
  }
}

/** Only pages with the translation runtime get their texts from the lists. */
function translatedBody(file: string): string {
  const page = readFileSync(file, 'utf8');
  return page.includes('/i18n.js') ? page.slice(page.indexOf('<body')) : '';
}

function found(texts: string[], place: string): FoundText[] {
  return texts.map(text => ({ text: text.trim(), place })).filter(({ text }) => hasWords(text));
}

/** Attributes, currencies and units are the same in every language. */
function hasWords(text: string): boolean {
  return /\p{L}{2}/u.test(text.replace(/\bdata-\S*|^disabled .*|\b(?:Rp\d*|mm|No|Kuvo POS)\b/g, ''));
}

function textsOfScript(compiler: API, file: string, textsOfMarkup: (markup: string) => string[]): FoundText[] {
  const { sourceFile } = compiler.createSourceFileFromFile(file);
  const texts: FoundText[] = [];
  const visit = (node: Node): void => {
    const place = `${file}:${sourceFile.text.slice(0, node.end).split('\n').length}`;
    if (isImportDeclaration(node) || isLiteralTypeNode(node) || isCompared(node) || isForProgrammers(node)) return;
    if (isObjectLiteralExpression(node) && bringsTranslations(node)) {
      for (const { initializer } of node.properties.filter(isPropertyAssignment))
        if (isStringLiteral(initializer)) texts.push({ text: initializer.text, place, translated: true });
      return;
    }
    if (isTaggedTemplateExpression(node) && isMarkup(node))
      texts.push(...found(textsOfMarkup(contentOf(node.template)), place));
    else if ((isStringLiteral(node) || isTemplateExpression(node)) && !isTaggedTemplateExpression(node.parent))
      texts.push(
        ...found(
          [contentOf(node)].filter(text => isTranslated(node) || looksLikeText(text)),
          place,
        ),
      );
    node.forEachChild(visit);
  };
  visit(sourceFile);
  return texts;
}

/** Not the lists of attributes, which begin with a blank. */
function isMarkup({ tag, template }: TaggedTemplateExpression): boolean {
  return tag.getText() === 'html' && !/^\s*[\w-]+(=|$)/.test(contentOf(template));
}

/** `tr('points')` */
function isTranslated({ parent }: Node): boolean {
  return isCallExpression(parent) && parent.expression.getText() === 'tr';
}

/** `console.warn('…')` */
function isForProgrammers(node: Node): boolean {
  return isCallExpression(node) && node.expression.getText().startsWith('console.');
}

function isCompared({ parent }: Node): boolean {
  return !!parent && isBinaryExpression(parent) && /^[!=]==$/.test(parent.operatorToken.getText());
}

function contentOf(template: TemplateLiteral | StringLiteral): string {
  if (!isTemplateExpression(template)) return template.text;
  const pieces = template.templateSpans.map(({ expression, literal }) => filledIn(expression) + literal.text);
  return template.head.text + pieces.join('');
}

/** Of `count === 1 ? '' : 's'`, the last word. */
function filledIn(expression: Node): string {
  if (isConditionalExpression(expression) && isStringLiteral(expression.whenFalse)) return expression.whenFalse.text;
  return expression.getText().startsWith('raw(') ? MARKUP : VALUE;
}

/** `{ en: 'Table', id: 'Meja' }` needs no list. */
function bringsTranslations({ properties }: ObjectLiteralExpression): boolean {
  const names = properties.flatMap(property => (isPropertyAssignment(property) ? [property.name.getText()] : []));
  return names.includes('en') && names.includes('id');
}

/** Words for people start with a capital letter; names of events, headers and classes are written in one. */
function looksLikeText(text: string): boolean {
  return (
    /^(?:[A-Z]|\uFFFC )[^<>{}=_]*\p{Ll}/u.test(text) &&
    !/:\w/.test(text) &&
    (text.includes(' ') || /^[A-Z][a-z]+[.…:]?$/.test(text))
  );
}
