/*
 * Shows the levels of member cards and lets staff add, change and delete them. The page, the
 * editor and the saver each read the levels from the server for the current outlet, so none relies
 * on what another has loaded. A press on a button leads to the editor or to the deletion by the id
 * in its data, and after either one the page is drawn again. Waiting for a reply may outlast the
 * page or the dialog, so both are noted before the request and checked after it.
 */
import { draw, html, type Markup, raw } from '../../shared/page/html';
import type { MemberCardLevel } from '../../shared/records';
import type { ReplyTo, SentTo } from '../../shared/requests/service';
import { type TableOptions, tableMarkup } from '../../shared/screen/data-table';
import { amountIn, decimalField, fieldIn, selectField, switchField, textField } from '../../shared/screen/fields';
import { formDialog } from '../../shared/screen/form-dialog';
import { ask } from '../../shared/screen/layer';
import { planCards } from '../../shared/top-up-plans';
import { noteOpening } from '../../shell/dialogs/dialogs';
import { toast } from '../../shell/dialogs/notices';
import { $, $$ } from '../../shell/dom';
import { notePage } from '../../shell/late-replies';
import { api } from '../../shell/request/request';
import { formSaver, save } from '../../shell/request/save';
import { services } from '../../shell/services';
import { state } from '../../shell/state';
import { tr } from '../../shell/texts/language';
import { idr, number } from '../../shell/texts/money-text';
import { framework } from '../../subsystems';

/**
 * One reply holds the levels as `data`, with the cards and plans that the editor offers.
 */
type Levels = ReplyTo<'GET /api/member-card-levels'>;

/**
 * Kept in English and translated while drawing, so the language of that moment applies.
 */
const STEPS = [
  ['1 · Member has the card', 'Cards stay optional for members.'],
  ['2 · Purchases the plan', 'The selected top-up is the level term.'],
  ['3 · Level activates', 'Future sales earn multiplied points.'],
] as const;

function readLevels(): Promise<Levels> {
  // The outlet is read at the time of the call, so a change of outlet takes effect with the next
  // read.
  return api<Levels>(`/api/member-card-levels?store_id=${state.storeId}`);
}

/** The levels of member cards, which members reach by buying a top-up plan. */
export async function renderMemberCardLevels(): Promise<void> {
  // Has to be noted before the request. A reply that comes after the user has gone elsewhere would
  // otherwise overwrite the new page in #main-content.
  const isHere = notePage();
  const { data } = await readLevels();
  if (!isHere()) return;
  const add = html`<button type="button" class="button primary with-sign" data-level-add>${raw(framework.signed('＋', tr('Level')))}</button>`;
  const steps = STEPS.map(
    ([title, text]) => html`<li><strong>${tr(title)}</strong><span class="quiet">${tr(text)}</span></li>`,
  );
  const host = $('#main-content')!;
  // Comes before the onPress calls, which look for buttons that this puts on the page. Each
  // drawing needs its listeners bound again.
  draw(
    host,
    html`${raw(framework.classicHead('member-levels', add))}
      <ol class="card level-steps">${raw(steps)}</ol>
      <section class="card list-card">
        <header class="card-head"><h2>${tr('Member card levels')}</h2><p class="quiet">${tr('Each top-up plan can qualify one level.')}</p></header>
        ${raw(tableMarkup(data, levelTable()))}
      </section>`,
  );
  // Binds one kind of button to its work. A failure of the work ends here as a notice, so the
  // functions passed in can simply throw.
  const onPress = (mark: string, work: (id: number) => Promise<unknown>) => {
    for (const button of $$<HTMLElement>(mark, host))
      button.addEventListener('click', () => {
        work(Number(button.dataset['id'])).catch((failure: Error) => toast(tr(failure.message), 'error'));
      });
  };
  // The add button has no data-id, which Number turns into NaN. The wrapper drops that, so the
  // editor gets its default null and makes a new level.
  onPress('[data-level-add]', () => openMemberCardLevelEditor());
  onPress('[data-level-edit]', openMemberCardLevelEditor);
  onPress('[data-level-delete]', deleteLevel);
}

function levelTable(): TableOptions<MemberCardLevel> {
  const text = 'Create a prepaid card and top-up plan, then add the level earned by purchasing that plan.';
  const named = (name: string | undefined): Markup => html`<span data-no-translate>${name}</span>`;
  return {
    tr,
    id: ({ id }) => id,
    empty: framework.empty(tr('No card levels'), tr(text)),
    columns: [
      { title: tr('Level'), cell: ({ name }) => html`<strong data-no-translate>${name}</strong>` },
      { title: tr('Card'), cell: ({ card_name }) => named(card_name) },
      {
        title: tr('Qualification term'),
        cell: level => html`${tr('Purchase')} ${raw(named(level.qualifying_topup_plan_name))}`,
      },
      { title: tr('Points'), figure: true, cell: level => html`${number(level.point_multiplier)}×` },
      { title: tr('Members'), figure: true, cell: ({ member_count }) => html`${number(member_count ?? 0)}` },
      { title: tr('Status'), cell: ({ active }) => framework.statusBadge(active ? 'active' : 'inactive') },
    ],
    // These marks and data-id are what onPress looks for in renderMemberCardLevels.
    actions: ({ id }) =>
      html`<button type="button" data-level-edit data-id="${id}">${tr('Edit')}</button><button type="button" class="danger" data-level-delete data-id="${id}">${tr('Delete')}</button>`,
  };
}

