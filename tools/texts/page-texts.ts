/**
 * Every text and translatable attribute below a host that isn't marked as the merchant's own.
 * It also runs inside the pages of the browser flows, so it uses nothing from outside.
 */
export function pageTexts(host: Element): string[] {
  const excluded = 'script, style, noscript, textarea, [data-no-translate]';
  const texts: string[] = [];
  const visit = (element: Element): void => {
    for (const name of ['placeholder', 'title', 'aria-label', 'alt']) texts.push(element.getAttribute(name) ?? '');
    for (const child of element.childNodes) {
      if (child.nodeType === 3) texts.push(child.nodeValue ?? '');
      else if (child.nodeType === 1 && !(child as Element).matches(excluded)) visit(child as Element);
    }
  };
  if (!host.closest(excluded)) visit(host);
  return texts.map(text => text.trim()).filter(Boolean);
}
