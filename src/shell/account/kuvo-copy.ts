import { tr } from '../texts/language';

export interface TypingAnimation {
  finish: () => void;
  cancel: () => void;
}

/** Has the assistant type the element's text, translated first: while it types, the translation leaves it alone. */
export function animateKuvoCopy(element: HTMLElement | null | undefined): TypingAnimation | undefined {
  if (!element) return undefined;
  const texts = document.createTreeWalker(element, NodeFilter.SHOW_TEXT);
  while (texts.nextNode()) texts.currentNode.nodeValue = tr(texts.currentNode.nodeValue ?? '');
  return globalThis.KuvoCompanion?.animate(element, {
    label: tr('Kuvo is typing…'),
    skipLabel: tr('Show now'),
    reserveSpace: true,
  });
}
