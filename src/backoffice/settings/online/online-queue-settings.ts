/*
 * Lets staff switch the online queue on, write a note for guests and keep the table categories
 * with their party sizes. renderQueueSettings loads the settings, draws the sheet with an empty
 * table and fills it from rows, the array its listeners share. Before a category is added or
 * removed, read copies the typed values into rows; redraw then builds the table from them and
 * check renews ranges and messages. Without that read, a redraw would bring back old values. A
 * save reads the same rows.
 */
import { draw, html, type Markup, raw } from '../../../shared/page/html';
import type { QueueCategory } from '../../../shared/records';
import type { ReplyTo, SentTo } from '../../../shared/requests/service';
import type { QueueSettings } from '../../../shared/requests/service/settings';
import { documentSaver } from '../../../shared/screen/document-saver';
import { fieldIn, switchField, textArea } from '../../../shared/screen/fields';
import { bindFormSheet, sheetIsSaved } from '../../../shared/screen/form-sheet';
import type { Translate } from '../../../shared/screen/services';
import type { OnlineServicePage } from '../../framework/pages/online-service';

/**
 * The serials offered to new categories, in this order; their number also limits how many
 * categories the button can add.
 */
const LETTERS = [...'ABCDEFGHIJKLMNOPQRSTUVWXYZ'];

/** Whether guests can queue by themselves, and for which kinds of tables. */
export async function renderQueueSettings(page: OnlineServicePage): Promise<void> {
  const { api, tr, can, toast, host, head, store } = page;
  // Serves the first drawing and, as readNow, the saver, so both get the settings in the shape
  // that settingsOf gives.
  const readSettings = async () =>
    settingsOf((await api<ReplyTo<'GET /api/queue-settings'>>(`/api/queue-settings?store_id=${store?.id}`)).data);
  const stored = await readSettings();
  // The user may have gone elsewhere while the settings were loading; drawing now would cover that
  // page.
  if (!page.isHere()) return;
  // Both rights are needed. If one is missing, the category fields are disabled and the buttons to
  // add and remove are left out.
  const mayChange = can('settings', 'update') && can('features', 'update');
  // Starts as the stored array itself. read puts a new array in its place before anything is added
  // or removed, so stored.categories keeps its loaded state.
  let rows = stored.categories;
  draw(host, html`${raw(head)}${raw(sheet(tr, stored, mayChange))}`);
  const form = host.querySelector<HTMLFormElement>('form')!;
  const body = form.querySelector('tbody')!;
  const redraw = () => {
    draw(body, html`${raw(rows.map((row, index) => categoryRow(tr, row, index, mayChange)))}`);
    check();
  };
  const read = () => {
    rows = [...body.querySelectorAll('tr')].map((row, index) => {
      const value = (name: string) => row.querySelector<HTMLInputElement>(`[name="${name}"]`)!.value;
      // The id has no field and is taken from the entry at the same position, so the table and
      // rows must match in order and length whenever this runs. An emptied number field is read as
      // 0.
      return {
        id: rows[index]!.id,
        name: value('name').trim(),
        serial: value('serial'),
        min_people: Number(value('min_people')),
        max_people: Number(value('max_people')),
      };
    });
  };
  // Works from rows, not from the fields, which is why the input listener calls read first. Equal
  // limits pass: 4–4 is a range, while 5–4 puts the message on the maximum field.
  const check = () => {
    for (const [index, row] of [...body.querySelectorAll('tr')].entries()) {
      const { min_people, max_people } = rows[index]!;
      row.querySelector('[data-range]')!.textContent = `(${min_people}–${max_people})`;
      const message = max_people < min_people ? tr('Maximum people must be at least minimum people.') : '';
      row.querySelector<HTMLInputElement>('[name="max_people"]')!.setCustomValidity(message);
    }
  };
  redraw();

  body.addEventListener('input', () => {
    read();
    check();
  });
  // One listener on the table body also serves the rows that redraw puts there later.
  body.addEventListener('click', ({ target }) => {
    const row = (target as Element).closest('[data-remove-category]')?.closest('tr');
    if (!row) return;
    read();
    // sectionRowIndex counts within the table body, without the heading row, so it equals the
    // position in rows.
    rows.splice(row.sectionRowIndex, 1);
    redraw();
  });
  // The button is missing for users who may not change anything, hence the optional call.
  form.querySelector('[data-add-category]')?.addEventListener('click', () => {
    read();
    // Takes the first letter no category uses: with A and C taken, a new one gets B.
    const serial = LETTERS.find(letter => rows.every(row => row.serial !== letter));
    if (rows.length >= LETTERS.length || !serial) return;
    rows.push({ id: null, name: '', serial, min_people: 1, max_people: 4 });
    redraw();
    body.querySelector<HTMLInputElement>('tr:last-child [name="name"]')!.focus();
  });
  const saver = documentSaver(form, {
    stored,
    read() {
      // This calls the read declared above, not the method itself, whose name is not in scope in
      // its own body. It fills rows before they are returned.
      read();
      return { active: fieldIn(form, 'active').checked, note: fieldIn(form, 'note').value, categories: rows };
    },
    readNow: readSettings,
    together: [['min_people', 'max_people']],
    async write(settings) {
      const body: SentTo<'PUT /api/queue-settings'> = { store_id: store?.id, ...settings };
      await api('/api/queue-settings', { method: 'PUT', body: JSON.stringify(body) });
      toast(tr('Queue settings saved.'));
      // The sheet is marked as saved before the redraw replaces it.
      sheetIsSaved(form);
      await page.redraw();
    },
  });
  bindFormSheet(page, form, mayChange, saver);
}

