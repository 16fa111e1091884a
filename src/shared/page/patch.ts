import { draw, html, type Markup } from './html';

/** Stands for something that is on the page as it should be: reading all of a long list takes too long. */
export const UNCHANGED = html`<hr>`;
const UNCHANGED_NODE = 'HR';

/** Names a part of some markup, which is left alone as long as it stays the same. */
export type NamedPart = (name: string, markup: Markup) => Markup;

/** For markup that is drawn whole. */
export const everyPart: NamedPart = (_, markup) => markup;

const paintedParts = new WeakMap<Element, ReadonlyMap<string, Markup>>();

/** The parts of what will be patched onto `shown`, or drawn where there is none; `remember` takes what shows them then. */
export function partsAfter(shown: Element | null): { named: NamedPart; remember(painted: Element): void } {
  const before = shown && paintedParts.get(shown);
  const parts = new Map<string, Markup>();
  return {
    named(name, markup) {
      parts.set(name, markup);
      return before?.get(name) === markup ? UNCHANGED : markup;
    },
    remember: painted => void paintedParts.set(painted, parts),
  };
}

/** Makes an element on the page like another one. What differs is changed in its place, which costs a page the least. */
export function patchElement(shown: Element, next: Element): void {
  patchAttributes(shown, next);
  let old = shown.firstChild;
  for (let node = next.firstChild; node; ) {
    const [following, oldFollowing] = [node.nextSibling, old?.nextSibling ?? null];
    if (old) patchNode(old, node);
    else shown.append(node);
    node = following;
    old = oldFollowing;
  }
  while (old) {
    const rest: ChildNode | null = old.nextSibling;
    old.remove();
    old = rest;
  }
  if (isField(shown)) takeValue(shown, next as typeof shown);
}

/** The same for what stands in an element: what has the focus there keeps it. */
export function patchContent(shown: Element, content: Markup): void {
  const next = shown.cloneNode(false) as HTMLElement;
  draw(next, content);
  patchElement(shown, next);
}

export function patchNode(shown: ChildNode, next: ChildNode): void {
  if (next.nodeName === UNCHANGED_NODE || shown.isEqualNode(next)) return;
  // Another picture in the same place would show the one from before for a while.
  if (shown.nodeName !== next.nodeName || shown.nodeName === 'IMG') shown.replaceWith(next);
  else if (shown instanceof Element) patchElement(shown, next as Element);
  else shown.nodeValue = next.nodeValue;
}

function patchAttributes(shown: Element, next: Element): void {
  const { attributes } = next;
  for (let place = 0; place < attributes.length; place++) {
    const { name, value } = attributes[place]!;
    if (shown.getAttribute(name) !== value) shown.setAttribute(name, value);
  }
  if (shown.attributes.length === attributes.length) return;
  for (const name of shown.getAttributeNames()) if (!next.hasAttribute(name)) shown.removeAttribute(name);
}

type Field = HTMLInputElement | HTMLSelectElement | HTMLTextAreaElement;

function isField(element: Element): element is Field {
  return ['INPUT', 'SELECT', 'TEXTAREA'].includes(element.nodeName);
}

/** What a field shows no longer follows its markup. Where somebody writes, that stays. */
function takeValue(shown: Field, next: Field): void {
  if (shown.value !== next.value && shown !== document.activeElement) shown.value = next.value;
  if (shown instanceof HTMLInputElement) shown.checked = (next as HTMLInputElement).checked;
}
