/*
 * Offers the account view and its recovery steps as a global, and looks for a recovery link on
 * load and at every hash change, announcing a later one by an event.
 */
import { clear, mount, noteSessionEnd } from './account/account-view';
import { backToSignIn, bindRecovery, hasRecoveryLink, onLoginShown, readRecoveryLink } from './account/recovery';

const account = {
  mount,
  clear,
  hasRecoveryLink,
  onLoginShown: () => {
    noteSessionEnd();
    onLoginShown();
  },
  onConsoleShown: () => backToSignIn(),
};
globalThis.KuvoZorimAccount = account;

readRecoveryLink();
bindRecovery();
addEventListener('hashchange', () => {
  if (readRecoveryLink()) document.dispatchEvent(new CustomEvent('kuvo-zorim-account-recovery'));
});

declare global {
  var KuvoZorimAccount: typeof account | undefined;
}
