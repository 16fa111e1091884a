/*
 * Draws the rounding panel of the sales type form and keeps its help and example in step with the
 * choices. The markup has to be in the form before mount is called, since mount looks its fields
 * up by name. The caller keeps the returned rule function and calls it when saving, so the chosen
 * rule is read from the fields at that moment and not stored here.
 */
import { html, type Markup, raw } from '../../shared/page/html';
import { roundedTotal, roundingRule, roundingUnits } from '../../shared/prices/charges/rounding-rule';
import type { Flag, RoundingRule } from '../../shared/records';
import { choiceField, fieldIn, selectField, switchField } from '../../shared/screen/fields';

type Mode = RoundingRule['calculation'];
type Text = (text: string) => string;

const MODES: Record<Mode, { label: string; help: string }> = {
  floor: { label: 'Wipe off', help: 'Wipe off always rounds down to the selected step.' },
  round: { label: 'Rounding', help: 'Round to the nearest step. Halfway amounts round up.' },
  ceil: { label: 'Round up', help: 'Round up to the next step.' },
};

const asItIs: Text = text => text;

/** What a rule does, in a word. */
export function label(rule?: Partial<RoundingRule> | null): string {
  // A missing rule or an unknown calculation is named like 'floor'.
  return (MODES[rule?.calculation as Mode] ?? MODES.floor).label;
}

/** The part of a form in which a sales type's total is rounded. */
export function markup(stored: unknown, enabled: Flag | undefined, tr: Text = asItIs): Markup {
  const { calculation, unit } = usableRule(stored);
  const modes = Object.entries(MODES).map(([value, mode]) => ({ value, label: tr(mode.label) }));
  const steps = roundingUnits.map(value => ({ value, label: String(value) }));
  return html`<section class="form-panel rounding-panel">
    ${raw(switchField({ name: 'rounding_enabled', label: tr('Enable wipe off / rounding'), hint: tr('Automatically adjust the final order total when this sales type is selected.'), on: !!enabled }))}
    <fieldset class="form-panel-content" data-rounding-options aria-label="${tr('Wipe off / rounding')}">
      ${raw(choiceField({ name: 'rounding_calculation', label: tr('Rounding mode'), value: calculation }, modes))}
      ${raw(selectField({ name: 'rounding_unit', label: tr('Rounding step'), value: unit }, steps))}
      <p class="quiet" data-rounding-help></p>
      <p class="form-example" data-rounding-example data-no-translate aria-live="polite"></p>
    </fieldset>
  </section>`;
}

/** Keeps the help and the example beside what is chosen. */
export function mount(form: HTMLFormElement, tr: Text = asItIs, language = 'en'): { rule: () => RoundingRule } {
  const money = new Intl.NumberFormat(language, { maximumFractionDigits: 3 });
  const amount = (value: number) => `Rp${money.format(value)}`;
  const rule = () => {
    const { value: calculation } = form.elements.namedItem('rounding_calculation') as RadioNodeList;
    // A select gives its value as text, and roundingRule turns the pair into a rule with a numeric
    // unit.
    return roundingRule({ calculation, unit: fieldIn(form, 'rounding_unit').value });
  };
  const follow = () => {
    const chosen = rule();
    // Shows both sides of the halfway point, where the modes differ. With a step of 100 these are
    // 10,049.999 and 10,050: nearest gives 10,000 and 10,100, rounding down gives 10,000 twice,
    // and rounding up 10,100 twice.
    const half = 10_000 + chosen.unit / 2;
    const example = [half - 0.001, half].map(total => {
      // Clears the floating-point residue that subtracting 0.001 can leave.
      const exact = Math.round(total * 1000) / 1000;
      return `${amount(exact)} → ${amount(roundedTotal(exact, chosen))}`;
    });
    // Disabled fields keep their values, so rule() still answers while rounding is off.
    form.querySelector<HTMLFieldSetElement>('[data-rounding-options]')!.disabled = !fieldIn(form, 'rounding_enabled')
      .checked;
    form.querySelector('[data-rounding-help]')!.textContent = tr(MODES[chosen.calculation].help);
    form.querySelector('[data-rounding-example]')!.textContent = example.join('  ·  ');
  };
  form.addEventListener('change', ({ target }) => {
    // One listener serves the panel through the name prefix; a field without it would not refresh
    // the example.
    if ((target as HTMLInputElement).name.startsWith('rounding_')) follow();
  });
  follow();
  return { rule };
}

/** A sales type whose stored rule no longer counts must still open. */
function usableRule(stored: unknown): RoundingRule {
  try {
    return roundingRule(stored);
  } catch {
    return roundingRule();
  }
}
