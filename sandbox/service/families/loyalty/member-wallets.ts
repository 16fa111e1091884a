import type { Member, MemberCardAccount, MemberCardType, TopupPlan } from '../../../../src/shared/records';
import { requireRight, requireStore } from '../../access';
import type { Row } from '../../demo/demo-business';
import { momentOf, noteMade, serviceId } from '../../device-work';
import { pointRulesOf } from '../../payments';
import { bodyFields } from '../../request-body';
import { type Family, newRoutes } from '../../service';
import { notFound, ServiceError } from '../../service-error';

type MemberRow = Member & Row;

/** What registers give members, and what members pay for: points, top-ups and cards. */
export const memberWallets: Family = service => {
  const { records } = service;
  const memberOf = (id: string, company: number): MemberRow => {
    const member = records.get<MemberRow>('members', Number(id));
    if (member?.company_id !== company) throw notFound('This member');
    return member;
  };
  const withPoints = ({ points_balance = 0, available_points = points_balance }: Member, points: number) => ({
    points_balance: points_balance + points,
    available_points: available_points + points,
  });

  return newRoutes()
    .get('/api/members/card-search', c => {
      requireRight(c.var.account, 'members', 'read');
      const { store_id, query = '' } = c.req.query();
      const store = requireStore(c.var.account, store_id);
      const search = { text: query.trim(), in: ['name', 'phone', 'member_number', 'member_cards[].card_number'] };
      const found = records.list<MemberRow>('members', { company: c.var.account.user.company_id, store, search });
      return c.json({ data: found.filter(({ member_cards }) => member_cards?.length) });
    })
    .get('/api/member-points-settings', c => c.json({ data: pointRulesOf(service, c.var.account.user) ?? {} }))
    .get('/api/members/:id{\\d+}/wallet', c => {
      requireRight(c.var.account, 'members', 'read');
      const member = memberOf(c.req.param('id'), c.var.account.user.company_id);
      const cards = member.member_cards ?? [];
      const plans = records.list<TopupPlan & Row>('member-topup-plans');
      const transactions = records.list('wallet-transactions', { where: { member_id: member.id } });
      const point_rules = pointRulesOf(service, member);
      return c.json({ data: { member, cards, card: cards[0] ?? null, plans, transactions, point_rules } });
    })
    .post('/api/members/:id/gifts', async c => {
      requireRight(c.var.account, 'members', 'update');
      const member = memberOf(c.req.param('id'), c.var.account.user.company_id);
      const { type, points, quantity } = await bodyFields(c);
      if (type === 'points') records.change('members', member, withPoints(member, Number(points)));
      return c.json({ data: { type, points: Number(points ?? 0), quantity: Number(quantity ?? 0) } });
    })
    .post('/api/members/:id/topups', async c => {
      requireRight(c.var.account, 'payments', 'create');
      const member = memberOf(c.req.param('id'), c.var.account.user.company_id);
      const {
        plan_id,
        amount,
        member_card_account_id,
        payment_method_key = 'cash',
        reference,
        ...asked
      } = await bodyFields(c);
      const plan = records.get<TopupPlan & Row>('member-topup-plans', Number(plan_id ?? 0));
      const cards = member.member_cards ?? [];
      const cardId = serviceId(service, c, 'member-cards', Number(member_card_account_id ?? cards[0]?.id ?? 0));
      const credit = plan?.credit_amount ?? Number(amount);
      const account = cards.find(({ id }) => id === cardId);
      if (!account || !(credit > 0)) throw new ServiceError(422, 'INVALID_TOPUP', 'Choose a card and an amount.');
      account.balance += credit;
      const stored_value_balance = cards.reduce((sum, card) => sum + card.balance, 0);
      const bonus = withPoints(member, plan?.bonus_points ?? 0);
      records.change('members', member, { member_cards: cards, member_card: cards[0], stored_value_balance, ...bonus });
      const transaction = records.create('wallet-transactions', {
        store_id: requireStore(c.var.account, asked.store_id ?? c.req.header('X-Nalvo-Offline-Store-Id')),
        company_id: member.company_id,
        member_id: member.id,
        member_card_account_id: account.id,
        transaction_type: 'topup',
        amount: credit,
        paid_amount: plan?.pay_amount ?? Number(amount),
        tender_method: payment_method_key,
        balance_after: account.balance,
        created_by: c.var.account.user.id,
        occurred_at: momentOf(service, c),
        reference,
      });
      return c.json({ data: { account, plan, transaction } });
    })
    .put('/api/members/:id/card', async c => {
      requireRight(c.var.account, 'members', 'update');
      const member = memberOf(c.req.param('id'), c.var.account.user.company_id);
      const { card_type_id, card_number, member_card_account_id } = await bodyFields(c);
      const before = member.member_cards ?? [];
      const type = records.get<MemberCardType & Row>('member-cards', Number(card_type_id ?? 0));
      const card: MemberCardAccount | null = type
        ? {
            id: Math.max(member.id * 10, ...before.map(({ id }) => id)) + 1,
            member_id: member.id,
            card_type_id: type.id,
            card_name: type.name,
            card_number: String(card_number),
            balance: 0,
            active: true,
            eligible: true,
            prepaid_enabled: type.prepaid_enabled,
          }
        : null;
      const gone = serviceId(service, c, 'member-cards', Number(member_card_account_id ?? 0));
      const cards = card ? [...before, card] : before.filter(({ id }) => id !== gone);
      records.change('members', member, { member_cards: cards, member_card: cards[0] ?? null });
      if (card) noteMade(service, c, 'member-cards', card.id);
      return c.json({ data: card, cards });
    });
};
