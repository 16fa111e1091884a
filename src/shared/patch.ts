/** Would show the picture from before for a while, or have what was chosen or written in them. */
const REPLACED = new Set(['IMG', 'SELECT', 'TEXTAREA']);

/** Makes an element on the page like another one. What differs is changed in its place, which costs a page the least. */
export function patchElement(shown: Element, next: Element): void {
  patchAttributes(shown, next);
  let old = shown.firstChild;
  for (let node = next.firstChild; node; ) {
    const [following, oldFollowing] = [node.nextSibling, old?.nextSibling ?? null];
    if (!old) shown.append(node);
    else if (!old.isEqualNode(node)) patchNode(old, node);
    node = following;
    old = oldFollowing;
  }
  while (old) {
    const rest: ChildNode | null = old.nextSibling;
    old.remove();
    old = rest;
  }
}

function patchNode(shown: ChildNode, next: ChildNode): void {
  const isSameKind = shown.nodeName === next.nodeName && !REPLACED.has(shown.nodeName);
  if (!isSameKind) shown.replaceWith(next);
  else if (shown instanceof Element) patchElement(shown, next as Element);
  else shown.nodeValue = next.nodeValue;
}

function patchAttributes(shown: Element, next: Element): void {
  const { attributes } = next;
  for (let place = 0; place < attributes.length; place++) {
    const { name, value } = attributes[place]!;
    if (shown.getAttribute(name) !== value) shown.setAttribute(name, value);
  }
  if (shown instanceof HTMLInputElement) takeInput(shown, next as HTMLInputElement);
  if (shown.attributes.length === attributes.length) return;
  for (const name of shown.getAttributeNames()) if (!next.hasAttribute(name)) shown.removeAttribute(name);
}

/** What a field shows no longer follows its attributes. */
function takeInput(shown: HTMLInputElement, { value, checked }: HTMLInputElement): void {
  if (shown.value !== value && shown !== document.activeElement) shown.value = value;
  shown.checked = checked;
}
