import type { Markup } from '../../shared/page/html';
import type { Typing } from '../../site/help/kuvo-companion';
import { tr } from '../texts/language';

/** Kuvo, who speaks in all help. */
export function kuvoAvatar(): Markup | undefined {
  return globalThis.KuvoCompanion?.avatar();
}

/** Has the assistant type the element's text, translated first: while it types, the translation leaves it alone. */
export function animateKuvoCopy(element: HTMLElement | null | undefined): Typing | undefined {
  if (!element) return undefined;
  const texts = document.createTreeWalker(element, NodeFilter.SHOW_TEXT);
  while (texts.nextNode()) texts.currentNode.nodeValue = tr(texts.currentNode.nodeValue ?? '');
  return globalThis.KuvoCompanion?.animate(element, {
    label: tr('Kuvo is typing…'),
    skipLabel: tr('Show now'),
    reserveSpace: true,
  });
}
