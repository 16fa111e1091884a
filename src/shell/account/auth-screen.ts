import { ticket } from '../../subsystems';
import { androidPosHost } from '../android-host';
import { forgetOutlet } from '../current-outlet';
import { cancelQuestions, closeModal } from '../dialogs/dialogs';
import { $, $$ } from '../dom';
import { applyHelpPreferences } from '../help/help-preferences';
import { closeHelpSurface } from '../help/help-surfaces';
import { removePosLock } from '../lock/pos-lock-record';
import { setShown, showOnly } from '../navigation/visible-screen';
import { page, state } from '../state';
import { restartMotion } from '../window/motion';
import { configurePosLoginPassword } from './sign-in-password';
import { showKuvoSignup } from './sign-up-greeting';

export type AuthTab = 'login' | 'signup' | 'otp' | 'forgot-password' | 'reset-password' | 'temporary-password';

/** Shows the sign-in screen with one of its forms, the only way there, and ends what belongs to a session. */
export function showAuth(tab: AuthTab = 'login'): void {
  state.backofficeLoading?.cancel();
  closeHelpSurface();
  endScreens();
  applyHelpPreferences();
  configurePosLoginPassword();
  forgetOutlet();
  ticket.clearCustomerDisplay();
  globalThis.NalvoPrint?.configure({});
  // Companies are not created on a register.
  if (androidPosHost() && tab === 'signup') tab = 'login';
  // A register that goes on without a sign-in still asks for the PIN.
  removePosLock();
  document.body.classList.remove('register-mode', 'backoffice-mode');
  showOnly('auth-screen');
  showForm(tab);
  stopOrderStreams();
}

/** Whether nobody has signed in yet: a late answer to one of the forms takes no session's screen away. */
export function awaitsSignIn(): boolean {
  return [$('#app-shell'), $('#temporary-password-form')].every(part => !!part!.hidden);
}

/** What a session has shown and asked ends with it, for the next person to see their own. Only why it ended stays. */
function endScreens(): void {
  state.outletSelectionRequired = false;
  cancelQuestions();
  page.unprintedDishes.clear();
  if (!$('#modal-root [data-account-in-use]')) closeModal(true);
  $('#main-content')?.replaceChildren();
}

function showForm(tab: AuthTab): void {
  const isLeft = !!document.activeElement?.closest('.auth-form');
  for (const button of $$('.auth-card .tabs [data-auth-tab]'))
    button.classList.toggle('active', button.dataset['authTab'] === tab);
  for (const form of $$('.auth-form')) setShown(form, form.id === `${tab}-form`);
  restartMotion($(`#${tab}-form`), 'auth-form-enter');
  if (tab === 'signup') showKuvoSignup();
  // What was pressed is gone, and typing goes on here. On a register the keyboard would cover the form.
  const isNextStep = isLeft || (tab !== 'login' && tab !== 'signup');
  if (isNextStep && !androidPosHost()) $(`#${tab}-form input`)!.focus();
}

function stopOrderStreams(): void {
  state.qrBacklogBinding = null;
  page.orderPushController?.disconnect();
  if (!globalThis.POSBridge?.isAvailable) return;
  globalThis.POSBridge.stopOrderNotificationStream().catch(() => undefined);
  page.nativeOrderStreamStoreId = null;
}
