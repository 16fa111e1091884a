/*
 * Three row collections and one route decide what a business may do with its kinds of cards, the
 * top-up plans sold for them and the levels those plans earn. A level points to both a card and a
 * plan, and a plan lists the cards it serves, so a deletion is refused or followed through to keep
 * those links whole. The `written` hooks get `row` after a save and only `before` after a
 * deletion. Changes to cards and levels also call `renewHolders`, so members who already have the
 * card are renewed too.
 */
import { companyFor, isOwnCompany, requireRight } from '../../access';
import { type CardTypeRow, holdersOf, isForOutlet, type LevelRow, renewHolders } from '../../card-programs';
import type { Row } from '../../demo/demo-business';
import { refusal } from '../../member-book';
import { bodyFields } from '../../request-body';
import type { CollectionOf, KeptRow, Write } from '../../rows/collections';
import { requireVersion } from '../../rows/versions';
import { type Family, newRoutes, type Service } from '../../service';
import { notFound } from '../../service-error';

type PlanRow = KeptRow<'member-topup-plans'>;

/** The kinds of cards; everybody who has one gets what it gives from now on. */
export const cardTypes: CollectionOf<'member-cards'> = {
  path: '/api/member-cards',
  right: 'member_levels',
  readable: true,
  required: ['name'],
  fields: { discount_percent: 'number', prepaid_enabled: 'flag', online_signup_enabled: 'flag', active: 'flag' },
  shown: (_service, rows, store) => rows.filter(row => isForOutlet(row, store)),
  beside: (_service, { stores }) => ({ stores: stores.map(({ id, name }) => ({ id, name })) }),
  written({ service, row, before }) {
    if (row) {
      renewHolders(service, row.id);
      return;
    }
    // Only a deletion gets here, so `before` is set. Holders are checked before any plan is
    // touched.
    if (holdersOf(service, before!.id).length)
      throw refusal('CARD_IN_USE', 'Members have this card. Make it inactive instead.');
    // A plan that served only this card is removed with it, and one that a level is earned by
    // stops the deletion through `keepTerm`.
    for (const plan of plansOf(service, before!.id)) unlink(service, plan, before!.id);
  },
};

export const topupPlans: CollectionOf<'member-topup-plans'> = {
  path: '/api/member-topup-plans',
  right: 'member_levels',
  readable: true,
  fields: { pay_amount: 'number', credit_amount: 'number', bonus_points: 'number', active: 'flag' },
  // Card names are looked up when plans are shown. An id without a known name is dropped, so ids 1
  // and 9 with only 1 known as “Pagi” give one name, “Pagi”.
  shown: ({ records }, rows) => {
    const types = new Map(records.list<CardTypeRow>('member-cards').map(({ id, name }) => [id, name]));
    const levels = records.list<LevelRow>('member-card-levels');
    return rows.map(row => ({
      ...row,
      card_names: row.card_type_ids?.map(id => types.get(id)).flatMap(name => name ?? []),
      qualifying_level_id: levels.find(level => level.qualifying_topup_plan_id === row.id)?.id ?? null,
    }));
  },
  written: ({ service, row, before }) => (row ? checkPlan(service, row) : keepTerm(service, before!)),
};

export const cardLevels: CollectionOf<'member-card-levels'> = {
  path: '/api/member-card-levels',
  right: 'member_levels',
  readable: true,
  required: ['name', 'card_type_id', 'qualifying_topup_plan_id'],
  fields: { card_type_id: 'number', qualifying_topup_plan_id: 'number', point_multiplier: 'number', active: 'flag' },
  shown: (service, rows) => rows.map(row => withNames(service, row)),
  // A level's form needs cards and plans to choose from, limited to the account's own company.
  // Plans go through `topupPlans.shown` so that they carry their card names and level here as
  // well.
  beside: (service, account) => {
    const own = <Type extends 'member-cards' | 'member-topup-plans'>(type: Type) =>
      service.records.list<KeptRow<Type>>(type).filter(row => isOwnCompany(account, row));
    return { cards: own('member-cards'), plans: topupPlans.shown!(service, own('member-topup-plans')) };
  },
  written: keepLevels,
};

