/*
 * Splits an unpaid bill in two by the quantities asked for. The handler works out what stays and
 * what goes for each line and refuses the request before anything is written. Then split, inside
 * one records.together call, creates the new bill, gives it its lines, and stores both bills with
 * fresh totals. The lines go through linesForMember once per bill, since the two may belong to
 * different members.
 */
import type { Context } from 'hono';
import type { OrderLine, OrderPayload, SplitBills, SplitRequest } from '../../../../src/shared/records';
import { headerOf, linesForMember, type OrderRow, totalsOf, withQuantity } from '../../bills';
import type { Row } from '../../demo/demo-business';
import { deviceWorkOf, noteMade } from '../../device-work';
import { splitProgress } from '../../kitchen-progress';
import { followDishes } from '../../live/guest-dishes';
import { requireCouponsLeft } from '../../redeemed-codes';
import { bodyFields } from '../../request-body';
import { type Family, newRoutes, type RequestContext, type Service } from '../../service';
import { ServiceError } from '../../service-error';
import { lineId, openBill, rememberLines } from './orders';

/** Splitting bills before they are paid. */
export const billSplits: Family = service =>
  newRoutes().post('/api/orders/:id{-?\\d+}/split', async c => {
    const body = await bodyFields(c);
    const order = openBill(service, c, body);
    if (order.paid_total > 0) throw new ServiceError(409, 'ORDER_PAID', 'Split the bill before it takes a payment.');
    const request = body as unknown as SplitRequest;
    // Keyed by the line id that lineId resolves, so a line named twice counts with its last
    // quantity only.
    const moved = new Map(request.lines.map(({ id, quantity }) => [lineId(service, c, order, id), Number(quantity)]));
    const rest = order.lines.map(line => portion(line, line.quantity - (moved.get(line.id) ?? 0)));
    const taken = order.lines.map(line => portion(line, moved.get(line.id) ?? 0));
    // An unknown line, more than the line holds, or a quantity that is no number fails here. An
    // empty request passes, but is refused below because nothing would go.
    const isWhole = [...moved].every(([id, part]) => order.lines.some(line => line.id === id && part <= line.quantity));
    // Of a timed line with quantity 1, asking for 1 is fine and 0.5 is refused. So is 0: a timed
    // line that stays has to be left out of the request.
    const isCut = ({ id, quantity, timed_session }: OrderLine) =>
      !!timed_session && moved.has(id) && moved.get(id) !== quantity;
    if (order.lines.some(isCut))
      throw new ServiceError(422, 'SPLIT_TIMED', 'A timed item goes to one of the bills as a whole.');
    const [staying, going] = [rest, taken].map(lines => lines.filter(({ quantity }) => quantity > 0));
    if (!isWhole || !staying!.length || !going!.length)
      throw new ServiceError(422, 'SPLIT_QUANTITY', 'Both bills need items of the old one.');
    return { data: service.records.together(() => split(service, c, order, request, staying!, going!)) };
  });

function portion(line: OrderLine, quantity: number): OrderLine {
  // Subtraction leaves tiny remainders: 0.3 - 0.1 gives 0.19999999999999998, which becomes 0.2
  // here. It also lets a line that moves completely come out as exactly 0 and be filtered out. An
  // unchanged line is returned as it is, without going through withQuantity.
  const rounded = Math.round(quantity * 1e6) / 1e6;
  return rounded === line.quantity ? line : withQuantity(line, rounded);
}

function split(
  service: Service,
  c: Context<RequestContext>,
  order: OrderRow,
  request: SplitRequest,
  staying: OrderLine[],
  going: OrderLine[],
): SplitBills {
  const { records } = service;
  const { channel, sales_type_id, table_id, separated_member_id, source_member_id, delivery } = request;
  const { store_id, manual_discount_percent, promotion_disabled, begun_by_guest, checkout_adjustments } = order;
  const { kitchen_payment_required, without_card_of } = order;
  const { excluded_fee_ids = [] } = checkout_adjustments ?? {};
  // What the new bill takes over from the old one. Of the checkout adjustments these are just the
  // waived fees; a fixed discount on the whole bill is not passed on, or it would be given twice.
  const terms = {
    manual_discount_percent,
    promotion_disabled,
    begun_by_guest,
    kitchen_payment_required,
    without_card_of,
    checkout_adjustments: { excluded_fee_ids },
  };
  const asked = { store_id, ...terms, guest_count: 1, notes: `Split from ${order.order_number}` };
  const place = { channel, sales_type_id, table_id, member_id: separated_member_id, delivery };
  const payload = { ...asked, ...place } as unknown as OrderPayload;
  const made = records.create('orders', headerOf(service, payload, c.var.account)) as OrderRow;
  const moved = linesForMember(service, { ...order, lines: going }, separated_member_id);
  made.lines = moved.map((line, index) => ({
    create_time: order.create_time,
    ...line,
    id: made.id * 1000 + index + 1,
  }));
  // Keeps the old bill's pricing time, or its creation time if it has none, instead of the moment
  // of the split.
  made.priced_time = order.priced_time ?? order.create_time;
  // What a register has split by itself has this number on its papers.
  if (deviceWorkOf(c)) made.local_order_number = `${order.local_order_number ?? order.order_number}-OFF-SPLIT`;
  // Has to follow the numbering above, as it passes on the new line ids.
  rememberSplit(service, c, made);
  const left = linesForMember(service, { ...order, lines: staying }, source_member_id);
  // Gets the moved portions twice: as they were on the old bill, and under their new ids.
  const progress = splitProgress(order, going, made.lines);
  const member_name = records.get<Row & { name: string }>('members', source_member_id ?? 0)?.name ?? '';
  const source: OrderRow = { ...order, ...progress.source, lines: left, member_id: source_member_id, member_name };
  // Checked only when the old bill changes its member; no member, null and 0 count as the same.
  if (Number(source_member_id ?? 0) !== Number(order.member_id ?? 0)) requireCouponsLeft(service, source);
  const separated = followDishes(service, { ...made, ...progress.separated });
  return {
    source: records.change('orders', source, totalsOf(service, source)) as OrderRow,
    separated: records.change('orders', separated, totalsOf(service, separated)) as OrderRow,
  };
}

/** A register that split the bill by itself has numbered the new one by its time, and the lines by those after it. */
function rememberSplit(service: Service, c: Context<RequestContext>, { id, lines }: OrderRow): void {
  noteMade(service, c, 'orders', id);
  rememberLines(service, c, lines);
}
