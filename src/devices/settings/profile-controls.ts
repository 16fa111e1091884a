import { html, type Markup, raw } from '../../shared/page/html';
import { switchField } from '../../shared/screen/fields';
import { $$ } from '../../shell/dom';
import { tr } from '../../shell/texts/language';
import { ticket } from '../../subsystems';
import type { ProfileChange } from '../cashier-profile';
import { saveCashierSettings } from '../settings-autosave';
import type { SettingsView } from './settings-tab';

/** Whose switch it is: a part of the outlet's profile, or settings that are kept elsewhere. */
export type SwitchSection = 'behavior' | 'print-rule' | 'order-push' | 'item-names';

/** One row of the settings: what a switch does, and the switch. */
export function cashierSwitch(
  section: SwitchSection,
  key: string,
  title: string,
  description: string,
  checked: boolean,
  disabled = false,
): Markup {
  const label = tr(title);
  const more = html`data-setting="${section}.${key}" aria-label="${label}"`;
  return switchField({ name: key, label, hint: tr(description), on: checked, disabled, more });
}

export interface SettingChoice {
  value: string | number;
  label: string;
}

/** A row with a list to choose from. */
export function cashierSelect(
  section: SwitchSection,
  key: string,
  { title, description }: { title: string; description?: string },
  { value, choices, disabled }: { value: unknown; choices: readonly SettingChoice[]; disabled: boolean },
): Markup {
  const rows = choices.map(
    choice =>
      html`<option value="${choice.value}"${String(choice.value) === String(value) && ' selected'}>${tr(choice.label)}</option>`,
  );
  const isNumber = typeof choices[0]!.value === 'number';
  return html`<label class="switch-line"><span><strong>${tr(title)}</strong>${raw(description && html`<small>${tr(description)}</small>`)}</span>
    <span class="field"><select data-setting="${section}.${key}"${isNumber && ' data-as-number'} aria-label="${tr(title)}"${disabled && ' disabled'}>${raw(rows)}</select></span></label>`;
}

/** Several that are on or off, or one of a few, side by side. `key` may lead into a part: "quick_modes.sold_out". */
export function cashierChoice(
  key: string,
  caption: Markup,
  {
    type,
    value,
    checked,
    disabled,
  }: { type: 'radio' | 'checkbox'; value?: string; checked: boolean; disabled: boolean },
): Markup {
  return html`<label class="choice"><input type="${type}" name="${key}" data-setting="behavior.${key}"${raw(value && html` value="${value}"`)}${checked && ' checked'}${disabled && ' disabled'}><span>${raw(caption)}</span></label>`;
}

type Control = HTMLInputElement | HTMLSelectElement;

const SECTIONS: Record<string, 'behavior' | 'print_rules'> = { behavior: 'behavior', 'print-rule': 'print_rules' };

/** Saves each setting of the outlet's profile as soon as it is changed. `after` says when the screen has to follow. */
export function bindProfileControls(panel: HTMLElement, view: SettingsView, after?: (setting: string) => void): void {
  for (const control of $$<Control>('[data-setting]', panel)) {
    const setting = control.dataset['setting']!;
    const [section = '', ...path] = setting.split('.');
    const place = SECTIONS[section];
    if (!place) continue;
    control.addEventListener('change', async () => {
      const value = chosenValue(control);
      if (await saveFrom(control, view, profile => setIn(profile[place], path, value))) after?.(setting);
    });
  }
}

/** Its control stays out of use until the change is stored, or given up. */
export async function saveFrom(control: Control, view: SettingsView, change: ProfileChange): Promise<boolean> {
  control.disabled = true;
  const saving = saveCashierSettings({ change, notify: false });
  change(view.profile);
  const saved = await saving;
  control.disabled = !ticket.posSettingsEditable();
  return saved;
}

function chosenValue(control: Control): boolean | string | number {
  if (control instanceof HTMLInputElement && control.type === 'checkbox') return control.checked;
  return 'asNumber' in control.dataset ? Number(control.value) : control.value;
}

function setIn(section: object, [key = '', ...rest]: string[], value: unknown): void {
  const settings = section as Record<string, unknown>;
  if (!rest.length) {
    settings[key] = value;
    return;
  }
  const part = { ...(settings[key] as object) };
  setIn(part, rest, value);
  settings[key] = part;
}
