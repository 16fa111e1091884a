import { $ } from '../dom';

/** Shows the sign-in screen or the application shell; the page is always one of them. */
export function showOnly(screen: 'auth-screen' | 'app-shell'): void {
  for (const id of ['auth-screen', 'app-shell']) setShown($(`#${id}`)!, id === screen);
  globalThis.KuvoAppStartup?.finish();
}

/** Nobody is signed in. The last session's record may still be there, for whoever goes on with its work. */
export function onSignInScreen(): boolean {
  return !!$('#auth-screen:not([hidden])');
}

export function setShown(element: HTMLElement, shown: boolean): void {
  element.hidden = !shown;
  element.classList.toggle('hidden', !shown);
}
