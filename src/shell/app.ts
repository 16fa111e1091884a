import { draw } from '../shared/html';
import { offline } from '../subsystems';
import { bootstrap } from './bootstrap';
import { connectSubsystems } from './connect-subsystems';
import { $ } from './dom';
import { setupNavigationInteractions } from './navigation';
import { changeActiveStore, route } from './pending';
import { onPosItemImageError } from './picture-fallback';
import { shellFrame } from './shell-frame';
import { setupSignIn } from './sign-in';
import { signInScreen } from './sign-in-screen';
import { updateStoreClock } from './store-clock';

/** Starts the main page, from top to bottom. */
export function startApp(): void {
  connectSubsystems();

  draw($('#auth-screen')!, signInScreen());
  draw($('#app-shell')!, shellFrame());
  document.addEventListener('error', onPosItemImageError, true);
  offline.watchLitePresence();

  setupSignIn();
  setupNavigationInteractions();
  $('#store-switcher')!.addEventListener('change', () => void changeActiveStore());
  addEventListener('hashchange', () => void route());
  updateStoreClock();
  setInterval(updateStoreClock, 1000);
  addEventListener('online', () => offline.handlePosOnline());

  void bootstrap();
}
