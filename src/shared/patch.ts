/** Have a state of their own, or would show the picture from before for a while. */
const REPLACED = new Set(['IMG', 'INPUT', 'SELECT', 'TEXTAREA', 'DETAILS']);

/** Makes an element on the page like another one. What differs is changed in its place, which costs a page the least. */
export function patchElement(shown: Element, next: Element): void {
  patchAttributes(shown, next);
  let old = shown.firstChild;
  for (let node = next.firstChild; node; ) {
    const [following, oldFollowing] = [node.nextSibling, old?.nextSibling ?? null];
    if (!old) shown.append(node);
    else if (old.nodeType === Node.TEXT_NODE && node.nodeType === Node.TEXT_NODE) {
      if (old.nodeValue !== node.nodeValue) old.nodeValue = node.nodeValue;
    } else if (canBecome(old, node)) patchElement(old as Element, node as Element);
    else if (!old.isEqualNode(node)) old.replaceWith(node);
    node = following;
    old = oldFollowing;
  }
  while (old) {
    const rest: ChildNode | null = old.nextSibling;
    old.remove();
    old = rest;
  }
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

function canBecome(old: Node, next: Node): boolean {
  return old.nodeType === Node.ELEMENT_NODE && old.nodeName === next.nodeName && !REPLACED.has(old.nodeName);
}