async function deleteLevel(id: number): Promise<void> {
  const title = tr('Delete this unused member card level?');
  // Anything but a yes ends it here, before a request is sent.
  if (!(await ask({ host: $('#modal-root')!, tr, title, yes: tr('Delete'), danger: true }))) return;
  // If this rejects, the page is not drawn again and the error goes on to onPress, which shows it.
  await save(`/api/member-card-levels/${id}`, { method: 'DELETE', done: tr('Member card level deleted.') });
  await framework.renderClassic();
}

/** Changes a level, or makes a new one when there is no id. */
async function openMemberCardLevelEditor(id: number | null = null): Promise<void> {
  // Noted before the request, so that a slow reply does not open this editor when it is no longer
  // the current one.
  const isCurrent = noteOpening();
  const { data, cards, plans } = await readLevels();
  if (!isCurrent()) return;
  // Stays undefined for a null id; the rest of the editor takes that as making a new level.
  const level = data.find(level => level.id === id);
  // The level's own card is offered even when it has since been switched off or lost its prepaid
  // use. Without it the select could not show the stored choice.
  const offered = cards.filter(card => (card.active && card.prepaid_enabled) || card.id === level?.card_type_id);
  if (!offered.length) return toast(tr('Create and enable a prepaid member card first.'), 'error');
  // A plan must belong to the card, be active and qualify no other level. The level's own plan may
  // be inactive: level 3 with inactive plan 7 still sees plan 7, but not a plan that qualifies
  // level 4. For a new level, plans that are already taken drop out.
  const plansOf = (card: number) =>
    plans.filter(plan => {
      const isOwn = !!level && plan.id === level.qualifying_topup_plan_id;
      const isFree = !plan.qualifying_level_id || plan.qualifying_level_id === level?.id;
      return planCards(plan).includes(card) && (plan.active || isOwn) && isFree;
    });
  // The check above makes sure that there is a first card.
  const first = level?.card_type_id ?? offered[0]!.id;
  // A new level cannot start without a plan. An existing one opens anyway, so its other fields can
  // still be changed.
  if (!level && !plansOf(first).length) return toast(tr('Create an active top-up plan for this card first.'), 'error');

  // Builds the whole select for one card, both for the first drawing and after a change of card.
  const termField = (card: number) => {
    const terms = plansOf(card).map(plan => ({
      value: plan.id,
      label: `${tr('Purchase')} ${plan.name} · ${idr(plan.pay_amount)}`,
      isName: true,
    }));
    const choices = terms.length ? terms : [{ value: '', label: tr('No unused active plans for this card') }];
    // Going back to the level's own card brings back its stored plan; a different card starts with
    // its first plan.
    const current = card === level?.card_type_id ? level.qualifying_topup_plan_id : choices[0]!.value;
    const field = { name: 'qualifying_topup_plan_id', label: tr('Qualification term'), required: true, value: current };
    return selectField(field, choices);
  };
  formDialog(services, {
    title: tr(level ? 'Edit card level' : 'Create card level'),
    subtitle: tr('The level is awarded automatically when a member purchases its qualifying top-up plan.'),
    body: html`${raw(textField({ name: 'name', label: tr('Level name'), value: level?.name ?? '', placeholder: 'Gold', required: true, isName: true, more: html`maxlength="80" autocomplete="off"` }))}
      ${raw(
        selectField(
          { name: 'card_type_id', label: tr('Member card'), value: first, required: true },
          offered.map(card => ({ value: card.id, label: card.name, isName: true })),
        ),
      )}
      <div data-level-term>${raw(termField(first))}</div>
      ${raw(decimalField({ name: 'point_multiplier', label: tr('Points multiplier'), value: level?.point_multiplier ?? 1, required: true, min: 0.01, max: 100, more: html`step="0.01"` }))}
      ${raw(switchField({ name: 'active', label: tr('Level is active'), on: !level || !!level.active }))}
      <p class="quiet">${tr('Term: purchase the selected top-up plan. Example: a 2× multiplier awards twice the normal purchase points while this level is active.')}</p>`,
    submit: tr('Save level'),
    busy: tr('Saving…'),
    // The plans depend on the card, so their select is replaced at each change. The listener sits
    // on the card select, outside the replaced block, and so lives on. No new request is made: the
    // plans are those read at opening.
    bind: form =>
      fieldIn(form, 'card_type_id').addEventListener('change', () => {
        draw(form.querySelector('[data-level-term]')!, termField(Number(fieldIn(form, 'card_type_id').value)));
      }),
    saver: form =>
      formSaver(form, {
        stored: level,
        known: data,
        url: '/api/member-card-levels',
        // Reads the levels anew from the server, whereas `known` is the list from when the editor
        // opened.
        list: async () => (await readLevels()).data,
        together: [['card_type_id', 'qualifying_topup_plan_id']],
        read(form: HTMLFormElement): SentTo<'POST /api/member-card-levels'> {
          // For the two selects. An empty choice reads as 0, since Number('') is 0. The multiplier
          // is a decimal field and goes through amountIn instead.
          const value = (name: string) => Number(fieldIn(form, name).value);
          return {
            name: fieldIn(form, 'name').value.trim(),
            card_type_id: value('card_type_id'),
            qualifying_topup_plan_id: value('qualifying_topup_plan_id'),
            point_multiplier: Number(amountIn(fieldIn(form, 'point_multiplier'))),
            active: fieldIn(form, 'active').checked,
          };
        },
        done: tr('Member card level saved.'),
      }),
    // Drawing the page runs on its own, with nobody waiting for it, so its failure has to be
    // caught and shown here.
    saved: () => {
      framework.renderClassic().catch((failure: Error) => toast(tr(failure.message), 'error'));
    },
  });
}
