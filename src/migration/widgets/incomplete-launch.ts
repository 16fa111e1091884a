/*
 * Draws a form that opens a run's companies for new sales before their migration is finished, and
 * sends the requests for it. `mount` draws the markup once and then keeps the button and the
 * selects in step with the fields through one rule, run on each input and change. A click pauses
 * the import first if the offer asks for it, then posts the opening. A failure at either step goes
 * to the status line and to `onError`. The closure remembers a pause that was made, so another try
 * goes straight to the opening.
 */
import { draw, html, type Markup, raw } from '../../shared/page/html';
import { failureSentence } from '../../shared/requests/failure-sentence';
import { isRefusal } from '../../shared/requests/refusal';
import type { SentTo } from '../../shared/requests/service';
import type { Administrator, IncompleteLaunch } from '../../shared/requests/service/migration/launch';

export interface IncompleteLaunchOptions {
  /** The run's. */
  id: string;
  /**
   * Unless its `status` is 'available', nothing is drawn and the host stays as it was.
   */
  data: IncompleteLaunch | null | undefined;
  /** The console's own requests. */
  api: (url: string, options: { method: string; body: string }) => Promise<unknown>;
  /** The offer as it is now. */
  readOffer?: () => Promise<IncompleteLaunch | null | undefined>;
  /**
   * Awaited, so the form stays busy until whatever this returns has settled.
   */
  onOpened: (reply: unknown) => unknown;
  onError: (error: unknown) => void;
}

const LONGEST_REASON = 1000;
/**
 * Counted after trimming, so spaces alone don't make a reason.
 */
const SHORTEST_REASON = 5;

/** Offers to open the companies for new sales while their history still comes over. */
export function mount(host: HTMLElement | null | undefined, options: IncompleteLaunchOptions): void {
  const { id, data, api, readOffer, onOpened, onError } = options;
  if (!host || data?.status !== 'available') return;
  draw(host, formMarkup(data));
  const field = <Field extends HTMLElement>(name: string) => host.querySelector<Field>(`[data-launch="${name}"]`)!;
  const [accepted, separately] = [field<HTMLInputElement>('accept'), field<HTMLInputElement>('separately')];
  const reason = field<HTMLTextAreaElement>('reason');
  const button = field<HTMLButtonElement>('open');
  const selects = [...host.querySelectorAll<HTMLSelectElement>('[data-company]')];
  const tell = (text: string) => {
    field('status').textContent = text;
  };
  let isBusy = false;
  // True from the start when the offer needs no pause. Otherwise a pause that went through sets
  // it, and later tries skip that request.
  let isPaused = !data.pause_required;
  // Unlike `isPaused`, this is set only by a pause made or confirmed through this form, so a
  // failure doesn't speak of a pause where none was needed.
  let hasPaused = false;
  // Tells a failed opening from a failed pause: only after the opening was sent can the companies
  // be open in spite of an error.
  let isOpening = false;

  const applyRule = () => {
    // Every company needs a choice, unless accounts are managed separately. An offer without
    // companies has no selects and so lacks nothing here.
    const lacksAdministrator = !separately.checked && selects.some(({ value }) => !value);
    const isUnexplained = reason.value.trim().length < SHORTEST_REASON;
    button.disabled = isBusy || !accepted.checked || isUnexplained || lacksAdministrator;
    // Disabling a select keeps its value, so a choice made before comes back when the box is
    // unticked.
    for (const select of selects) select.disabled = isBusy || separately.checked;
  };

  const open = async () => {
    if (isBusy || button.disabled) return;
    const administrators = separately.checked ? [] : selects.map(administratorOf);
    // Put together before anything is awaited: the opening sends what the form held at the click,
    // even if the reason is edited while the pause is being saved.
    const body: SentTo<'POST /api/zorim/migrations/runs/{id}/open-incomplete'> = {
      administrators,
      manage_accounts_separately: separately.checked,
      accept_incomplete: true,
      confirmation: `GO LIVE ${id}`,
      reason: reason.value.trim(),
    };
    const post = (path: string, content: object) =>
      api(`/api/zorim/migrations/runs/${encodeURIComponent(id)}/${path}`, {
        method: 'POST',
        body: JSON.stringify(content),
      });
    /** A pause that went through, whoever made it, is not made again. */
    const pause = async () => {
      tell('Saving the pause before opening…');
      // A pause can take effect although its request failed, so the offer is read again. Only one
      // that is still available and no longer asks for a pause counts as paused. Without
      // `readOffer`, or when that read fails too, the first failure is thrown on and the opening
      // is never sent.
      await post('pause', {}).catch(async failure => {
        const offer = await readOffer?.().catch(() => null);
        if (offer?.status !== 'available' || offer.pause_required) throw failure;
      });
      isPaused = true;
      hasPaused = true;
    };
    isBusy = true;
    applyRule();
    try {
      if (!isPaused) await pause();
      tell('Opening the selected companies…');
      isOpening = true;
      const reply = await post('open-incomplete', body);
      tell('Open for new sales. Migration findings remain available.');
      await onOpened(reply);
    } catch (error) {
      // Conditions that don't hold leave `false`, which is filtered out below. When the pause went
      // through and the opening then failed without being refused, the line gives the failure, the
      // pause and the advice to look, in that order.
      const more = [
        hasPaused && 'The import is paused at its checkpoint.',
        isOpening && !isRefusal(error) && 'The companies may be open all the same: close this window and look.',
      ];
      tell([failureSentence(error), ...more].filter(Boolean).join(' '));
      onError(error);
    } finally {
      // Reset before the rule runs, since the rule keeps the button disabled for as long as
      // `isBusy` is set.
      isBusy = false;
      isOpening = false;
      applyRule();
    }
  };

  applyRule();
  host.addEventListener('input', applyRule);
  host.addEventListener('change', applyRule);
  button.addEventListener('click', open);
}

