/*
 * Runs the seasonal price form and the buttons around it. Choosing an item or a window puts ids in
 * the shared state and asks for a redraw from loaded data. Saving and deleting share one path,
 * which locks the button, waits for the request, ends the editing and draws from fresh data. Input
 * is checked before it is sent, and failures are told as toasts.
 */
import type { SeasonalPrice } from '../../shared/records';
import type { ReplyTo, SentTo } from '../../shared/requests/service';
import { fieldIn, readNumber, showFieldError } from '../../shared/screen/fields';
import { wrongField } from '../../shared/screen/form-dialog';
import { toast } from '../../shell/dialogs/notices';
import { $, $$ } from '../../shell/dom';
import { api } from '../../shell/request/request';
import { formSaver, save } from '../../shell/request/save';
import { state } from '../../shell/state';
import { tr } from '../../shell/texts/language';
import { epochFromStoreDateTime } from '../../shell/texts/store-time';
import { renderPOS } from './render-pos';
import { tellFailure } from './tell-failure';

const PRICES = '/api/seasonal-prices';

/** What tells one window from another. */
const SIGNS = ['item_id', 'price', 'start_time', 'end_time'] as const;

/**
 * Listeners go on the elements present at the time of the call, so it has to run after the markup
 * is on the screen.
 */
export function bindSeasonalPrices(): void {
  onPress('data-seasonal-item', id => choose(Number(id), null));
  onPress('data-seasonal-edit', id => choose(state.cashierSeasonalItemId, Number(id)));
  onPress('data-seasonal-cancel', () => choose(state.cashierSeasonalItemId, null));
  onPress('data-seasonal-delete', deleteWindow);
  const form = $<HTMLFormElement>('#seasonal-price-form');
  if (!form) return;
  const known = state.posData?.seasonalPrices ?? [];
  // Without a window on the form, the number is NaN, which equals no id: nothing is stored, and
  // the form adds.
  const stored = known.find(({ id }) => id === Number(form.dataset['window']));
  const send = formSaver<SeasonalPrice, SentTo<'POST /api/seasonal-prices'>>(form, {
    stored,
    known,
    url: PRICES,
    read: windowIn,
    list: async () => (await api<ReplyTo<'GET /api/seasonal-prices'>>(`${PRICES}?store_id=${state.storeId}`)).data,
    // Compared as numbers, so "15000" matches 15000. Windows that differ only in member price or
    // activity count as the same.
    isSame: (row, sent) => SIGNS.every(name => Number(row[name]) === Number(sent[name])),
    done: stored ? 'Seasonal price updated.' : 'Seasonal price window added.',
  });
  form.addEventListener('submit', event => {
    event.preventDefault();
    const complaint = wrongField(form, tr) ?? wrongPrice(form);
    if (complaint) showFieldError(fieldIn(form, complaint.field), complaint.message);
    else void saveWindow(form, send);
  });
}

/** Prices are whole rupiah, and nobody is paid for taking something. */
function wrongPrice(form: HTMLFormElement) {
  const isWrong = (field: string) => {
    // A null reading counts as 0 and passes; 12500.5 and -1 don't.
    const price = readNumber(fieldIn(form, field).value) ?? 0;
    return !Number.isInteger(price) || price < 0;
  };
  const field = ['price', 'member_price'].find(isWrong);
  return field && { field, message: tr('Enter an amount in whole rupiah.') };
}

function onPress(attribute: string, act: (id: string, button: HTMLButtonElement) => Promise<unknown>): void {
  for (const button of $$<HTMLButtonElement>(`[${attribute}]`))
    button.addEventListener('click', () => tellFailure(act(button.getAttribute(attribute)!, button)));
}

/**
 * Both ids change together, so choosing another item also ends the editing of a window.
 */
function choose(itemId: number | null, priceId: number | null): Promise<unknown> {
  Object.assign(state, { cashierSeasonalItemId: itemId, cashierSeasonalPriceId: priceId });
  return renderPOS(false, true);
}

async function deleteWindow(id: string, button: HTMLButtonElement): Promise<void> {
  const question = 'Delete this seasonal price window? The item will use another active window or its normal price.';
  if (!confirm(tr(question))) return;
  const done = 'Seasonal price window deleted.';
  await change(button, () => save(`${PRICES}/${id}`, { method: 'DELETE', done }));
}

/**
 * An unticked checkbox has no entry in the form data, so its presence alone tells whether the
 * window is active.
 */
function windowIn(form: HTMLFormElement) {
  const values = new FormData(form);
  const text = (name: string) => String(values.get(name) ?? '');
  return {
    store_id: state.storeId,
    item_id: Number(text('item_id')),
    price: readNumber(text('price'))!,
    member_price: readNumber(text('member_price')),
    start_time: epochFromStoreDateTime(text('start_time'))!,
    end_time: epochFromStoreDateTime(text('end_time'))!,
    active: values.has('active'),
  };
}

async function saveWindow(form: HTMLFormElement, send: () => Promise<unknown>): Promise<void> {
  const { start_time, end_time } = windowIn(form);
  // Equal times are refused too. Returning here leaves the button enabled for another try.
  if (Number(end_time) <= Number(start_time)) {
    toast('End date and time must be later than the start.', 'error');
    return;
  }
  await change(document.querySelector<HTMLButtonElement>('[type="submit"][form="seasonal-price-form"]')!, send);
}

async function change(button: HTMLButtonElement, send: () => Promise<unknown>): Promise<void> {
  button.disabled = true;
  try {
    await send();
    // Cleared only after the request succeeded and before the redraw, which reads it; a failed
    // request keeps the window in editing.
    state.cashierSeasonalPriceId = null;
    await renderPOS(true);
  } catch (failure) {
    button.disabled = false;
    toast((failure as Error).message, 'error');
  }
}
