import type { Typing } from '../../site/help/kuvo-companion';
import { $ } from '../dom';
import { tr } from '../texts/language';
import { animateKuvoCopy } from './kuvo-speech';

let typing: Typing | undefined;

/** Has Kuvo greet whoever is about to create a company. */
export function showKuvoSignup(): void {
  const message = $('#kuvo-signup-message');
  if (!message) return;
  typing?.cancel();
  message.textContent = tr('Let’s get your business ready. Enter your details below, then verify your email.');
  typing = animateKuvoCopy(message);
}
