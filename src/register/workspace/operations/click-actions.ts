/*
 * Turns a press into work: pos-operations looks up the control's operation name here, gathers its
 * marks and runs the entry found. An entry takes from the marks just what its own control carries,
 * and a name without an entry does nothing.
 */
import { main } from './operations-context';
import { acknowledgeInboxNotice, type InboxKind, loadInbox, selectInbox, toggleInboxHistory } from './register-inbox';
import { reverseShift } from './shift-reversal';
import { editLabel } from './sticker-setup';
import { correctTimes, timerAction, timers } from './timed-items';
import { cardControl, correctTopup, manageWallet } from './wallet-controls';

/** What a pressed control says it is about. */
export interface Marks {
  memberId: number;
  cardId: number;
  orderId: number;
  lineId: number;
  /**
   * The attributes as text, for what the four ids do not cover, such as `kind`, `frozen` or
   * `shiftId`.
   */
  data: DOMStringMap;
  control: HTMLElement;
}

/** What the controls with `data-pos-operation` do, by its value. A failure is told to the person. */
export const CLICK_ACTIONS: Readonly<Record<string, (marks: Marks) => unknown>> = {
  // The result goes back to the caller, which awaits it to catch a failure.
  cancel: () => main.closeModal(),
  'label-setup': ({ data }) => editLabel(data['routeId']!),
  'inbox-kind': ({ data }) => selectInbox(data['kind'] as InboxKind),
  'inbox-history': () => toggleInboxHistory(),
  'inbox-refresh': () => loadInbox(false),
  'inbox-ack': ({ control }) => acknowledgeInboxNotice(control as HTMLButtonElement),
  timers: ({ orderId }) => timers(orderId),
  'timer-start': marks => timerAction(marks, 'start'),
  'timer-finish': marks => timerAction(marks, 'finish'),
  'timer-correct': correctTimes,
  'wallet-controls': ({ memberId }) => manageWallet(memberId),
  'card-freeze': ({ memberId, cardId, data }) => cardControl(memberId, cardId, data['frozen'] === 'true'),
  'card-replace': ({ memberId, cardId }) => cardControl(memberId, cardId),
  'topup-correct': ({ memberId, cardId, data }) => correctTopup(memberId, Number(data['transactionId']), cardId),
  'shift-reverse': ({ data }) => reverseShift(Number(data['shiftId'])),
};

/**
 * A missing attribute gives NaN and an empty one 0: a control with just `data-order-id` 5 gives
 * orderId 5 and NaN for the other three ids.
 */
export function marksOf(control: HTMLElement): Marks {
  const { dataset: data } = control;
  const id = (name: string) => Number(data[name]);
  return {
    memberId: id('memberId'),
    cardId: id('cardId'),
    orderId: id('orderId'),
    lineId: id('lineId'),
    data,
    control,
  };
}
