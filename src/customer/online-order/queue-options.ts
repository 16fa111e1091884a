import type { DialogTools } from '../../shared/page/page-dialog';
import type { PublicMember } from '../../shared/records';

export interface QueueOptions extends DialogTools {
  url: string;
  request<Reply>(url: string, options?: RequestInit): Promise<Reply>;
  member?: PublicMember | null;
  toast(message: string, kind?: 'success' | 'error'): void;
}

/** A kind of table that guests queue for. */
export interface QueueCategory {
  id: number;
  name: string;
  min_people: number;
  max_people: number;
  /** How many parties. */
  waiting?: number;
}