/** All plans of one kind of card, changed at once. */
export const cardPlans: Family = service =>
  newRoutes().put('/api/member-cards/:id{\\d+}/topup-plans', async c => {
    requireRight(c.var.account, 'member_levels', 'update');
    const { records } = service;
    const body = await bodyFields(c);
    // `expected_versions` names the plans the caller had seen, and `plans` what should remain.
    // With versions for 5 and 6, and plans holding 5 and a row without an id, 5 is changed, 6 is
    // unlinked and a new plan is made. A plan of this card that neither list names stays as it is.
    const versions = (body.expected_versions ?? []) as { id: number; update_time: number }[];
    const asked = (body.plans ?? []) as (Partial<PlanRow> & { id?: number | string | null })[];
    const type = records.get<CardTypeRow>('member-cards', Number(c.req.param('id')));
    // A missing card and one of another company get the same answer.
    if (type?.company_id !== companyFor(c.var.account)) throw notFound('This card');
    records.together(() => {
      // Versions are compared before the second loop writes to the same plans.
      for (const { id, update_time } of versions) {
        const plan = records.get<PlanRow>('member-topup-plans', id);
        if (!plan) throw notFound('One of these plans');
        requireVersion(plan, update_time);
        if (!asked.some(row => Number(row.id) === id)) unlink(service, plan, type.id);
      }
      for (const { id, name, pay_amount, credit_amount, bonus_points, active } of asked) {
        // Company and cards are set only on creation, so editing a plan shared with other cards
        // doesn't take it from them.
        const fields = { name, pay_amount, credit_amount, bonus_points, active };
        const known = id ? records.get<PlanRow>('member-topup-plans', Number(id)) : undefined;
        const own = { company_id: type.company_id, card_type_ids: [type.id] };
        const row = known
          ? records.change('member-topup-plans', known, fields)
          : records.create<PlanRow>('member-topup-plans', { ...fields, ...own });
        checkPlan(service, row);
      }
    });
    // Read afresh, so the answer also has plans that the request didn't mention.
    return { data: plansOf(service, type.id) };
  });

function plansOf({ records }: Service, cardType: number): PlanRow[] {
  return records.list<PlanRow>('member-topup-plans', { where: { 'card_type_ids[]': cardType } });
}

/** A plan of other cards as well stays theirs. */
function unlink(service: Service, plan: PlanRow, cardType: number): void {
  // Taking card 3 from [3, 7] leaves [7] and the plan lives on; taking it from [3] leaves nothing,
  // so the plan itself goes.
  const card_type_ids = plan.card_type_ids!.filter(id => id !== cardType);
  if (card_type_ids.length) service.records.change('member-topup-plans', plan, { card_type_ids });
  else {
    // This throws when a level needs the plan, so it has to come before the removal.
    keepTerm(service, plan);
    service.records.remove('member-topup-plans', plan);
  }
}

function checkPlan({ records }: Service, row: PlanRow): void {
  // Written as a negation so that an amount that isn't a number is refused too. A credit of 0
  // passes, a payment of 0 doesn't.
  if (!(Number(row.pay_amount) > 0 && Number(row.credit_amount) >= 0))
    throw refusal('INVALID_TOPUP_PLAN', 'Enter what members pay, and what their card gets.');
  // Indonesian grouping uses dots, so 200000 becomes “Top up 200.000”. A name that was given is
  // kept.
  const name = `Top up ${row.pay_amount.toLocaleString('id-ID')}`;
  if (!row.name) records.change('member-topup-plans', row, { name });
}

/** A level would be out of reach without its plan. */
function keepTerm({ records }: Service, { id }: Row): void {
  const level = records.first('member-card-levels', { where: { qualifying_topup_plan_id: id } });
  if (level) throw refusal('PLAN_IN_USE', `The level “${level.name}” is earned by this plan. Change the level first.`);
}

function withNames(service: Service, level: KeptRow<'member-card-levels'>): KeptRow<'member-card-levels'> {
  const { records } = service;
  // Cards are counted, not members: somebody with two cards at this level adds 2. Cards without a
  // level match none.
  const held = holdersOf(service, level.card_type_id).flatMap(({ member_cards = [] }) => member_cards);
  return {
    ...level,
    card_name: records.get<CardTypeRow>('member-cards', level.card_type_id)?.name,
    qualifying_topup_plan_name: records.get<PlanRow>('member-topup-plans', level.qualifying_topup_plan_id)?.name,
    member_count: held.filter(card => card.level?.id === level.id).length,
  };
}

function keepLevels({ service, row, before }: Write<KeptRow<'member-card-levels'>>): void {
  const level = (row ?? before)!;
  if (!row && Number(withNames(service, level).member_count))
    throw refusal('LEVEL_IN_USE', 'Members have this level. Make it inactive instead.');
  const { qualifying_topup_plan_id } = level;
  // The saved row is already in the count, so 1 is the level itself and 2 means that another has
  // the same plan.
  if (row && service.records.count('member-card-levels', { where: { qualifying_topup_plan_id } }) > 1)
    throw refusal('PLAN_IN_USE', 'Another level is earned by this plan.');
  // Reached after a save and after an allowed deletion alike, since either can change what holders
  // of the card get.
  renewHolders(service, level.card_type_id);
}
