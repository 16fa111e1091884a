import { language, sourceOf, t } from './translation';

const EXCLUDED = 'script, style, [data-no-translate]';
const ATTRIBUTES = ['placeholder', 'title', 'aria-label', 'alt'];

/** What was last written into a place of the page, and the English text behind it. */
interface Rendering {
  source: string;
  rendered: string;
  language: string;
}

const textRenderings = new WeakMap<Node, Rendering>();
const attributeRenderings = new WeakMap<Element, Map<string, Rendering>>();

/** Translates an element with everything in it, or a single text. */
export function translateNode(node: Node): void {
  const element = node instanceof Element ? node : node.parentElement;
  if (element?.closest(EXCLUDED)) return;
  if (node instanceof Element) translateElement(node);
  else if (node instanceof Text) translateTextNode(node);
}

function translateElement(element: Element): void {
  translateOwnAttributes(element);
  for (let child = element.firstChild; child; child = child.nextSibling) {
    if (child.nodeType === Node.TEXT_NODE) translateTextNode(child as Text);
    else if (child.nodeType === Node.ELEMENT_NODE && !(child as Element).matches(EXCLUDED))
      translateElement(child as Element);
  }
}

function translateTextNode(node: Text): void {
  // What stands in a text area belongs to the person who writes there, and gets saved.
  if (node.parentElement?.localName === 'textarea') return;
  const text = node.data;
  const trimmed = text.trim();
  if (!trimmed) return;
  const last = textRenderings.get(node);
  if (last?.rendered === text && last.language === language()) return;
  const source = last?.rendered === text ? last.source : replaceTrimmed(text, trimmed, sourceOf(trimmed));
  const english = source.trim();
  const rendered = replaceTrimmed(source, english, t(english));
  textRenderings.set(node, { source, rendered, language: language() });
  if (rendered !== text) node.data = rendered;
}

/** Blanks around a text stay as they are. */
function replaceTrimmed(text: string, trimmed: string, replacement: string): string {
  if (trimmed === replacement) return text;
  const start = text.indexOf(trimmed);
  return text.slice(0, start) + replacement + text.slice(start + trimmed.length);
}

function translateOwnAttributes(element: Element): void {
  for (const name of ATTRIBUTES) {
    const value = element.getAttribute(name);
    if (value === null) attributeRenderings.get(element)?.delete(name);
    else translateAttribute(element, name, value);
  }
}

function translateAttribute(element: Element, name: string, value: string): void {
  const renderings = attributeRenderings.get(element) ?? new Map<string, Rendering>();
  const last = renderings.get(name);
  if (last?.rendered === value && last.language === language()) return;
  const source = last?.rendered === value ? last.source : sourceOf(value);
  const rendered = t(source);
  attributeRenderings.set(element, renderings.set(name, { source, rendered, language: language() }));
  if (rendered !== value) element.setAttribute(name, rendered);
}

/** Translates from now on whatever appears or changes on the page, before it is painted. */
export function observePage(): void {
  const observer = new MutationObserver(changes => {
    for (const { type, target, addedNodes } of changes) {
      if (type === 'childList') addedNodes.forEach(translateNode);
      else if (type === 'characterData') translateNode(target);
      else if (!(target as Element).closest(EXCLUDED)) translateOwnAttributes(target as Element);
    }
  });
  observer.observe(document.body, {
    childList: true,
    characterData: true,
    attributeFilter: ATTRIBUTES,
    subtree: true,
  });
}
