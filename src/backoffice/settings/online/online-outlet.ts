/*
 * Draws the online settings of one outlet, keeps fields that depend on each other in step, and
 * saves the rules. mount loads the record, draws it with markup, binds gallery, labels and hours,
 * and gives documentSaver the functions that read and write the rules. Hours, tables, prices and
 * introduction are read from the form when it is saved. The chosen labels have no field there:
 * they live in one object, which bindLabels changes and infoIn reads.
 */
import { Pencil } from 'lucide';
import { draw, html, type Markup, raw } from '../../../shared/page/html';
import { icon } from '../../../shared/page/icon';
import type { OnlineOutletRecord, OnlineOutletRules, OutletInfo, OutletLabels } from '../../../shared/records';
import type { ReplyTo } from '../../../shared/requests/service';
import { documentSaver } from '../../../shared/screen/document-saver';
import { amountIn, fieldIn, moneyField, showFieldError, textArea } from '../../../shared/screen/fields';
import { showFailure } from '../../../shared/screen/form-dialog';
import { bindFormSheet } from '../../../shared/screen/form-sheet';
import { openDialogLayer } from '../../../shared/screen/layer';
import type { Services, Translate } from '../../../shared/screen/services';
import { guestWord } from '../../../shared/texts/guest-texts';
import { type OwnWords, pageLanguage, wordsIn } from '../../../shared/texts/own-words';
import { bindGallery, galleryMarkup } from './online-outlet-gallery';
import {
  deliveryHoursMarkup,
  followDayTime,
  followHours,
  hoursIn,
  hoursMarkup,
  PeriodError,
} from './online-outlet-hours';
import { infoSelection, LABELS, labelsForm } from './online-outlet-labels';

/**
 * What mount needs from its caller. Without lang, translate falls back to the language of the
 * page.
 */
export interface OnlineOutletPage extends Pick<Services, 'api' | 'toast'> {
  host: HTMLElement;
  storeId: number;
  editable: boolean;
  lang?: string;
}

/** The office calls the menu "Menu", and here it means the meals of the day. */
const OWN = { Menu: ['Menu', 'Menu', '用餐时段', '메뉴', 'メニュー'] } as const satisfies OwnWords<string>;

/**
 * "Menu" is answered from OWN before the shared translator is asked. Without that translator, or
 * when it returns null or undefined, the English text comes back.
 */
export function translate(text: unknown, language = pageLanguage()): string {
  const english = String(text);
  return english === 'Menu' ? wordsIn(OWN, language).Menu : (globalThis.VezERIR18a?.t(english) ?? english);
}

