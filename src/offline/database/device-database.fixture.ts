/*
 * Stands in for the device's side of the bridge in tests. Each request goes through `answer`,
 * which logs the action, stores what `begin` and `part` bring, and serves it back by `offset` and
 * `limit`. `manifest` reports a copy as available only after `commit`.
 */
import type { LocalCopyHeader, SectionSizes } from '../../bridge/bridge-records';
import type { LocalChange, Order } from '../../shared/records';

export type Request = { action: string; section: string; offset: number; limit: number; rows: unknown[] };

/** A device's database that keeps what it is sent, and goes by its pages. */
export class DeviceDatabase {
  asked: string[] = [];
  parts: [section: string, offset: number, rows: number][] = [];
  begun?: { header: LocalCopyHeader; sections: SectionSizes };
  committed = false;
  /**
   * Only pages carry this value, while the manifest keeps saying 'one'. Setting another makes the
   * two disagree, as if the copy had been replaced during reading.
   */
  generation = 'one';
  rows = new Map<string, unknown[]>();
  changes: LocalChange[] = [];
  orders: Order[] = [];
  /** Its replies to what else it is asked. */
  replies: Record<string, object> = {};

  /**
   * The JSON round trip keeps the stored rows apart from the caller's objects and drops undefined
   * members.
   */
  readonly bridge = { localPosData: async (request: Request) => this.answer(JSON.parse(JSON.stringify(request))) };

  private answer({ action, section, offset, limit, rows, ...more }: Request): object {
    this.asked.push(action);
    const page = (list: unknown[] = []) => list.slice(offset, offset + limit);
    if (action === 'begin') {
      this.begun = more as never;
      this.rows.clear();
    }
    if (action === 'part') {
      this.parts.push([section, offset, rows.length]);
      // Parts are appended in order of arrival; their offset is only logged.
      this.rows.set(section, [...(this.rows.get(section) ?? []), ...rows]);
    }
    if (action === 'commit') this.committed = true;
    if (action === 'manifest') return { available: this.committed, generation: 'one', ...this.begun };
    if (action === 'page') return { generation: this.generation, rows: page(this.rows.get(section)) };
    if (action === 'projections') return { changes: page(this.changes) };
    if (action === 'orders') return { orders: page(this.orders) };
    return this.replies[action] ?? { generation: 'one' };
  }
}
