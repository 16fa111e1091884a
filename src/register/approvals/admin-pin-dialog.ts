/*
 * Puts a modal PIN question on the page and turns it into one promise. That resolves with what
 * `submit` returns, and rejects with ADMIN_APPROVAL_CANCELLED when somebody gives up, or with the
 * failure itself when another PIN can't help. The handlers share two signs of where things stand:
 * `running` is set while a request is out, and the dialog is connected to the page as long as the
 * question is open. Each way of settling removes the dialog first, so a result that comes later is
 * recognised and dropped.
 */
import { dropDoubleTap } from '../../shared/page/double-tap';
import { draw, html, type Markup, raw } from '../../shared/page/html';
import { CodedError } from '../../shared/requests/coded-error';
import { $, $$ } from '../../shell/dom';
import { bindPinPad, PIN_DIGITS, pinPad } from '../../shell/lock/pin-pad';
import { languageText, tr } from '../../shell/texts/language';

interface PinQuestion<Result> {
  /** Does what the PIN is asked for. */
  submit(pin: string, signal?: AbortSignal): Promise<Result>;
  /** What the admin agrees to, in the merchant's own words. */
  about?: string | undefined;
  /** Says meanwhile that an order is being cancelled. */
  waitingNote?: boolean;
  /** Closing the dialog then ends the request. Else the dialog waits for it. */
  mayStopWaiting?: boolean;
  /** Whether another PIN may help after this failure; by default always. */
  mayTryAgain?(failure: unknown): boolean;
}

const TEXTS = {
  title: { en: 'Admin approval', id: 'Persetujuan admin', 'zh-CN': '管理员授权' },
  explanation: {
    en: 'Any active admin from this company can enter their POS PIN here. You stay signed in as the cashier.',
    id: 'Admin aktif mana pun dari perusahaan ini dapat memasukkan PIN POS di sini. Kasir tetap masuk dengan akunnya.',
    'zh-CN': '本公司任何有效管理员均可在此输入 POS PIN。收银员账户保持登录。',
  },
  pin: { en: 'Admin PIN', id: 'PIN admin', 'zh-CN': '管理员 PIN' },
  keypad: { en: 'PIN keypad', id: 'Papan angka PIN', 'zh-CN': 'PIN 数字键盘' },
  clear: { en: 'Clear PIN', id: 'Hapus PIN', 'zh-CN': '清除 PIN' },
  back: { en: 'Backspace', id: 'Hapus satu digit', 'zh-CN': '退格' },
  cancel: { en: 'Cancel', id: 'Batal', 'zh-CN': '取消' },
  approve: { en: 'Approve', id: 'Setujui', 'zh-CN': '授权' },
  checking: { en: 'Checking PIN…', id: 'Memeriksa PIN…', 'zh-CN': '正在验证 PIN…' },
  cancelling: { en: 'Cancelling order…', id: 'Sedang membatalkan pesanan…', 'zh-CN': '正在取消订单…' },
};

function text(name: keyof typeof TEXTS): string {
  return languageText(TEXTS[name]);
}

