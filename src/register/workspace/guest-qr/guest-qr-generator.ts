/*
 * Lets the cashier choose a lifetime, has the service issue a guest ordering code and hands the
 * result to the dialog that shows it. The settings come from `state.posData` when they are there
 * and from the service otherwise; a disabled feature ends with a notice before any dialog opens. A
 * code issued successfully is also put at the head of the recent list in `state.posData`, so the
 * next opening shows it without a new read.
 */
import { html, type Markup, raw } from '../../../shared/page/html';
import type { GuestQrConfig } from '../../../shared/records';
import type { ReplyTo, SentTo } from '../../../shared/requests/service';
import { currentStore } from '../../../shell/current-outlet';
import { closeModal, modal } from '../../../shell/dialogs/dialogs';
import { toast } from '../../../shell/dialogs/notices';
import { $ } from '../../../shell/dom';
import { api } from '../../../shell/request/request';
import { beginCacheGeneration } from '../../../shell/request/request-cache';
import { sendChange } from '../../../shell/request/send-change';
import { state } from '../../../shell/state';
import { tr } from '../../../shell/texts/language';
import { titleCase } from '../../../shell/texts/name-text';
import { dateTime } from '../../../shell/texts/store-time';
import { guestQrLifetime } from '../../ticket/channel/floor-texts';
import { showTemporaryGuestQr } from './guest-qr-code';

/**
 * The lifetimes on offer, in hours. Zero stands first, so the browser selects it when the
 * configured default matches none of them.
 */
const HOURS = [0, 1, 2, 3, 4, 5, 6];
const SHOWN_BEFORE = 6;

/** Asks how long a guest's ordering code shall work, and has the service issue it. */
export async function openTemporaryGuestQrGenerator(): Promise<void> {
  // A configuration read here is used for this dialog only and is not stored in `state`. If the
  // read fails, the error goes to the caller.
  const config = state.posData?.guestQrConfig ?? (await readConfig());
  if (!config.enabled) {
    toast('Enable Guest QR, Customer QR ordering, and Dine-in mode in Online Store → Outlet settings first.', 'error');
    return;
  }
  modal({
    title: tr('Generate guest QR'),
    subtitle: currentStore()?.name ?? tr('this outlet'),
    subtitleIsName: true,
    body: html`<form id="guest-qr-form" class="bill-form">
      <label class="labelled-field"><span>Valid for</span>
        <span class="field"><select name="hours">${raw(HOURS.map(hours => lifetime(hours, config)))}</select></span>
      </label>
      <div class="note"><strong>Security behavior</strong><p>Guest QR codes never expire by default. Choose a time limit only when needed. You can revoke a link at any time.</p></div>
      ${raw(config.recent?.length > 0 && recentCodes(config.recent))}
    </form>`,
    footer: html`<button type="button" class="button" id="cancel-guest-qr">Cancel</button>
      <button type="submit" form="guest-qr-form" class="button primary" id="issue-guest-qr">Generate unique QR</button>`,
  });
  $('#cancel-guest-qr')!.addEventListener('click', () => closeModal());
  const form = $<HTMLFormElement>('#guest-qr-form')!;
  // The submit button sits in the footer outside the form and is tied to it by its `form`
  // attribute. Listening for the submit covers that button and the keyboard alike, and the default
  // is prevented because it would load a new page.
  form.addEventListener('submit', event => {
    event.preventDefault();
    void issue(Number($<HTMLSelectElement>('select', form)!.value), $<HTMLButtonElement>('#issue-guest-qr')!);
  });
}

async function readConfig(): Promise<GuestQrConfig> {
  const address = `/api/temporary-guest-qr/config?store_id=${state.storeId}`;
  return (await api<ReplyTo<'GET /api/temporary-guest-qr/config'>>(address)).data;
}

function lifetime(hours: number, { default_hours = 0 }: GuestQrConfig): Markup {
  // Compared as numbers, so a default of 3 or '3' marks the option for three hours; a missing
  // default counts as 0.
  const chosen = hours === Number(default_hours) && html` selected`;
  return html`<option value="${hours}"${raw(chosen)}>${guestQrLifetime(hours)}</option>`;
}

function recentCodes(recent: GuestQrConfig['recent']): Markup {
  // Takes the entries from the front, where `issue` puts new ones: with eight in the list, the
  // last two are left out.
  const rows = recent.slice(0, SHOWN_BEFORE).map(
    ({ cashier_name, create_time, duration_hours, status }) => html`<li>
      <span><strong data-no-translate>${cashier_name || tr('Cashier')}</strong><small>${dateTime(create_time)} · ${guestQrLifetime(duration_hours)}</small></span>
      <span class="badge">${titleCase(status)}</span>
    </li>`,
  );
  return html`<section><h3>Recently issued</h3><ul class="guest-qr-recent">${raw(rows)}</ul></section>`;
}

async function issue(duration_hours: number, button: HTMLButtonElement): Promise<void> {
  // A form can be submitted again while the first request runs; this keeps one submission from
  // issuing two codes.
  if (button.disabled) return;
  const label = button.textContent;
  button.disabled = true;
  button.textContent = 'Generating…';
  try {
    const asked: SentTo<'POST /api/temporary-guest-qr'> = { store_id: state.storeId, duration_hours };
    const { data } = await sendChange<ReplyTo<'POST /api/temporary-guest-qr'>>('/api/temporary-guest-qr', {
      method: 'POST',
      body: JSON.stringify(asked),
    });
    beginCacheGeneration();
    const config = state.posData?.guestQrConfig;
    // Adds what a list row needs: the name of the signed-in cashier and the status of a code just
    // issued.
    const issued = { ...data, cashier_name: state.boot!.user.name, status: 'active' };
    if (config) config.recent = [issued, ...(config.recent ?? [])];
    // If the cashier has closed the dialog meanwhile, the code is not forced onto the screen, but
    // it is already in the recent list.
    if (button.isConnected) showTemporaryGuestQr(data);
  } catch (failure) {
    // Only a failure gives the button back, with its former label, so the cashier can try again.
    // After a success the dialog with the code follows instead.
    button.disabled = false;
    button.textContent = label;
    toast((failure as Error).message, 'error');
  }
}