/** In the words in which they are saved. */
function settingsOf({ rules, categories }: QueueSettings) {
  // An empty serial falls back to the code, and then to an empty text. The sizes fall back only
  // when missing: no sizes give 1 and 4, but a stored 0 stays 0.
  const rows = categories.map(
    ({ id, name, code, data: { serial, min_people, max_people } = {} }): QueueCategory => ({
      id,
      name,
      serial: serial || code || '',
      min_people: min_people ?? 1,
      max_people: max_people ?? 4,
    }),
  );
  return { active: rules.active, note: rules.note, categories: rows };
}

function sheet(tr: Translate, { active, note = '' }: QueueSettings['rules'], mayChange: boolean): Markup {
  const heads = ['Serial No.', 'Table categories', 'Min. people', 'Max. people', '', ''];
  const add = html`<button type="button" class="button" data-add-category>＋ ${tr('Add category')}</button>`;
  return html`<form class="card settings-sheet wide" novalidate>
    <section class="settings-part">${raw(switchField({ name: 'active', label: tr('Online queue'), on: active }))}</section>
    <section class="settings-part">
      <div class="part-head"><div><h2>${tr('Queue setting')}</h2><p class="quiet">${tr('Queue table type')}</p></div>${raw(mayChange && add)}</div>
      <table class="queue-types"><thead><tr>${raw(heads.map(head => html`<th>${head && tr(head)}</th>`))}</tr></thead><tbody></tbody></table>
    </section>
    <section class="settings-part">
      ${raw(textArea({ name: 'note', label: tr('Memo'), value: note, isName: true, hint: tr('Remarks will be displayed when joining the queue.'), placeholder: tr('Enter notes'), more: html`maxlength="1000"` }))}
    </section>
    <footer><button type="submit" class="button primary">${tr('Save')}</button></footer>
  </form>`;
}

/**
 * The position serves only the spoken labels, which would otherwise be the same in each row. The
 * range cell is left empty here, and check fills it after each redraw.
 */
function categoryRow(tr: Translate, category: QueueCategory, index: number, mayChange: boolean): Markup {
  const { name, serial, min_people, max_people } = category;
  const cell = (field: string, label: string, value: string | number, more: Markup) =>
    html`<td data-title="${tr(label)}"><span class="field"><input name="${field}" value="${value}" required aria-label="${tr(label)} ${index + 1}" data-no-translate ${raw(more)}${!mayChange && ' disabled'}></span></td>`;
  const figure = html`type="number" min="1" max="100" step="1" inputmode="numeric"`;
  const remove = html`<button type="button" class="button icon-only" data-remove-category aria-label="${tr('Remove category')} ${name || serial}">×</button>`;
  return html`<tr>
    ${raw(cell('serial', 'Serial No.', serial, html`maxlength="3" pattern="[A-Za-z]{1,3}" title="${tr('One to three letters.')}"`))}
    ${raw(cell('name', 'Table categories', name, html`maxlength="120"`))}
    ${raw(cell('min_people', 'Min. people', min_people, figure))}${raw(cell('max_people', 'Max. people', max_people, figure))}
    <td data-range class="quiet"></td><td>${raw(mayChange && remove)}</td></tr>`;
}
