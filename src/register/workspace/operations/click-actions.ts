import { main } from './operations-context';
import { reverseShift } from './shift-reversal';
import { editLabel } from './sticker-setup';

/** What a pressed control says it is about. */
export interface Marks {
  memberId: number;
  cardId: number;
  orderId: number;
  lineId: number;
  data: DOMStringMap;
}

/** What the controls with `data-pos-operation` do, by its value. A failure is told to the person. */
export const CLICK_ACTIONS: Readonly<Record<string, (marks: Marks) => unknown>> = {
  cancel: () => main.closeModal(),
  'label-setup': ({ data }) => editLabel(data['routeId']!),
  'shift-reverse': ({ data }) => reverseShift(Number(data['shiftId'])),
};

export function marksOf({ dataset: data }: HTMLElement): Marks {
  const id = (name: string) => Number(data[name]);
  return {
    memberId: id('memberId'),
    cardId: id('cardId'),
    orderId: id('orderId'),
    lineId: id('lineId'),
    data,
  };
}