/** Asks for an admin's PIN above whatever dialog is open, until it serves or somebody gives up. */
export function askAdminPin<Result>(question: PinQuestion<Result>): Promise<Result> {
  const dialog = document.createElement('dialog');
  dialog.className = 'admin-pin';
  dialog.setAttribute('aria-labelledby', 'admin-pin-title');
  draw(dialog, dialogMarkup(question.about));
  document.body.append(dialog);
  const field = $<HTMLInputElement>('input', dialog)!;
  const showError = (message: string) => {
    $('.admin-pin-error', dialog)!.textContent = message;
  };
  /** Ends the running request. */
  let running: AbortController | null = null;

  return new Promise((resolve, reject) => {
    const close = () => {
      field.value = '';
      dialog.remove();
    };
    const cancel = () => {
      // What happens during a request depends on the question: a price check makes this return and
      // the dialog stay, while the approval of an order's cancellation is aborted and rejected at
      // once.
      if (!dialog.isConnected || (running && !question.mayStopWaiting)) return;
      running?.abort();
      close();
      reject(new CodedError('ADMIN_APPROVAL_CANCELLED', tr('Cancelled')));
    };
    const approve = async () => {
      // `running` stops a second submit from sending the PIN twice. The validity check holds back
      // an empty field or a short PIN such as 123.
      if (running || !dialog.isConnected || !field.checkValidity()) return;
      const pin = field.value;
      // The PIN leaves the page before the wait begins, and a further try starts with an empty
      // field.
      field.value = '';
      showError('');
      running = new AbortController();
      showBusy(dialog, true, question);
      try {
        // The signal is handed over only where waiting may be stopped. `approvalRequest` drops its
        // 15-second limit when it gets one, so a price check given a signal could neither be
        // closed nor time out.
        const result = await question.submit(pin, question.mayStopWaiting ? running.signal : undefined);
        if (!dialog.isConnected) return;
        close();
        resolve(result);
      } catch (failure) {
        // Aborting can make `submit` fail as well. By then `cancel` has closed the dialog and
        // rejected the promise, so there is nothing left to show.
        if (!dialog.isConnected) return;
        // Only an explicit false ends the question. Without `mayTryAgain` the call yields
        // undefined, and the message is shown for another try.
        if (question.mayTryAgain?.(failure) === false) {
          close();
          reject(failure as Error);
        } else showError((failure as Error).message);
      } finally {
        // This must be cleared after a failure too, or `approve` would ignore the next PIN.
        running = null;
        if (dialog.isConnected) {
          showBusy(dialog, false, question);
          field.focus({ preventScroll: true });
        }
      }
    };

    bindPinPad($('.pos-pin-pad', dialog)!, field);
    field.addEventListener('input', () => showError(''));
    // The digits come from the pad, so the system keyboard is sent away where a `POSBridge`
    // exists. A failure of that call is swallowed, as the question works without it.
    field.addEventListener('focus', () => void globalThis.POSBridge?.hideSystemKeyboard().catch(() => undefined));
    $('[data-admin-pin-cancel]', dialog)!.addEventListener('click', cancel);
    dialog.addEventListener('cancel', event => {
      // The browser's own closing on Escape would hide the dialog and leave the promise pending.
      // `cancel` decides instead, and may refuse.
      event.preventDefault();
      cancel();
    });
    // Escape belongs to this dialog alone, not to the one below.
    dialog.addEventListener('keydown', event => event.stopPropagation());
    $('form', dialog)!.addEventListener('submit', event => {
      // Without this the browser would submit the form itself and could leave the page.
      event.preventDefault();
      void approve();
    });
    dialog.showModal();
    dropDoubleTap();
    field.focus({ preventScroll: true });
  });
}

/**
 * `about` can be a line's name and price, as `authorizePosLinePrice` passes it. It is marked as
 * not to be translated, since it holds the merchant's own words.
 */
function dialogMarkup(about?: string): Markup {
  return html`<form>
    <h2 id="admin-pin-title">${text('title')}</h2>
    ${raw(!!about && html`<p class="admin-pin-about" data-no-translate>${about}</p>`)}
    <p class="quiet">${text('explanation')}</p>
    <input type="password" inputmode="none" pattern="[0-9]{4}" maxlength="${PIN_DIGITS}" required autocomplete="one-time-code" placeholder="••••" aria-label="${text('pin')}" data-html-keyboard="off">
    <p class="admin-pin-error" role="alert"></p>
    <div class="pos-pin-pad" role="group" aria-label="${text('keypad')}">${raw(pinPad({ clear: text('clear'), back: text('back') }))}</div>
    <p class="admin-pin-waiting quiet" role="status" hidden>${text('cancelling')}</p>
    <footer>
      <button type="button" class="button" data-admin-pin-cancel>${text('cancel')}</button>
      <button type="submit" class="button primary">${text('approve')}</button>
    </footer>
  </form>`;
}

/**
 * Called with true before the request and with false after it, so whatever is set here has to be
 * undone by the same line with the other value.
 */
function showBusy(dialog: Element, busy: boolean, question: PinQuestion<unknown>): void {
  const approve = $<HTMLButtonElement>('[type="submit"]', dialog)!;
  approve.disabled = busy;
  approve.textContent = text(busy ? 'checking' : 'approve');
  $<HTMLInputElement>('input', dialog)!.readOnly = busy;
  for (const key of $$<HTMLButtonElement>('[data-pin-key]', dialog)) key.disabled = busy;
  $('form', dialog)!.setAttribute('aria-busy', String(busy));
  $('.admin-pin-waiting', dialog)!.hidden = !busy || !question.waitingNote;
  // A cancellation that is on its way to the service can't be called back.
  const stuck = busy && !!question.waitingNote && !question.mayStopWaiting;
  // The button is disabled only for a cancellation submitted with the PIN, which has the waiting
  // note but can't be stopped. An approval to cancel has both flags and keeps the button usable. A
  // price check has neither: its button looks usable, but `cancel` ignores the click.
  $<HTMLButtonElement>('[data-admin-pin-cancel]', dialog)!.disabled = stuck;
}
