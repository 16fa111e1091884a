import type { ReservationChoice, ReservationSlot } from '../../shared/records';
import { askDetails } from './reservation-details';
import { type FlowState, newFlow, type ReservationContext } from './reservation-state';
import { translator, type Words } from './reservation-texts';
import { chooseTime } from './time-choice';

/** One guest's way to a table, from its first screen until the dialog closes. */
export interface ReservationFlow {
  context: ReservationContext;
  state: FlowState;
  t: Words;
  contact: Record<string, string>;
  /** A request was sent, and no answer came. */
  isUnanswered: boolean;
  /** The first screen, with what went wrong with the table chosen before. */
  chooseTime(problem?: string): void;
  askDetails(slot: ReservationSlot, choice: ReservationChoice): void;
}

export function open(context: ReservationContext): void {
  const { member, i18n } = context;
  const flow: ReservationFlow = {
    context,
    state: newFlow(context),
    t: translator(i18n),
    contact: {
      customer_name: member?.name ?? '',
      phone: member?.phone ?? '',
      customer_email: member?.email ?? '',
      notes: '',
    },
    isUnanswered: false,
    chooseTime: problem => chooseTime(flow, problem),
    askDetails: (slot, choice) => askDetails(flow, slot, choice),
  };
  flow.chooseTime();
}
