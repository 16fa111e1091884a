/*
 * Draws one form of guest-ordering settings for the open outlet and writes its values back. Each
 * setting goes by one name of the form `scope.key` throughout: it finds the stored value, names
 * the form field, and is split again when it is written. The outlet's id is taken once, before the
 * first wait, and goes with the first read, the later re-read and the writes, so they all concern
 * the same outlet. A save ends in a new cache generation and a forced redraw.
 */
import { draw, html, raw } from '../../../shared/page/html';
import { documentSaver } from '../../../shared/screen/document-saver';
import { fieldIn, selectField, switchField } from '../../../shared/screen/fields';
import { bindFormSheet, sheetIsSaved } from '../../../shared/screen/form-sheet';
import { toast } from '../../../shell/dialogs/notices';
import { $ } from '../../../shell/dom';
import { notePage } from '../../../shell/late-replies';
import { route } from '../../../shell/navigation/router';
import { can } from '../../../shell/permissions';
import { beginCacheGeneration } from '../../../shell/request/request-cache';
import { services } from '../../../shell/services';
import { state } from '../../../shell/state';
import { tr } from '../../../shell/texts/language';
import { ticket } from '../../../subsystems';
import { headWithOutlet, type PageTexts } from './page-head';
import { classicSettings, saveClassicSetting } from './page-settings';

/**
 * `initial` counts only while the outlet has no stored value for `name`.
 */
type Switch = readonly [name: string, label: string, about: string, initial: boolean];

/**
 * Drives both drawing and reading back, so an entry added here appears on the page, in this order,
 * and in what is saved. Each name must hold a scope and a key with one dot between them, as the
 * write splits it there.
 */
const SWITCHES: readonly Switch[] = [
  [
    'qr.customer_ordering_enabled',
    'Customer QR ordering',
    'Allow customers to submit real orders from published QR links.',
    true,
  ],
  [
    'qr.temporary_guest_enabled',
    'Guest QR',
    'Allow cashiers to issue a unique dine-in QR. It never expires unless a time limit is chosen.',
    false,
  ],
  [
    'qr.pay_first',
    'Scan Table QR-Code needs payment first',
    'Customer must pay before the order is sent to the kitchen.',
    false,
  ],
  [
    'qr.select_guest_count',
    'Scan Table QR-Code needs guest number',
    'Ask guests to confirm the party size; otherwise it defaults to one.',
    true,
  ],
  ['online.dine_in_enabled', 'Dine-in mode', 'Allow table orders from the online menu.', true],
  ['online.pickup_enabled', 'Takeaway / pickup mode', 'Allow pickup orders from the online menu.', true],
  [
    'online.pickup_offline_payment',
    'Pickup supports offline payment',
    'Let pickup customers choose pay at cashier.',
    true,
  ],
];

/**
 * Kept apart from the switches because it is a number picked from a list. Zero, the choice without
 * a time limit, is also what shows when nothing is stored.
 */
const LIFETIME = 'qr.temporary_guest_default_hours';
const HOURS = [0, 1, 2, 3, 4, 5, 6];

/** How guests may order by themselves. */
export async function renderClassicPrimitiveSettings(texts: PageTexts, force: boolean): Promise<void> {
  // Taken before the wait, so that settings arriving after someone has gone on to another page are
  // not drawn over it.
  const isHere = notePage();
  const { storeId } = state;
  const stored = await classicSettings(force, storeId);
  if (!isHere()) return;
  const mayChange = can('settings', 'update');
  // `??` lets a stored false stand: dine-in mode stored as false stays off although it starts as
  // true. Only a missing or null value falls back to `initial`.
  const switches = SWITCHES.map(([name, label, about, initial]) =>
    switchField({
      name,
      label: tr(label),
      hint: tr(about),
      on: Boolean(stored[name] ?? initial),
    }),
  );
  const lifetime = selectField(
    {
      name: LIFETIME,
      label: tr('Lifetime'),
      value: Number(stored[LIFETIME] ?? 0),
      hint: tr(
        'Table and outlet QR codes never expire. This dropdown only sets the default for cashier-issued guest QR codes.',
      ),
    },
    HOURS.map(hours => ({ value: hours, label: ticket.guestQrLifetime(hours) })),
  );
  const host = $('#main-content')!;
  draw(
    host,
    html`${raw(headWithOutlet(texts))}
      <form class="card settings-sheet">
        <header><h2>${tr(texts.title)}</h2><p class="quiet">${tr(texts.about)}</p></header>
        ${raw(switches)}
        <section class="settings-part">
          <div><h3>${tr('Default guest QR lifetime')}</h3><p class="quiet">${tr('Never expires is the default. The cashier can choose an optional time limit when generating a guest QR.')}</p></div>
          ${raw(lifetime)}
        </section>
        <footer><button type="submit" class="button primary">${tr('Save')}</button></footer>
      </form>`,
  );
  const form = $<HTMLFormElement>('form.settings-sheet', host)!;
  const saver = documentSaver(form, {
    stored,
    read: settingsIn,
    // Forced, so the comparison is made with what the server holds now and not with the cached
    // answer that the form was drawn from.
    readNow: () => classicSettings(true, storeId),
    async write(settings) {
      // When a write fails this throws, and the message, the saved mark and the redraw below are
      // all skipped.
      await writeAll(settings, storeId);
      toast(tr('Settings saved.'));
      sheetIsSaved(form);
      void route(true);
    },
  });
  bindFormSheet(services, form, mayChange, saver);
}

/**
 * Gives back the same keys as `stored`, with booleans for the switches. A select's value is text,
 * so the lifetime is turned into a number: "3" becomes 3.
 */
function settingsIn(form: HTMLFormElement): Record<string, unknown> {
  const switches = SWITCHES.map(([name]) => [name, fieldIn(form, name).checked]);
  return { ...Object.fromEntries(switches), [LIFETIME]: Number(fieldIn(form, LIFETIME).value) };
}

async function writeAll(settings: Record<string, unknown>, storeId: number | null): Promise<void> {
  // Waits for every write to end, even after one has failed. With `Promise.all` the first failure
  // would start the new cache generation while other writes were still under way, and a read in
  // between could keep old values.
  const writes = await Promise.allSettled(
    Object.entries(settings).map(([name, value]) => {
      // "qr.pay_first" is sent as scope "qr" and key "pay_first".
      const [scope, key] = name.split('.') as [string, string];
      return saveClassicSetting(scope, key, value, storeId);
    }),
  );
  // Some may be stored although others failed.
  beginCacheGeneration();
  // The first failure in the order of the settings, not in time. Throwing it tells the caller that
  // the save did not fully succeed.
  const failed = writes.find(write => write.status === 'rejected');
  if (failed) throw failed.reason;
}
