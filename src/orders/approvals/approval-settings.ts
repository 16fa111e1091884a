/*
 * Opens a dialog of switches for automatic approval and saves them as one value. The settings are
 * read first, and the dialog opens only if that worked and it is still wanted. From then on the
 * switches write to a working copy, while the first reading stays untouched as the base for
 * saving. The saver also gets a way to read afresh, so a type that somebody else enabled meanwhile
 * is kept.
 */
import { Bike, type IconNode, ShoppingBag, Store, Utensils } from 'lucide';
import { html, type Markup, raw } from '../../shared/page/html';
import { icon } from '../../shared/page/icon';
import type { ReplyTo, SentTo } from '../../shared/requests/service';
import { documentSaver } from '../../shared/screen/document-saver';
import { switchField } from '../../shared/screen/fields';
import { formDialog } from '../../shared/screen/form-dialog';
import type { Services, Translate } from '../../shared/screen/services';

interface ApprovalPage extends Pick<Services, 'api' | 'toast' | 'modal' | 'closeModal'> {
  /** Asked before a dialog opens late: whether it is still wanted. */
  noteOpening?(): () => boolean;
  storeId: number;
  tr?: Translate;
}

/** Which orders need no cashier. It goes back whole, with what is not shown here. */
type ApprovalSettings = Partial<Record<string, unknown>>;

/** Two ways to fetch an order, and one setting. */
const ORDER_TYPES: readonly [field: string, label: string, shape: IconNode][] = [
  ['dine_in', 'Dine In', Utensils],
  ['pickup', 'Take Away', ShoppingBag],
  ['delivery', 'Delivery', Bike],
  ['pickup', 'Pick Up', Store],
];

/** Asks which types of customers' orders the outlet accepts by itself. */
export async function openApprovalSettings(page: ApprovalPage): Promise<void> {
  const { api, toast, storeId, tr = String } = page;
  // Must be taken before the read, because it is the wait for the reply that may make the dialog
  // unwanted. Without `noteOpening` it opens regardless.
  const isWanted = page.noteOpening?.() ?? (() => true);
  const readNow = async () =>
    (await api<ReplyTo<'GET /api/qr-approvals/settings'>>(`/api/qr-approvals/settings?store_id=${storeId}`)).data;
  let stored: ApprovalSettings;
  try {
    stored = await readNow();
  } catch (failure) {
    // No dialog opens without a reading, so nobody can save over settings that were not seen.
    toast(tr((failure as Error).message), 'error');
    return;
  }
  if (!isWanted()) return;
  // A copy, since `follow` writes into it and `stored` must remain as it was read.
  const settings = { ...stored };
  formDialog(
    { ...page, tr },
    {
      id: 'approval-settings',
      title: tr('Settings'),
      body: settingsMarkup(settings, tr),
      submit: tr('Save settings'),
      // Change events bubble, so one listener on the form serves every switch.
      bind: form => form.addEventListener('change', ({ target }) => follow(form, target as HTMLInputElement, settings)),
      saver: form =>
        documentSaver(form, {
          stored: { value: stored },
          // Copied again, so that later switching can't alter a value already handed to the saver.
          read: () => ({ value: { ...settings } }),
          readNow: async () => ({ value: await readNow() }),
          write: ({ value }) =>
            api('/api/settings', {
              method: 'PUT',
              body: JSON.stringify({
                store_id: storeId,
                scope: 'online',
                key: 'auto_approval',
                value,
              } satisfies SentTo<'PUT /api/settings'>),
            }),
        }),
      saved: () => toast(tr('Approval settings saved.')),
    },
  );
}

/**
 * Keeps switches of the same name alike. Turning on Take Away sets `pickup` to true and checks
 * Pick Up as well. Setting `checked` from code fires no change event, so this doesn't call itself
 * again.
 */
function follow(form: HTMLFormElement, { name, checked }: HTMLInputElement, settings: ApprovalSettings): void {
  settings[name] = checked;
  for (const same of form.querySelectorAll<HTMLInputElement>(`[name="${name}"]`)) same.checked = checked;
}

/**
 * A setting that is missing shows as off, and both `pickup` rows read the same key.
 */
function settingsMarkup(settings: ApprovalSettings, tr: Translate): Markup {
  const types = ORDER_TYPES.map(
    ([name, label, shape]) =>
      html`<div class="approval-type">${raw(icon(shape))}${raw(switchField({ name, label: tr(label), on: !!settings[name] }))}</div>`,
  );
  const nalvoOnly = switchField({
    name: 'nalvo_only',
    label: tr('Automatically approve Kuvo POS orders only'),
    hint: tr(
      'When enabled, orders from other platforms require manual approval. The order-type switches above still apply.',
    ),
    on: !!settings['nalvo_only'],
  });
  return html`<div>
      <h3>${tr('Automatically approve orders')}</h3>
      <p class="quiet">${tr('Orders are accepted automatically for the types you enable.')}</p>
    </div>
    <div class="approval-types">${raw(types)}</div>
    <p class="quiet">${tr('Take Away and Pick Up share Kuvo POS’s pickup channel; these switches stay in sync.')}</p>
    ${raw(nalvoOnly)}
    <p class="note quiet">${tr('When kitchen auto-print is enabled in POS Print settings, approved orders follow the configured food and drinks routes. Pay-first orders wait for full payment.')}</p>`;
}
