/*
 * Draws a group of radio buttons for tables and keeps it in step with the size of the party. The
 * form itself holds the state: render writes name and capacity into the cards, and refresh reads
 * them back together with the party size and the search text. Mounting puts the picker in place,
 * listens to those fields and runs refresh once, and every later change goes through refresh
 * again.
 */
import { html, type Markup, nodesOf, raw } from '../../shared/page/html';

export interface ChoosableTable {
  id: number | string;
  name: string;
  capacity: number;
}

type Words = (text: string) => string;

const asWritten: Words = text => text;
/**
 * Six tables are shown without a search field, seven with one.
 */
const SEARCHED_FROM = 7;

/** A choice of tables; the store chooses one for whoever doesn't care. */
export function render(tables: readonly ChoosableTable[], tr: Words = asWritten): Markup {
  const cards = tables.map(
    ({ id, name, capacity }) => html`<label class="table-card" data-table-card data-capacity="${capacity}">
      <input type="radio" name="table_id" value="${id}" aria-label="${tr('Choose table')}: ${name}">
      <span><b data-no-translate>${name}</b><small>${capacity} ${tr('seats')}</small><small data-too-small hidden>${tr('Too small for your group')}</small></span>
    </label>`,
  );
  const search = html`<label class="labelled-field"><span>${tr('Search tables')}</span><span class="field"><input type="search" data-table-search placeholder="${tr('Table name')}"></span></label>`;
  // This text is fixed when drawing, but refresh decides whether it is seen. Without tables there
  // is no visible card, so it shows at once.
  const none = tables.length ? 'No matching tables.' : 'No specific tables are listed. The store will assign a table.';
  return html`<fieldset class="table-picker" data-table-picker>
    <legend>${tr('Choose a table')}</legend>
    <p>${tr('Choose a table, or let the store assign one.')}</p>
    ${raw(tables.length >= SEARCHED_FROM && search)}
    <div class="table-cards">
      <label class="table-card"><input type="radio" name="table_id" value="" checked><span><b>${tr('Any available table')}</b><small>${tr('Let the store choose')}</small></span></label>
      ${raw(cards)}
    </div>
    <p data-no-tables hidden>${tr(none)}</p>
    <p data-table-status aria-live="polite"></p>
    <small>${tr('Table availability is confirmed by the store for your selected date and time.')}</small>
  </fieldset>`;
}

interface PickerOptions {
  form: HTMLFormElement;
  tables: readonly ChoosableTable[];
  tr?: Words;
}

/** Puts the picker into a form, ahead of its notes, and keeps it fitting the party. */
export function mount({ form, tables, tr = asWritten }: PickerOptions): void {
  // A repeated mount replaces the picker, so the form never holds two groups named table_id.
  form.querySelector('[data-table-picker]')?.remove();
  const notes = form.querySelector('[name="notes"]');
  // The picker goes before the whole label around the notes, not inside it.
  const place = notes?.closest('label, .labelled-field') ?? notes;
  const content = nodesOf(render(tables, tr));
  if (place) place.before(content);
  else form.append(content);

  const picker = form.querySelector<HTMLElement>('[data-table-picker]')!;
  const update = () => refresh(form, picker, tr);
  picker.addEventListener('change', update);
  picker.querySelector('[data-table-search]')?.addEventListener('input', update);
  form.querySelector('[name="party_size"]')?.addEventListener('input', update);
  // The form may already hold a party size, and the status line is empty until this first run.
  update();
}

function refresh(form: HTMLFormElement, picker: HTMLElement, tr: Words): void {
  // An empty, missing or unreadable size counts as 1, and so do 0 and negative numbers.
  const party = Math.max(1, Number(form.querySelector<HTMLInputElement>('[name="party_size"]')?.value) || 1);
  // Without a search field the text is empty, which every name contains, so all cards stay
  // visible.
  const wanted = picker.querySelector<HTMLInputElement>('[data-table-search]')?.value.trim().toLowerCase() ?? '';
  const any = picker.querySelector<HTMLInputElement>('[value=""]')!;
  const cards = [...picker.querySelectorAll<HTMLElement>('[data-table-card]')];
  let wasTooSmall = false;
  for (const card of cards) {
    const choice = card.querySelector('input')!;
    const isTooSmall = Number(card.dataset['capacity']) < party;
    // A disabled radio button isn't submitted, so the choice first moves to the one with the empty
    // value, which leaves it to the store. For a party of 5, a chosen table with capacity 4 is
    // given up this way. Both buttons share a name, so checking one clears the other.
    if (isTooSmall && choice.checked) {
      any.checked = true;
      wasTooSmall = true;
    }
    choice.disabled = isTooSmall;
    card.classList.toggle('too-small', isTooSmall);
    card.querySelector<HTMLElement>('[data-too-small]')!.hidden = !isTooSmall;
    // The search only hides cards. A chosen table that doesn't match stays chosen and is still
    // named in the status.
    card.hidden = !nameOf(card).toLowerCase().includes(wanted);
  }
  picker.querySelector<HTMLElement>('[data-no-tables]')!.hidden = cards.some(card => !card.hidden);
  const chosen = cards.find(card => card.querySelector('input')!.checked);
  // The warning lasts until the next refresh, which then finds no card chosen and names the free
  // choice.
  picker.querySelector('[data-table-status]')!.textContent = wasTooSmall
    ? tr('Your selected table is too small. Let the store choose a suitable table.')
    : `${tr('Selected')}: ${chosen ? nameOf(chosen) : tr('Any available table')}`;
}

function nameOf(card: HTMLElement): string {
  return card.querySelector('b')!.textContent ?? '';
}
