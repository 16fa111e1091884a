import { html, type Markup, raw } from '../../shared/page/html';
import type { Channel, Epoch } from '../../shared/records';
import { tr } from '../../shell/texts/language';
import { idr, number } from '../../shell/texts/money-text';

/** An order that an earlier system took but never finished. */
export interface ImportedRequest {
  id: number;
  name: string;
  status: string;
  /** It can still be decided. */
  active: boolean;
  update_time: Epoch;
  decision?: { action: string; time: Epoch; reason?: string; order_id?: number | null } | null;
  imported: {
    source_order_time: Epoch;
    source_table_name?: string;
    source_total: number;
    source_status?: string | number;
    contact?: { name?: string; phone?: string; email?: string };
    lines: SavedLine[];
    charges?: { name?: string; amount: number; active?: boolean }[];
    notes?: string;
    payload?: { channel?: Channel; table_id?: number | null };
  };
}

export interface SavedLine {
  quantity: number;
  name?: string;
  option_name?: string;
  variant_names?: string[];
  source_total: number;
  notes?: string;
  /** What a set is made of. */
  components?: SavedLine[];
}

/** One line as it was saved, with its parts below it. */
export function importedRequestLinePreview(line: SavedLine): Markup {
  const { quantity, name, option_name, variant_names = [], source_total, notes, components = [] } = line;
  const item = [`${number(quantity)} × ${name || tr('Item')}`, option_name].filter(Boolean).join(' ');
  const text = [item, ...variant_names, idr(source_total), notes].filter(Boolean).join(' · ');
  const parts = components.length > 0 && html`<ul>${raw(components.map(importedRequestLinePreview))}</ul>`;
  return html`<li data-no-translate>${text}${raw(parts)}</li>`;
}
