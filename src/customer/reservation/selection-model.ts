/*
 * Holds one guest's selection as two private values, a time and a table key, and checks both
 * against the newest availability whenever they are read. Data comes in through apply, selections
 * through selectTime and selectChoice, and slot and choice look the result up again on each call.
 * A table counts only within its time, so the time has to be settled first.
 */
import type { ReservationChoice, ReservationSlot } from '../../shared/records';
import type { Availability } from './reservation-state';

export interface SelectionModel {
  data: Availability | null;
  slot(): ReservationSlot | undefined;
  choice(): ReservationChoice | undefined;
  reset(): void;
  apply(value: Availability): void;
  selectTime(value: number | string): boolean;
  selectChoice(value: string): boolean;
}

/** The time and the table that a guest has chosen. Only what can still be had counts as chosen. */
export function selectionModel(): SelectionModel {
  let time: number | null = null;
  let key: string | null = null;
  const model: SelectionModel = {
    data: null,
    slot: () => model.data?.slots.find(slot => slot.available && slot.time === time),
    choice: () => model.slot()?.choices.find(choice => choice.available && choice.key === key),
    reset() {
      model.data = null;
      time = null;
      key = null;
    },
    apply(value) {
      model.data = value;
      // A time that is still free stays. Otherwise the first free slot is taken: with time null
      // and slots 1 (taken), 2 and 3 (free), time becomes 2. With no free slot it is null.
      if (!model.slot()) {
        time = value.slots.find(({ available }) => available)?.time ?? null;
        key = null;
      }
      // The time may have stayed while its table went.
      if (!model.choice()) key = null;
    },
    selectTime(value) {
      // The value may be the text of a data attribute, hence Number. The destructured time hides
      // the outer one here.
      const slot = model.data?.slots.find(({ available, time }) => available && time === Number(value));
      if (!slot) return false;
      time = slot.time;
      // A table belongs to one time, so even choosing the same time again drops it.
      key = null;
      return true;
    },
    selectChoice(value) {
      const choice = model.slot()?.choices.find(one => one.available && one.key === value);
      if (!choice) return false;
      key = choice.key;
      return true;
    },
  };
  return model;
}