/** When an outlet is open online, at which tables, and what its page tells of it. */
export async function mount(page: OnlineOutletPage): Promise<void> {
  const { host, storeId, api, editable, toast, lang } = page;
  const tr: Translate = text => translate(text, lang);
  const address = `/api/online-outlets/${storeId}`;
  const { data: record } = await api<ReplyTo<'GET /api/online-outlets/{id}'>>(address);
  // The host can leave the page while the request runs; there is then nothing left to draw into.
  if (!host.isConnected) return;
  draw(host, markup(record, { editable, lang }));
  const form = host.querySelector<HTMLFormElement>('form')!;
  const field = (name: string) => fieldIn(form, name);
  const fail = (failure: Error) => {
    showFailure(form, failure.message);
    toast(failure.message, 'error');
  };
  bindGallery(form.querySelector('[data-gallery]')!, record.photos, page, tr, fail);
  // bindLabels puts new lists into this very object and read takes them from it, so both must get
  // the same reference.
  const labels = labelsOf(record.rules.info);
  bindLabels(form, labels, tr);

  // Ticking all_tables ticks and locks each table's box. Unticking it unlocks the boxes but leaves
  // them ticked, so a narrower choice starts from the full list.
  const follow = () => {
    followHours(form, field, tr);
    const tables = form.querySelectorAll<HTMLInputElement>('[name="table_ids"]');
    const all = field('all_tables').checked;
    for (const table of tables) {
      table.disabled = all;
      if (all) table.checked = true;
    }
  };
  form.addEventListener('change', ({ target }) => {
    followDayTime(field, (target as HTMLInputElement).name);
    follow();
  });
  form.addEventListener('input', () => checkTogether(field, tr));
  // No event has fired yet, so both checks run once for the values just drawn.
  follow();
  checkTogether(field, tr);

  const save = documentSaver(form, {
    stored: record.rules,
    read(): OnlineOutletRules {
      const { by_week, daily_hours, days, delivery_hours } = hoursIn(field);
      const [table_ids, info] = [tablesIn(form, field, record.rules), infoIn(field, labels)];
      return { by_week, daily_hours, table_ids, days, info, delivery_hours };
    },
    // With no-store the browser's cache cannot answer, so these are the rules the server holds
    // now.
    readNow: async () =>
      (await api<ReplyTo<'GET /api/online-outlets/{id}'>>(address, { cache: 'no-store' })).data.rules,
    together: [
      ['enabled', 'start', 'end', 'intervals'],
      ['price_min', 'price_max'],
    ],
    async write(rules) {
      await api(address, { method: 'PUT', body: JSON.stringify(rules) });
      toast(tr('Outlet availability saved.'));
    },
    // Mounting again starts from a freshly loaded record, with a new form and a new labels object.
    redraw: () => mount(page),
  });
  bindFormSheet({ tr, toast }, form, editable, async () => {
    showFailure(form);
    try {
      await save();
    } catch (failure) {
      if (failure instanceof PeriodError) showWrongPeriods(form, field, failure, tr);
      showFailure(form, tr((failure as Error).message));
      // Thrown on, so that bindFormSheet learns of the failed save as well.
      throw failure;
    }
  });
}

/** A wrong text may stand in a closed part, and on a day that is switched off. */
function showWrongPeriods(
  form: HTMLFormElement,
  field: (name: string) => HTMLInputElement,
  failure: PeriodError,
  tr: Translate,
): void {
  // The controls are locked until the save has ended.
  setTimeout(() => {
    const week = form.querySelector<HTMLElement>('[data-week]')!;
    // The weekly part is opened only when the wrong field lies in it; a wrong period elsewhere
    // leaves it as it was.
    if (week.contains(field(failure.field))) week.hidden = false;
    // A disabled field can take neither focus nor typing, so the field of a day that is off is
    // enabled before its error is shown.
    field(failure.field).disabled = false;
    showFieldError(field(failure.field), tr(failure.message));
  });
}

