import { html, type Markup } from '../../../shared/page/html';
import type { ReplyTo, SentTo } from '../../../shared/requests/service';
import { rowById } from '../../../shared/row-by-id';
import { switchField } from '../../../shared/screen/fields';
import { toast } from '../../../shell/dialogs/notices';
import { api } from '../../../shell/request/request';
import { beginCacheGeneration, cachedPosRequest } from '../../../shell/request/request-cache';
import { state } from '../../../shell/state';
import { tr } from '../../../shell/texts/language';

/** An outlet's settings by their scope and key: "qr.pay_first". Their values are of any kind. */
export type ClassicSettings = Record<string, unknown>;

/** An outlet's settings, read once in a cache generation. */
export function classicSettings(force = false, storeId = state.storeId): Promise<ClassicSettings> {
  const load = async () => {
    const company = companyOf(storeId) ?? '';
    const { data } = await api<ReplyTo<'GET /api/settings'>>(`/api/settings?store_id=${storeId}&company_id=${company}`);
    return Object.fromEntries(data.map(({ scope, key, value }) => [`${scope}.${key}`, value]));
  };
  return cachedPosRequest(`classic-settings:${storeId}`, force, load, Number.POSITIVE_INFINITY);
}

function companyOf(storeId: number | null): number | null | undefined {
  return rowById(state.boot?.stores, storeId)?.company_id;
}

/**
 * Writes one of them. Whoever is done with writing begins a new cache generation. Who waits for anything before this names the
 * outlet: another one may be open by then.
 */
export function saveClassicSetting(
  scope: string,
  key: string,
  value: unknown,
  storeId = state.storeId,
): Promise<unknown> {
  const company_id = companyOf(storeId);
  const body: SentTo<'PUT /api/settings'> = {
    ...(company_id && { company_id }),
    store_id: storeId,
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
export async function saveSetting(setting: string, value: unknown, storeId = state.storeId): Promise<boolean> {
  const [scope = '', key = ''] = setting.split('.');
  try {
    await saveClassicSetting(scope, key, value, storeId);
    beginCacheGeneration();
    toast(tr('Setting saved.'));
    return true;
  } catch (failure) {
    toast((failure as Error).message, 'error');
    return false;
  }
}
