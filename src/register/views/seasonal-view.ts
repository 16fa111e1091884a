import { toast } from '../../shell/dialogs/notices';
import { $, $$ } from '../../shell/dom';
import { type Change, save } from '../../shell/request/save';
import { state } from '../../shell/state';
import { tr } from '../../shell/texts/language';
import { epochFromStoreDateTime } from '../../shell/texts/store-time';
import { renderPOS } from './render-pos';
import { tellFailure } from './tell-failure';

const PRICES = '/api/seasonal-prices';

export function bindSeasonalPrices(): void {
  onPress('data-seasonal-item', id => choose(Number(id), null));
  onPress('data-seasonal-edit', id => choose(state.cashierSeasonalItemId, Number(id)));
  onPress('data-seasonal-cancel', () => choose(state.cashierSeasonalItemId, null));
  onPress('data-seasonal-delete', deleteWindow);
  const form = $<HTMLFormElement>('#seasonal-price-form');
  form?.addEventListener('submit', event => {
    event.preventDefault();
    if (form.reportValidity()) void saveWindow(form);
  });
}

function onPress(attribute: string, act: (id: string, button: HTMLButtonElement) => Promise<unknown>): void {
  for (const button of $$<HTMLButtonElement>(`[${attribute}]`))
    button.addEventListener('click', () => tellFailure(act(button.getAttribute(attribute)!, button)));
}

function choose(itemId: number | null, priceId: number | null): Promise<unknown> {
  Object.assign(state, { cashierSeasonalItemId: itemId, cashierSeasonalPriceId: priceId });
  return renderPOS();
}

async function deleteWindow(id: string, button: HTMLButtonElement): Promise<void> {
  const question = 'Delete this seasonal price window? The item will use another active window or its normal price.';
  if (!confirm(tr(question))) return;
  await change(button, `${PRICES}/${id}`, { method: 'DELETE', done: 'Seasonal price window deleted.' });
}

async function saveWindow(form: HTMLFormElement): Promise<void> {
  const values = new FormData(form);
  const text = (name: string) => String(values.get(name) ?? '');
  const start_time = epochFromStoreDateTime(text('start_time'));
  const end_time = epochFromStoreDateTime(text('end_time'));
  if (Number(end_time) <= Number(start_time)) {
    toast('End date and time must be later than the start.', 'error');
    return;
  }
  const fields = {
    ...{ store_id: state.storeId, item_id: Number(text('item_id')), price: Number(text('price')) },
    ...{ member_price: text('member_price') === '' ? null : Number(text('member_price')), start_time, end_time },
    active: values.has('active'),
  };
  const edited = state.cashierSeasonalPriceId;
  const button = $<HTMLButtonElement>('[type="submit"]', form)!;
  if (edited) await change(button, `${PRICES}/${edited}`, { method: 'PATCH', fields, done: 'Seasonal price updated.' });
  else await change(button, PRICES, { method: 'POST', fields, done: 'Seasonal price window added.' });
}

async function change(button: HTMLButtonElement, url: string, window: Change): Promise<void> {
  button.disabled = true;
  try {
    await save(url, window);
    state.cashierSeasonalPriceId = null;
    await renderPOS(true);
  } catch (failure) {
    button.disabled = false;
    toast((failure as Error).message, 'error');
  }
}