export function markup(
  { rules, tables, photos }: OnlineOutletRecord,
  { editable = true, lang }: { editable?: boolean; lang?: string | undefined } = {},
): Markup {
  const tr: Translate = text => translate(text, lang);
  const { table_ids, info } = rules;
  // Both null and undefined tick each box, but only null also ticks all_tables further down. An
  // outlet for which nobody has chosen yet thus shows its tables ticked and open to change.
  const boxes = tables.map(
    ({ id, name }) =>
      html`<label class="tick-line"><input type="checkbox" class="tick-box" name="table_ids" value="${id}"${(!table_ids || table_ids.includes(id)) && ' checked'}><span data-no-translate>${name}</span></label>`,
  );
  const labels = labelsOf(info);
  const lists = (Object.keys(LABELS) as OutletLabels[]).map(list => {
    const title = tr(LABELS[list].title);
    const edit = html`<button type="button" class="button icon-only" data-edit-labels="${list}" aria-label="${tr('Edit')} ${title}">${raw(icon(Pencil))}</button>`;
    // The labels are joined here just as bindLabels joins them after an edit, so the same list in
    // the same order gives the same value.
    return html`<div class="label-row"><span><strong>${title}</strong><small data-labels="${list}" data-modal-dirty-value="${labels[list].join()}">${summary(labels[list], tr)}</small></span>${raw(editable && edit)}</div>`;
  });
  // A price that is null or missing becomes an empty field, and infoIn turns an empty field back
  // into null.
  const price = (name: 'price_min' | 'price_max', label: string) =>
    moneyField({ name: `info_${name}`, label: tr(label), value: info?.[name] ?? '' });
  return html`<form class="card settings-sheet online-outlet" novalidate>
    <section class="settings-part"><h2>${tr('Outlet Picture')}</h2><div data-gallery>${raw(galleryMarkup(photos, editable, tr))}</div>
      <p class="quiet">${tr('Photos are saved immediately. JPG, PNG or WebP · up to 5 MB each · maximum 10 photos.')}</p></section>
    ${raw(hoursMarkup(rules, tr))}
    <section class="settings-part"><h2>${tr('Set table seat')}</h2>
      <label class="tick-line"><input type="checkbox" class="tick-box" name="all_tables"${table_ids === null && ' checked'}><span>${tr('All current and future tables')}</span></label>
      <div class="table-boxes">${raw(boxes.length ? boxes : html`<p class="quiet">${tr('No active tables in this outlet.')}</p>`)}</div>
      <p class="quiet">${tr('These tables apply to QR ordering and online reservations.')}</p></section>
    <section class="settings-part"><h2>${tr('Avg Bills')}</h2>
      <div class="field-pair">${raw(price('price_min', 'Minimum price'))}${raw(price('price_max', 'Maximum price'))}</div>
      <p class="quiet">${tr('Displayed as a price range on the customer Store Info tab.')}</p></section>
    <section class="settings-part">${raw(lists)}</section>
    <section class="settings-part">${raw(textArea({ name: 'info_introduction', label: tr('Outlet Introduction'), value: info?.introduction ?? '', isName: true, more: html`maxlength="5000"` }))}</section>
    ${raw(deliveryHoursMarkup(rules, tr))}
    <p class="form-failure" role="alert" hidden></p>
    <footer><button type="submit" class="button primary">${tr('Save')}</button></footer>
  </form>`;
}

type Labels = Record<OutletLabels, string[]>;

/**
 * Gives each kind a list, also when there is no info at all. The object is new but its lists are
 * those of the record; bindLabels replaces a list and does not change one in place.
 */
function labelsOf(info: Partial<OutletInfo> = {}): Labels {
  const { food_types = [], dietary = [], meal_times = [], features = [] } = info;
  return { food_types, dietary, meal_times, features };
}

/**
 * Only the display is translated; the lists keep the labels as they are stored.
 */
function summary(labels: readonly string[], tr: Translate): string {
  return labels.map(label => guestWord(label, tr)).join(', ') || tr('No selection');
}

/**
 * The fields alone, without a dialog, form element or button around them. bindLabels adds those
 * itself for the dialog it opens.
 */
export function infoDialogMarkup(
  list: OutletLabels,
  labels: readonly string[],
  { lang }: { lang?: string } = {},
): Markup {
  return labelsForm(list, labels, text => translate(text, lang));
}

/**
 * Opens one list in a dialog and takes the answer into labels and the summary on the sheet.
 * Nothing is sent here: the labels reach the server with the next save of the outlet form.
 */
