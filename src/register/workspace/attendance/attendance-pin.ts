/*
 * Asks for a colleague's PIN in a locked dialog and hands it over through a promise. The promise
 * settles when the dialog closes, with whatever `pin` holds by then. Typed keys and the on-screen
 * keypad meet in the field's input event, where one rule trims both.
 */
import { html, raw } from '../../../shared/page/html';
import { closeModal, modal } from '../../../shell/dialogs/dialogs';
import { $ } from '../../../shell/dom';
import { PIN_DIGITS } from '../../../shell/lock/pin-pad';
import { languageText, tr } from '../../../shell/texts/language';
import { ACTION_LABELS, type AttendanceAction } from './attendance-day';
import { bindReferenceKeypad, referenceKeypad } from './number-keypad';

const FIELD = 'attendance-pin';

/** Asks a colleague for their PIN, which the service checks; null when they leave it. */
export function requestAttendancePin(employeeName: string, action: AttendanceAction): Promise<string | null> {
  return new Promise(resolve => {
    let pin: string | null = null;
    modal({
      title: `${tr('Employee PIN')} · ${employeeName}`,
      subtitle: question(employeeName, tr(ACTION_LABELS[action])),
      subtitleIsName: true,
      locked: true,
      trackChanges: false,
      // Submitting sets `pin` before it closes the dialog. Cancel, or another way of closing that
      // runs this callback, finds it still null.
      onClose: () => resolve(pin),
      body: html`<form id="attendance-pin-form" class="form attendance-pin-form">
        <label class="labelled-field" for="${FIELD}"><span>${tr('4-digit POS PIN')}</span></label>
        <span class="field"><input id="${FIELD}" type="password" inputmode="numeric" pattern="[0-9]{4}" maxlength="${PIN_DIGITS}" required autocomplete="one-time-code" placeholder="••••" autofocus></span>
        ${raw(referenceKeypad(FIELD))}
        <p class="quiet">${tr('The PIN is verified securely and is never stored with the attendance record.')}</p>
      </form>`,
      footer: html`<button type="button" class="button" data-attendance-pin-cancel>${tr('Cancel')}</button>
        <button type="submit" form="attendance-pin-form" class="button primary">${tr('Continue to camera')}</button>`,
    });
    const field = $<HTMLInputElement>(`#${FIELD}`)!;
    // `maxlength` does not bind values set by script, as the keypad sets them, so the length is
    // cut here too. With four digits, 86425 becomes 8642.
    field.addEventListener('input', () => {
      field.value = field.value.replace(/\D/g, '').slice(0, PIN_DIGITS);
    });
    bindReferenceKeypad();
    $('[data-attendance-pin-cancel]')!.addEventListener('click', () => closeModal());
    $('#attendance-pin-form')!.addEventListener('submit', event => {
      // Without this the browser would send the form itself and leave the page.
      event.preventDefault();
      pin = field.value;
      closeModal();
    });
  });
}

/**
 * English and Indonesian take the button's label in lower case within the sentence; the other
 * languages use it unchanged.
 */
function question(name: string, action: string): string {
  const small = action.toLowerCase();
  return languageText({
    en: `Enter ${name}'s POS PIN to ${small}.`,
    id: `Masukkan PIN POS ${name} untuk ${small}.`,
    'zh-CN': `输入 ${name} 的 POS PIN 以${action}。`,
    ko: `${action}하려면 ${name}의 POS PIN을 입력하세요.`,
    ja: `${action}するには ${name} のPOS PINを入力してください。`,
  });
}
