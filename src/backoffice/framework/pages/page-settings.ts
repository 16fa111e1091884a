import { html, type Markup } from '../../../shared/page/html';
import type { ReplyTo, SentTo } from '../../../shared/requests/service';
import { switchField } from '../../../shared/screen/fields';
import { currentStore } from '../../../shell/current-outlet';
import { toast } from '../../../shell/dialogs/notices';
import { api } from '../../../shell/request/request';
import { beginCacheGeneration, cachedPosRequest } from '../../../shell/request/request-cache';
import { state } from '../../../shell/state';
import { tr } from '../../../shell/texts/language';

/** An outlet's settings by their scope and key: "qr.pay_first". Their values are of any kind. */
export type ClassicSettings = Record<string, unknown>;

/** The current outlet's settings, read once in a cache generation. */
export function classicSettings(force = false): Promise<ClassicSettings> {
  const { storeId } = state;
  const load = async () => {
    const company = currentStore()?.company_id ?? '';
    const { data } = await api<ReplyTo<'GET /api/settings'>>(`/api/settings?store_id=${storeId}&company_id=${company}`);
    return Object.fromEntries(data.map(({ scope, key, value }) => [`${scope}.${key}`, value]));
  };
  return cachedPosRequest(`classic-settings:${storeId}`, force, load, Number.POSITIVE_INFINITY);
}

/** Writes one of them. Whoever is done with writing begins a new cache generation. */
export function saveClassicSetting(scope: string, key: string, value: unknown): Promise<unknown> {
  const company_id = currentStore()?.company_id;
  const body: SentTo<'PUT /api/settings'> = {
    ...(company_id && { company_id }),
    store_id: state.storeId,
    scope,
    key,
    value,
  };
  return api('/api/settings', { method: 'PUT', body: JSON.stringify(body) });
}

/** A switch of a settings page, named by scope and key. What was never stored is on. */
export function settingToggle(setting: string, label: string, value: unknown): Markup {
  const on = value === undefined || Boolean(value);
  return switchField({ name: setting, label: tr(label), on, more: html`data-setting="${setting}"` });
}

/** Saves one such control, tells how that went, and answers whether it did. */
export async function saveSetting(setting: string, value: unknown): Promise<boolean> {
  const [scope = '', key = ''] = setting.split('.');
  try {
    await saveClassicSetting(scope, key, value);
    beginCacheGeneration();
    toast(tr('Setting saved.'));
    return true;
  } catch (failure) {
    toast((failure as Error).message, 'error');
    return false;
  }
}
