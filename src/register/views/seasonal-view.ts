import { toast } from '../../shell/dialogs/notices';
import { $, $$ } from '../../shell/dom';
import { api } from '../../shell/request/request';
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
  await change(button, 'Seasonal price window deleted.', () => api(`${PRICES}/${id}`, { method: 'DELETE' }));
}

async function saveWindow(form: HTMLFormElement): Promise<void> {
  const fields = new FormData(form);
  const text = (name: string) => String(fields.get(name) ?? '');
  const start_time = epochFromStoreDateTime(text('start_time'));
  const end_time = epochFromStoreDateTime(text('end_time'));
  if (Number(end_time) <= Number(start_time)) {
    toast('End date and time must be later than the start.', 'error');
    return;
  }
  const window = {
    ...{ store_id: state.storeId, item_id: Number(text('item_id')), price: Number(text('price')) },
    ...{ member_price: text('member_price') === '' ? null : Number(text('member_price')), start_time, end_time },
    active: fields.has('active'),
  };
  const edited = state.cashierSeasonalPriceId;
  const [url, method] = edited ? [`${PRICES}/${edited}`, 'PATCH'] : [PRICES, 'POST'];
  const button = $<HTMLButtonElement>('[type="submit"]', form)!;
  await change(button, edited ? 'Seasonal price updated.' : 'Seasonal price window added.', () =>
    api(url, { method, body: JSON.stringify(window) }),
  );
}

async function change(button: HTMLButtonElement, done: string, send: () => Promise<unknown>): Promise<void> {
  button.disabled = true;
  try {
    await send();
    state.cashierSeasonalPriceId = null;
    toast(done);
    await renderPOS(true);
  } catch (failure) {
    button.disabled = false;
    toast((failure as Error).message, 'error');
  }
}