/**
 * An empty choice would become user 0 here. The rule in `mount` prevents that, as the button stays
 * disabled while a select that counts is empty.
 */
function administratorOf({ dataset, value }: HTMLSelectElement): Administrator {
  return { company_id: Number(dataset['company']), user_id: Number(value) };
}

function formMarkup({
  progress = {},
  companies = [],
  stores = [],
  users = [],
  pause_required,
}: IncompleteLaunch): Markup {
  const count = (value: number | undefined) => (value ?? 0).toLocaleString();
  const figures = [
    `${count(progress.processed_rows)} / ${count(progress.total_rows)} rows processed`,
    `${count(progress.unfinished_tables)} unfinished tables`,
    `${count(progress.failed_rows)} skipped/failed rows`,
    `${count(progress.retained_errors)} retained errors`,
    `verification: ${progress.verification ?? ''}`,
  ];
  // Stores and users are matched by `company_id`, so an administrator can only be chosen from the
  // company's own users.
  const sections = companies.map(({ id, name }) => {
    const outlets = stores.filter(({ company_id }) => company_id === id).map(store => store.name);
    const people = users
      .filter(({ company_id }) => company_id === id)
      .map(user => html`<option value="${user.id}">${user.name} · ${user.phone || user.email}</option>`);
    return html`<div><p><b>${name}</b> · ${outlets.join(', ')}</p>
      <label class="labelled-field"><span>Company administrator</span><span class="field"><select data-company="${id}"><option value="">Choose a migrated user</option>${raw(people)}</select></span></label></div>`;
  });
  const pausing = pause_required && 'This action pauses the import at its saved checkpoint before opening. ';
  return html`<section class="incomplete-launch">
    <h3>Go live with incomplete migration</h3>
    <p>Open these companies for new POS sales now. Imported menus, stock, balances and historical reports may be incomplete or contain unresolved findings. Review them before relying on them.</p>
    <p class="quiet">${figures.join(' · ')}</p>
    ${raw(sections)}
    <label class="tick-line"><input type="checkbox" data-launch="separately"><span>I will manage administrators and temporary passwords in User password management.</span></label>
    <label class="labelled-field"><span>Reason for opening before the migration finishes</span><span class="field"><textarea data-launch="reason" rows="2" maxlength="${LONGEST_REASON}"></textarea></span></label>
    <label class="tick-line"><input type="checkbox" data-launch="accept"><span>I accept the incomplete data and unresolved findings for these companies.</span></label>
    <p>${pausing}After opening, use Resume / retry to continue the same migration. Live edits and POS activity are preserved; conflicts stay recorded for review. Generate a temporary password in User passwords for accounts that cannot sign in.</p>
    <button class="button primary" type="button" data-launch="open" disabled>${pause_required ? 'Pause import and go live' : 'Go live with incomplete migration'}</button>
    <p role="status" aria-live="polite" data-launch="status"></p>
  </section>`;
}
