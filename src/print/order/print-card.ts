import { html, type Markup, raw } from '../../shared/page/html';

interface PrintCard {
  /** One or two characters. */
  icon: string;
  title: string;
  description: string;
  note?: string;
  /** What a press does. */
  action: string;
  enabled?: boolean;
  /** Title and description are names that somebody typed. */
  typed?: boolean;
  /** Data attributes that say which document it stands for. */
  data?: Record<string, string | number>;
}

/** Something to print, as one large button. */
export function printCard({
  icon,
  title,
  description,
  note,
  action,
  enabled = true,
  typed,
  data = {},
}: PrintCard): Markup {
  const marks = Object.entries(data).map(([name, value]) => html` data-${name}="${value}"`);
  return html`<button type="button" class="choice-card print-card"${raw(marks)}${raw(!enabled && html` disabled`)}>
    <span class="choice-sign" aria-hidden="true">${icon}</span>
    <span class="choice-lines"${raw(typed && html` data-no-translate`)}><strong>${title}</strong><span class="quiet">${description}</span></span>
    <span class="print-card-foot"><span class="quiet">${note ?? ''}</span><span class="choice-go">${action}</span></span>
  </button>`;
}

/** Such buttons, with a word about them below. */
export function printCards(cards: (Markup | false)[], hint: string): Markup {
  return html`<div class="print-cards">${raw(cards)}</div>${raw(!!hint && html`<p class="print-hint">${hint}</p>`)}`;
}
