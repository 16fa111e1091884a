/*
 * Reads an outlet's receipt profile, completes it to a full set of templates and stores single
 * options in it. A save reads the newest profile, runs it through templatesOf, changes one option
 * and sends the three templates back together. Its result then goes through syncCheckerMode, which
 * writes the checker's switch into the profiles held in memory, so that they agree with what was
 * stored without being read again.
 */
import type { ReceiptProfile, TemplateFlags, TemplateName } from '../../print';
import { deepCopy } from '../../shared/deep-copy';
import { normalizeFontScale } from '../../shared/printing/font-scale';
import type { CashierProfile, PosData } from '../../shared/records';
import type { ReplyTo, SentTo } from '../../shared/requests/service';
import { api } from '../../shell/request/request';
import { keptRead } from '../../shell/request/request-cache';
import { sendChange } from '../../shell/request/send-change';
import { state } from '../../shell/state';
import { registerCatalog, workspace } from '../../subsystems';
import { GIVE_UP_AFTER_MS } from '../settings-autosave';

export type Templates = Record<TemplateName, TemplateFlags>;
export type OptionValue = boolean | number;

/**
 * Lobby has to stand before checker: templatesOf fills gaps in this order and derives a missing
 * checker from the lobby.
 */
const NAMES: readonly TemplateName[] = ['lobby', 'kitchen', 'checker'];

/** How the outlet's documents look. */
export async function readReceiptProfile(storeId: number | null): Promise<ReceiptProfile> {
  const url = `/api/receipt-profile?store_id=${storeId}`;
  return (await registerCatalog.readPosPrintSettings<ReplyTo<'GET /api/receipt-profile'>>(url)).data ?? {};
}

/** The outlet's templates, whole: what nobody has set yet is as the editor lists it. */
export function templatesOf({ layout }: ReceiptProfile): Templates {
  // The loop below writes into the templates. Without the copy it would change the caller's
  // profile, and the two calls in saveTemplateOption would share their objects.
  const stored = deepCopy(layout?.templates ?? {});
  // With no templates stored at all, the checker comes from the defaults too. firstChecker serves
  // profiles that have some templates but no checker.
  const templates = (layout?.templates ? stored : defaults()) as Templates;
  for (const name of NAMES) {
    templates[name] ??= name === 'checker' ? firstChecker(templates.lobby) : defaults()[name];
    templates[name].font_scale = normalizeFontScale(templates[name].font_scale);
  }
  templates.lobby.checker = !!templates.lobby.checker;
  return templates;
}

function defaults(): Templates {
  const flags = (name: TemplateName) =>
    workspace.cashierTemplateGroups[name].flatMap(({ options }) => options.map(({ key, on }) => [key, on]));
  // Each template becomes an object of option keys with their preset state, built anew on each
  // call, so callers may write into it.
  return Object.fromEntries(NAMES.map(name => [name, Object.fromEntries(flags(name))])) as Templates;
}

/** For outlets whose templates are older than the checker's. */
function firstChecker(lobby: TemplateFlags = {}): TemplateFlags {
  return { bilingual: !!lobby.bilingual, large_item_font: false, quantity_first: true, mark_items: false };
}

/** Stores one option, beside what other registers have changed of the templates meanwhile. */
export async function saveTemplateOption(
  storeId: number | null,
  name: TemplateName,
  key: string,
  value: OptionValue,
): Promise<ReceiptProfile> {
  const newest = await readNewest(storeId);
  const templates = templatesOf(newest);
  // A second call gives a separate copy, so the change on the next line does not reach the earlier
  // state.
  const before = { layout: { templates: templatesOf(newest) } };
  Object.assign(templates[name], { [key]: value });
  const body = JSON.stringify({
    store_id: storeId,
    layout: { templates },
  } satisfies SentTo<'PUT /api/receipt-profile'>);
  const options = { method: 'PUT', body, before, timeoutMs: GIVE_UP_AFTER_MS };
  const { data } = await sendChange<ReplyTo<'PUT /api/receipt-profile'>>('/api/receipt-profile', options);
  // Later spreads win: the answer over what was read, and a layout in the answer over the
  // templates just sent. An answer without data leaves the sent templates standing.
  const saved = { ...newest, ...data, layout: { templates, ...data?.layout } };
  syncCheckerMode(storeId, templatesOf(saved).lobby.checker === true);
  return saved;
}

async function readNewest(storeId: number | null): Promise<ReceiptProfile> {
  const url = `/api/receipt-profile?store_id=${storeId}`;
  return (await api<Partial<ReplyTo<'GET /api/receipt-profile'>>>(url, { timeoutMs: GIVE_UP_AFTER_MS })).data ?? {};
}

/** Placing an order asks the profile, and without the network the saved copy, whether a checker prints. */
export function syncCheckerMode(storeId: number | null, prints: boolean): void {
  // The register may have moved to another outlet while the save was under way; its profiles then
  // stay as they are.
  if (state.storeId !== storeId) return;
  const { snapshot } = state.offlineMode;
  const copies = [state.posData, snapshot?.storeId === storeId ? snapshot?.posData : null];
  // A profile without a store_id counts as this outlet's, and an id given as text matches too: '7'
  // equals 7. With a null storeId nothing matches, because Number(null) is 0.
  const isOwn = (profile?: CashierProfile | null) => !!profile && Number(profile.store_id ?? storeId) === storeId;
  const kept = keptRead<CashierProfile>(`cashierProfile:${storeId}`);
  for (const profile of [state.cashierProfile, kept, ...copies.map(data => data?.cashierProfile)])
    if (profile && isOwn(profile)) profile.checker_mode = prints;
  for (const data of copies) {
    const lobby = isOwn(data?.cashierProfile) && savedLobby(data!);
    if (lobby) lobby.checker = prints;
  }
}

function savedLobby({ offlineViews }: PosData): TemplateFlags | undefined {
  // Hands out the object inside the saved copy itself, so that setting its checker changes that
  // copy.
  return (offlineViews?.receiptProfile as ReceiptProfile | undefined)?.layout?.templates?.lobby;
}
