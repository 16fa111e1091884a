import { hasWords, language, sourceOf, t } from './translation';

const EXCLUDED = 'script, style, [data-no-translate]';
/** What stands in a text area belongs to the person who writes there, and gets saved. */
const EXCLUDED_TEXT = `textarea, ${EXCLUDED}`;
const ATTRIBUTES = ['placeholder', 'title', 'aria-label', 'alt'];

/** What was last written into a place of the page, and the English text behind it. */
interface Rendering {
  source: string;
  rendered: string;
  language: string;
}

const textRenderings = new WeakMap<Text, Rendering>();
const attributeRenderings = new Map(ATTRIBUTES.map(name => [name, new WeakMap<Element, Rendering>()]));

/** Translates an element with everything in it, or a single text. */
export function translateNode(node: Node): void {
  if (node instanceof Text) translateText(node);
  if (!(node instanceof Element)) return;
  translateAttributes(node);
  for (const name of ATTRIBUTES)
    for (const element of node.querySelectorAll(`[${name}]`)) translateAttribute(element, name);
  const texts = document.createTreeWalker(node, NodeFilter.SHOW_TEXT);
  for (let text = texts.nextNode(); text; text = texts.nextNode()) translateText(text as Text);
}

function translateText(node: Text): void {
  const text = node.data;
  if (!hasWords(text) || node.parentElement?.closest(EXCLUDED_TEXT)) return;
  const shown = text.trim();
  const rendering = render(shown, textRenderings.get(node));
  textRenderings.set(node, rendering);
  if (rendering.rendered !== shown) node.data = text.replace(shown, () => rendering.rendered);
}

function translateAttributes(element: Element): void {
  for (const name of ATTRIBUTES) translateAttribute(element, name);
}

function translateAttribute(element: Element, name: string): void {
  const shown = element.getAttribute(name);
  if (!shown || element.closest(EXCLUDED)) return;
  const renderings = attributeRenderings.get(name)!;
  const rendering = render(shown, renderings.get(element));
  renderings.set(element, rendering);
  if (rendering.rendered !== shown) element.setAttribute(name, rendering.rendered);
}

/** What shall stand in the place of the text that is shown now. */
function render(shown: string, last: Rendering | undefined): Rendering {
  const untouched = last?.rendered === shown;
  if (untouched && last.language === language()) return last;
  const source = untouched ? last.source : sourceOf(shown);
  return { source, rendered: t(source), language: language() };
}

/** Translates from now on whatever appears or changes on the page, before it is painted. */
export function observePage(): void {
  const observer = new MutationObserver(changes => {
    for (const { type, target, addedNodes } of changes) {
      if (type === 'childList') addedNodes.forEach(translateNode);
      else if (type === 'characterData') translateText(target as Text);
      else translateAttributes(target as Element);
    }
    // What the translation itself has written needs no second look.
    observer.takeRecords();
  });
  observer.observe(document.body, {
    childList: true,
    characterData: true,
    attributeFilter: ATTRIBUTES,
    subtree: true,
  });
}
