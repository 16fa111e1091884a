import { draw, html } from '../../../../shared/page/html';
import type { Store } from '../../../../shared/records';
import type { ReplyTo } from '../../../../shared/requests/service';
import { fieldIn } from '../../../../shared/screen/fields';
import { DEFAULT_TIME_ZONE } from '../../../../shared/time/wall-clock';
import { syncStoreRecord } from '../../../../shell/current-outlet';
import { toast } from '../../../../shell/dialogs/notices';
import { showApp } from '../../../../shell/navigation/app-shell';
import { api } from '../../../../shell/request/request';
import { state } from '../../../../shell/state';
import { tr, trAbout } from '../../../../shell/texts/language';
import type { RecordSteps } from '../record-steps';
import { followProvince } from '../steps/suppliers';
import { bindLocation } from './outlet-location';
import { bindTimeZone } from './outlet-time-zone';

const USUAL_RADIUS_M = 100;

/** What the form of an outlet does beyond its fields. */
export const outletSteps: RecordSteps = {
  defaults: () => ({ timezone: DEFAULT_TIME_ZONE, attendance_radius_m: USUAL_RADIUS_M }),
  async read(id) {
    const { data } = await api<ReplyTo<'GET /api/branding'>>(`/api/branding?store_id=${id}`);
    return { logo_url: data.store?.url ?? null, logo_id: data.store?.id ?? null };
  },
  bind(form, { record }) {
    // An outlet that the operator has made has none yet, and the list would begin with its first.
    if (!record['attendance_radius_m']) fieldIn(form, 'attendance_radius_m').value = String(USUAL_RADIUS_M);
    bindTimeZone(form);
    followProvince(form);
    bindLocation(form);
    bindLogo(form);
  },
  async afterSave(saved, form) {
    const store = saved as unknown as Store;
    // After a lost reply it was found in a list, and the session doesn't know it yet.
    syncStoreRecord(store);
    await uploadLogo(store, form);
    state.storeId ??= Number(store.id);
    showApp();
  },
};

const logoIn = (form: HTMLFormElement) => form.querySelector<HTMLInputElement>('[data-outlet-logo-input]')!;

/** Shows what was chosen; nothing is sent before the outlet is saved. */
function bindLogo(form: HTMLFormElement): void {
  let address = '';
  logoIn(form).addEventListener('change', ({ target }) => {
    URL.revokeObjectURL(address);
    const logo = (target as HTMLInputElement).files?.[0];
    if (!logo) return;
    address = URL.createObjectURL(logo);
    draw(form.querySelector('[data-outlet-logo-preview]')!, html`<img src="${address}" alt="">`);
  });
}

/** The outlet is saved by now: a logo that doesn't get through takes nothing away from it. */
async function uploadLogo(store: Store, form: HTMLFormElement): Promise<void> {
  const logo = logoIn(form).files?.[0];
  if (!logo) return;
  const body = new FormData();
  body.append('scope', 'store');
  body.append('store_id', String(store.id));
  body.append('alt_text', `${store.name} outlet logo`);
  body.append('image', logo);
  try {
    const { url, data } = await api<ReplyTo<'POST /api/branding/logo'>>('/api/branding/logo', { method: 'POST', body });
    syncStoreRecord({ ...store, logo_url: url ?? data?.url });
  } catch (failure) {
    toast(trAbout(tr((failure as Error).message), 'Outlet saved, but the logo could not be uploaded: {x}'), 'error');
  }
}
