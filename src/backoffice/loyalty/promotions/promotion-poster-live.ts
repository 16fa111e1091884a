/*
 * Keeps a poster inside the promotion's form in step with what is typed, and opens the large one
 * on demand. Each input or change event runs load, which redraws at once if the outlet is the same
 * and otherwise fetches that outlet's QR code first. Until the code has come, the poster is drawn
 * without it and the preview button is disabled. A failed request leaves a message and a retry
 * button.
 */
import { draw } from '../../../shared/page/html';
import type { Promotion, PromotionPosterData } from '../../../shared/records';
import type { ReplyTo, SentTo } from '../../../shared/requests/service';
import { fieldIn } from '../../../shared/screen/fields';
import { currentStore } from '../../../shell/current-outlet';
import { api } from '../../../shell/request/request';
import { state } from '../../../shell/state';
import { language, tr } from '../../../shell/texts/language';
import { openPromotionPoster } from './promotion-poster-dialog';

/**
 * The part of a poster that depends on the outlet alone. The promotion is left out because it is
 * read from the draft at each drawing.
 */
type Outlet = Omit<PromotionPosterData, 'promotion'>;

const PICTURE = 'data:image/png;base64,';

/** Keeps the poster in the promotion's form as the form is. Each outlet is asked for its code once. */
export function showLivePoster(form: HTMLFormElement, draft: () => Partial<Promotion>): void {
  const find = <Found extends HTMLElement>(selector: string) => form.querySelector<Found>(selector)!;
  const stage = find('[data-promotion-poster-inline]');
  const preview = find<HTMLButtonElement>('[data-preview-promotion]');
  const status = find('[data-promotion-poster-status]');
  const retry = find('[data-promotion-poster-retry]');
  // Holds promises rather than answers, so that going back to an outlet whose request is still
  // running joins that request.
  const asked = new Map<number, Promise<Outlet>>();
  let outletId: number | undefined;
  let outlet: Outlet | undefined;
  let shown: PromotionPosterData | undefined;

  const drawPoster = () => {
    if (!form.isConnected) return;
    const store = state.boot?.stores.find(({ id }) => id === outletId) ?? currentStore() ?? {};
    // The outlet's own store and company, once loaded, replace the ones known to the page. Before
    // that, spreading undefined adds nothing.
    shown = { store, company: state.boot?.company ?? {}, ...outlet, promotion: draft() };
    const options = { idPrefix: 'promotion-inline', language: language() };
    const poster = globalThis.NalvoPromotionPoster?.svg(shown, options);
    if (poster) draw(stage, poster);
  };
  const tell = (text: string, isBusy: boolean, mayRetry: boolean) => {
    status.firstElementChild!.textContent = text && tr(text);
    status.hidden = !text;
    retry.hidden = !mayRetry;
    stage.setAttribute('aria-busy', String(isBusy));
  };
  const load = async (force = false) => {
    const id = Number(fieldIn(form, 'store_id').value || state.storeId);
    // Also holds while a request runs or after it has failed: typing then redraws the poster and
    // sends nothing new.
    if (id === outletId && !force) return drawPoster();
    outletId = id;
    outlet = undefined;
    preview.disabled = true;
    tell('Loading outlet QR…', true, false);
    drawPoster();
    if (force) asked.delete(id);
    const request = asked.get(id) ?? readOutlet(id);
    asked.set(id, request);
    // Guards against late answers. If outlet 3 is left for outlet 5 before its answer comes, that
    // answer is not drawn but stays in the map for a return to 3.
    const isCurrent = () => form.isConnected && outletId === id && asked.get(id) === request;
    try {
      const found = await request;
      if (!isCurrent()) return;
      outlet = found;
      preview.disabled = false;
      tell('', false, false);
      drawPoster();
    } catch {
      if (!isCurrent()) return;
      // A failed promise left in the map would be handed out again. The check above comes first,
      // so that an old failure cannot remove the newer request of a retry.
      asked.delete(id);
      tell('Could not load the outlet QR. Retry before previewing or printing.', false, true);
    }
  };

  // The plan picker writes its field from code, which fires no input event; its own bubbling
  // change event is what arrives here.
  for (const event of ['input', 'change']) form.addEventListener(event, () => void load());
  retry.addEventListener('click', () => void load(true));
  preview.addEventListener('click', () => {
    if (outlet && shown) openPromotionPoster(shown);
  });
  void load();
}

/** The service draws the code for an offer; any will do. */
async function readOutlet(id: number): Promise<Outlet> {
  const body: SentTo<'POST /api/promotions/poster-preview'> = {
    company_id: currentStore()?.company_id,
    store_id: id,
    poster_store_id: id,
    name: 'Promotion poster preview',
    scope: 'order',
    discount_type: 'percentage',
    value: 1,
    weekdays: [0, 1, 2, 3, 4, 5, 6],
    start_time: '09:00',
    end_time: '22:00',
    applies_outlet: true,
    applies_delivery: true,
  };
  const { data } = await api<ReplyTo<'POST /api/promotions/poster-preview'>>('/api/promotions/poster-preview', {
    method: 'POST',
    body: JSON.stringify(body),
  });
  const { store, company, qr_data_url } = data;
  // An answer without a PNG code counts as a failure, so the caller offers a retry instead of
  // enabling the preview.
  if (!qr_data_url?.startsWith(PICTURE)) throw new Error('The outlet has no code.');
  return { store, company, qr_data_url };
}
