import { androidPosHost } from '../../shell/android-host';
import { onSignInScreen } from '../../shell/navigation/visible-screen';
import { state } from '../../shell/state';
import { receiveNativeBarcode } from './scanned-barcode';

/** A longer pause ends what is typed in one go. Wireless scanners stumble now and then. */
const PAUSE_MS = 100;
/** No hand keeps to this from key to key, but for one roll of its fingers. */
const SCANNER_MS = 35;
const ONE_ROLL = 5;
/** And that never gets this quick. */
const ROLL_MS = 12;
const SHORTEST_CODE = 3;
/** What is printed on products. Scales and calculators type less. */
const SHORTEST_PRODUCT_CODE = 8;

/** What people type into. */
const FIELDS = 'input:not([type="radio"]):not([type="checkbox"]), select, textarea, [contenteditable]';
/** Here people scan what they look for: a receipt, a card, a coupon. */
const TAKES_CODES = '[type="search"]:not(#pos-search), #scanner-field, [name="code"]';
/** Whoever put the cursor into a dialog's field means that one, but no code is an amount: its Enter would pay with it. */
const IN_DIALOG = ['#modal-root', 'dialog', '.modal'].map(dialog => `${dialog} :not([inputmode="decimal"])`).join();
const MODIFIER = /^(Shift|CapsLock|Control|Alt|AltGraph|NumLock)$/;

interface Typed {
  code: string;
  began: number;
  last: number;
  /** Makes the field that has the focus as it was before. */
  restore(): void;
}

let typed: Typed | null = null;
let lastScan = Number.NEGATIVE_INFINITY;

/**
 * In browsers, a scanner types its code and Enter, wherever the focus is. Nothing may hear of that Enter: it would press
 * a button, or send a form.
 */
export function watchKeyboardScanner(): void {
  addEventListener('keydown', onKey, true);
}

function onKey(event: KeyboardEvent): void {
  const { key, timeStamp, target } = event;
  // A browser that fills in a form tells of keys without a name.
  if (!key || MODIFIER.test(key)) return;
  const before = typed && timeStamp - typed.last <= PAUSE_MS ? typed : null;
  typed = null;
  const field = target instanceof Element ? target.closest(FIELDS) : null;
  if (key === 'Enter' || key === 'Tab') {
    // Some end a code with two of these.
    const isSecondEnd = timeStamp - lastScan <= PAUSE_MS;
    const isCode = before && isScan(before, timeStamp, !!field);
    const isTaken = isCode && takesScans(field);
    const ends = isTaken || (isCode && before.code.length >= SHORTEST_PRODUCT_CODE && isOfficeAmount(field));
    if (!isSecondEnd && !ends) return;
    event.preventDefault();
    event.stopImmediatePropagation();
    if (!ends) return;
    lastScan = timeStamp;
    before.restore();
    if (isTaken) receiveNativeBarcode({ value: before.code, source: 'keyboard' });
  } else if (key.length === 1 && !event.repeat && !event.isComposing && !event.ctrlKey && !event.metaKey) {
    typed = before ?? { code: '', began: timeStamp, last: timeStamp, restore: noteField(field) };
    typed.code += key;
    typed.last = timeStamp;
    // A blank in a code presses buttons, too.
    if (key === ' ' && before && !field) event.preventDefault();
  }
}

function isScan({ code: { length }, began }: Typed, ended: number, inField: boolean): boolean {
  const quickest = inField && length <= ONE_ROLL ? ROLL_MS : SCANNER_MS;
  return length >= SHORTEST_CODE && ended - began <= length * quickest;
}

/** The office's fields take barcodes for what is edited there; the app takes scans by itself. */
function takesScans(field: Element | null): boolean {
  if (!state.boot || onSignInScreen() || document.getElementById('kuvo-service-maintenance')) return false;
  return !androidPosHost() && !(field && (state.route !== 'pos' || field.matches(`${TAKES_CODES}, ${IN_DIALOG}`)));
}

/** There, too, no code is an amount: its Enter would save a stock of billions. */
function isOfficeAmount(field: Element | null): boolean {
  return state.route !== 'pos' && !!field?.matches('[data-number], [type="number"]');
}

function noteField(field: Element | null): () => void {
  if (
    !(field instanceof HTMLInputElement || field instanceof HTMLTextAreaElement || field instanceof HTMLSelectElement)
  )
    return () => {};
  const { value } = field;
  const marks = { ...field.dataset };
  const isMarked = !(field instanceof HTMLSelectElement) && !!value && String(document.getSelection()) === value;
  return () => {
    if (field.value === value) return;
    field.value = value;
    field.dispatchEvent(new Event('input', { bubbles: true }));
    // A list has told of each choice by a letter.
    if (field instanceof HTMLSelectElement) field.dispatchEvent(new Event('change', { bubbles: true }));
    // Such as that the next digit replaces an amount.
    Object.assign(field.dataset, marks);
    if (isMarked) (field as HTMLInputElement).select();
  };
}
