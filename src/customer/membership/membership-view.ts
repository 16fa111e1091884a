/*
 * Keeps a membership on show inside a host element. Mounting starts the first reading, and later
 * ones follow when the page regains focus or visibility, or when a refresh button is pressed. All
 * of them go through one function that lets a single request run at a time. A reply is drawn only
 * while the view is alive and its member is current, and the caller hears through callbacks what
 * it has to act on.
 */
import { draw, html } from '../../shared/page/html';
import type { GuestReply, Membership } from '../../shared/requests/service/guests';
import { type MembershipOptions, render } from './membership-markup';
import { asWritten } from './membership-texts';

export interface MembershipContext extends MembershipOptions {
  host: HTMLElement;
  storePublicId: string;
  request<Reply>(url: string): Promise<Reply>;
  /** Whether the member is still the one that the view was made for. */
  isCurrent?(): boolean;
  /**
   * Called after the membership is drawn, with the same data.
   */
  onLoaded?(data: Membership): void;
  onManage?(): void;
  onSignOut?(): void;
  /** Nobody is signed in any more. */
  onAuthRequired?(): void;
}

export interface MembershipView {
  refresh(): Promise<void>;
  destroy(): void;
}

/** Shows the membership, and reads it again whenever its member comes back to the page. */
export function mount(context: MembershipContext): MembershipView {
  const { host, storePublicId, request, tr = asWritten, isCurrent } = context;
  let isAlive = true;
  // The reading under way, or undefined between readings.
  let reading: Promise<void> | undefined;

  const refresh = () => {
    // Focus and visibility often change together, and both then get the same promise. It is
    // cleared after a failure as well, or no later refresh could start.
    reading ??= read().finally(() => {
      reading = undefined;
    });
    return reading;
  };
  const read = async () => {
    if (!isAlive) return;
    // What is shown already stays until there is something newer.
    if (!host.querySelector('[data-membership="sign-out"]'))
      draw(host, html`<p class="empty" role="status"><span class="spinner"></span>${tr('Loading membership…')}</p>`);
    host.setAttribute('aria-busy', 'true');
    // Asked again after the wait, since the member may have changed meanwhile. Without isCurrent
    // the answer is undefined, which counts as current.
    const isWanted = () => isAlive && isCurrent?.() !== false;
    try {
      const url = `/api/public/store/${encodeURIComponent(storePublicId)}/members/me`;
      const { data } = await request<GuestReply<'GET /members/me'>>(url);
      if (!isWanted()) return;
      draw(host, render(data, context));
      context.onLoaded?.(data);
    } catch (failure) {
      // A late failure is dropped like a late reply, so it can't sign out or alarm the next
      // member.
      if (!isWanted()) return;
      const { status, code, message } = failure as { status?: number; code?: string; message?: string };
      // Either sign is enough. The host is emptied first, so nothing of the member remains when
      // the caller is told.
      if (status === 401 || code === 'MEMBER_AUTH_REQUIRED') {
        host.replaceChildren();
        context.onAuthRequired?.();
      } else showFailure(message ?? String(failure));
    } finally {
      // After destroy the host may already belong to another view, whose busy mark must stay.
      if (isAlive) host.removeAttribute('aria-busy');
    }
  };
  const showFailure = (message: string) =>
    draw(
      host,
      html`<div class="empty" role="alert"><strong>${tr('Unable to load membership')}</strong><p>${message}</p>
        <button type="button" class="button" data-membership="refresh">${tr('Try again')}</button></div>`,
    );

  const actions: Record<string, (() => void) | undefined> = {
    refresh: () => void refresh(),
    manage: context.onManage,
    'sign-out': context.onSignOut,
  };
  const onPress = ({ target }: Event) => {
    // One listener on the host serves every drawing, as the buttons are replaced each time.
    const button = (target as Element).closest<HTMLElement>('[data-membership]');
    if (button) actions[button.dataset['membership']!]?.();
  };
  const onReturn = () => {
    // The event also fires when the page is hidden, and nothing needs reading then.
    if (document.visibilityState !== 'hidden') void refresh();
  };
  host.addEventListener('click', onPress);
  addEventListener('focus', onReturn);
  document.addEventListener('visibilitychange', onReturn);
  void refresh();
  return {
    refresh,
    destroy() {
      // A request still under way isn't cancelled; this flag makes its reply go unused.
      isAlive = false;
      host.replaceChildren();
      host.removeAttribute('aria-busy');
      host.removeEventListener('click', onPress);
      removeEventListener('focus', onReturn);
      document.removeEventListener('visibilitychange', onReturn);
    },
  };
}