function bindLabels(form: HTMLFormElement, labels: Labels, tr: Translate): void {
  for (const button of form.querySelectorAll<HTMLElement>('[data-edit-labels]'))
    button.addEventListener('click', () => {
      const list = button.dataset['editLabels'] as OutletLabels;
      const layer = openDialogLayer({
        host: document.querySelector('#modal-root')!,
        tr,
        title: tr(LABELS[list].title),
        isForm: true,
        body: html`<form class="form" id="outlet-labels">${raw(labelsForm(list, labels[list], tr))}</form>`,
        footer: html`<button type="submit" form="outlet-labels" class="button primary">${tr('Save')}</button>`,
      });
      const own = layer.root.querySelector<HTMLFormElement>('#outlet-labels')!;
      own.addEventListener('submit', event => {
        event.preventDefault();
        const ticked = [...own.querySelectorAll<HTMLInputElement>('[name="preset"]:checked')].map(({ value }) => value);
        try {
          // infoSelection throws before the assignment happens, so a refused answer leaves the
          // earlier list in place and the dialog open for correction.
          labels[list] = infoSelection(list, ticked, fieldIn(own, 'custom').value);
        } catch (failure) {
          showFieldError(fieldIn(own, 'custom'), tr((failure as Error).message));
          return;
        }
        const shown = form.querySelector<HTMLElement>(`[data-labels="${list}"]`)!;
        shown.textContent = summary(labels[list], tr);
        // No field of the sheet holds them: whoever goes elsewhere is asked all the same.
        shown.dataset['modalDirtyValue'] = labels[list].join();
        // Changing text and data attributes fires no input event, so one is sent to the form for
        // its listeners, checkTogether among them.
        form.dispatchEvent(new Event('input'));
        layer.close();
      });
    });
}

/** Rules that two fields keep together. */
function checkTogether(field: (name: string) => HTMLInputElement, tr: Translate): void {
  const [start, end] = [field('daily_start'), field('daily_end')];
  // The daily times matter only while opening hours are on and not set by week. Equal times are
  // refused then, but an end before the start passes: 18:00 to 02:00 runs past midnight, while
  // 09:00 to 09:00 gets the message.
  const counts = field('hours_enabled').checked && !field('by_week').checked;
  const isEmpty = counts && start.value === end.value;
  // A custom message keeps the field invalid until it is cleared, so the empty string has to be
  // set as soon as the times differ.
  end.setCustomValidity(isEmpty ? tr('Opening and closing times must be different.') : '');
  const [least, most] = ['info_price_min', 'info_price_max'].map(name => amountIn(field(name)));
  // Needs both prices, as each may be left empty. A minimum of 50000 with a maximum of 50000
  // passes; with 40000 it does not. Comparing as numbers matters, because as text "9" comes after
  // "10".
  const isBackwards = !!least && !!most && Number(most) < Number(least);
  field('info_price_max').setCustomValidity(isBackwards ? tr('Maximum price must be at least minimum price.') : '');
}

/** The tables that were chosen, also those that are closed for now. Where nobody ever chose any, later ones belong to them too. */
function tablesIn(
  form: HTMLFormElement,
  field: (name: string) => HTMLInputElement,
  { table_ids }: Partial<OnlineOutletRules>,
): number[] | null {
  const boxes = [...form.querySelectorAll<HTMLInputElement>('[name="table_ids"]')];
  const chosen = boxes.filter(({ checked }) => checked);
  // Undefined means that no choice was ever stored. If each box is still ticked, or there are no
  // boxes, null is sent and covers later tables too. A stored list stays a list even with each box
  // ticked, unless all_tables is ticked.
  const isUntouched = table_ids === undefined && chosen.length === boxes.length;
  if (field('all_tables').checked || isUntouched) return null;
  // Stored ids without a box are carried along, or a save would drop them. With [1, 7] stored,
  // boxes for 1 and 2, and only 2 ticked, the result is [2, 7].
  const unseen = (table_ids ?? []).filter(id => !boxes.some(({ value }) => Number(value) === id));
  return [...chosen.map(({ value }) => Number(value)), ...unseen];
}

function infoIn(field: (name: string) => HTMLInputElement, labels: Labels): OutletInfo {
  const price = (name: string) => {
    const typed = amountIn(field(name));
    // Number('') would give 0, which is a price of its own, so an empty field has to become null
    // first.
    return typed === '' ? null : Number(typed);
  };
  return {
    ...labels,
    price_min: price('info_price_min'),
    price_max: price('info_price_max'),
    introduction: field('info_introduction').value,
  };
}
