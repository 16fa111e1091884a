import type { HandoverRecord, RegisterShift, ShiftSummary } from '../../records';
import type { PrintedPicture } from './printing';

export interface ShiftRequests {
  'GET /api/register-shifts': {
    /** `operator_id=all` is for who may read reports; `include_handover_history` adds saved handovers as rows. */
    query: 'store_id' | 'operator_id' | 'status' | 'limit' | 'include_summary' | 'include_handover_history';
    reply: { data: RegisterShift[] };
  };
  'POST /api/register-shifts': {
    sent: { store_id: number | null; opening_cash: number };
    reply: { data: RegisterShift };
  };
  'PATCH /api/register-shifts/{id}/close': {
    sent: {
      counted_cash: number;
      /** The older name of `counted_cash`. */
      closing_cash?: number;
      note?: string;
      open_next_shift?: true;
      next_opening_cash?: number;
    };
    /** Only a device says more: that it waits there. */
    reply: { data?: Pick<RegisterShift, 'offline_pending'> };
  };
  'POST /api/register-shifts/{id}/reverse': { sent: { reason: string }; reply: object };
  'POST /api/register-shifts/{id}/print-lan': {
    sent: PrintedPicture & { single_copy: true; last_chunk: boolean };
    reply: object;
  };
  'GET /api/register-shift-summary': {
    query: 'store_id' | 'operator_id' | 'start_time' | 'end_time';
    reply: { data: ShiftSummary };
  };
  'GET /api/register-handovers/{id}': { reply: { data: HandoverRecord } };
}
