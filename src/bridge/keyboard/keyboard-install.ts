import { installAndroidKeyboard } from './android-keyboard';
import { installBuiltInMode } from './built-in-mode';
import { readBuiltInPreference } from './built-in-preference';
import { hasTouchKeyboard, isAndroidHost } from './keyboard-host';
import { installSignInButton } from './sign-in-button';

let installed = false;

/** Gives the page its keyboard, once; true when that happened now. */
export function install(): boolean {
  if (installed || !document.body) return false;
  const androidHost = isAndroidHost();
  const root = document.documentElement;
  if (!androidHost && !(hasTouchKeyboard() && document.getElementById('login-form'))) return false;
  installed = true;
  root.setAttribute('data-pos-keyboard-surface', '');
  if (androidHost) root.setAttribute('data-pos-bridge-host', 'android');
  readBuiltInPreference();
  installSignInButton();

  const builtIn = androidHost && root.getAttribute('data-pos-keyboard-mode') === 'html';
  root.setAttribute('data-html-keyboard', builtIn ? 'enabled' : 'native');
  if (builtIn) installBuiltInMode();
  else installAndroidKeyboard(androidHost);
  return true;
}

/** A page that doesn't qualify yet is tried again when somebody uses it. */
export function installWhenReady(): void {
  const tryInstall = () => void install();
  const start = () => {
    install();
    for (const use of ['focusin', 'pointerdown']) document.addEventListener(use, tryInstall, true);
  };
  // The page's own script draws the sign-in form before the document is ready.
  if (document.readyState === 'complete') start();
  else document.addEventListener('DOMContentLoaded', start);
}
