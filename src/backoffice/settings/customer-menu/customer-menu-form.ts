/*
 * Draws the form for an outlet's customer menu from its profile, and reads the form back into a
 * profile. Both ways go through the same tables of texts, languages, flags and colours, so a row
 * added to one is both drawn and read. The section for the cover is left empty, to be filled
 * separately. The colour picker's global must be set before the form is drawn.
 */
import { html, type Markup, raw } from '../../../shared/page/html';
import type { CustomerMenuProfile } from '../../../shared/records';
import { choiceField, fieldIn, switchField, textArea, textField } from '../../../shared/screen/fields';
import { can } from '../../../shell/permissions';
import { catalogTerms } from '../../../shell/texts/business-texts';
import { tr } from '../../../shell/texts/language';

type Field = keyof CustomerMenuProfile;

/**
 * The code ends the field's name; the English word begins its label.
 */
const LANGUAGES = [
  ['en', 'English'],
  ['id', 'Indonesian'],
  ['zh', 'Mandarin'],
  ['ko', 'Korean'],
  ['ja', 'Japanese'],
] as const;

/**
 * Each kind of text with the most characters its field takes. Four kinds in five languages make 20
 * fields, with the languages of a kind side by side.
 */
const TEXTS = [
  ['kicker', 100],
  ['title', 180],
  ['description', 300],
  ['badge', 60],
] as const;

/**
 * Drawn as switches and read by their checked state, since a checkbox has the same value whether
 * it is on or off.
 */
const FLAGS = [
  ['show_company_name', 'Show company / brand name'],
  ['show_store_name', 'Show store name'],
  ['show_address', 'Show store address'],
] as const;

const COLOURS = [
  ['primary_color', 'Primary colour'],
  ['secondary_color', 'Secondary colour'],
  ['accent_color', 'Action colour'],
  ['background_color', 'Page background'],
] as const;

/** In the records, a description is the "text". */
const nameOf = (kind: string, language: string): Field =>
  `hero_${kind === 'description' ? 'text' : kind}_${language}` as Field;

/** The words differ where no menu is sold. */
const WORDS = {
  fnb: {
    title: 'Customer menu branding',
    about: 'Customize the public QR menu for this store in five languages.',
    note: 'This temporary platform attribution remains visible at the bottom of every customer menu.',
    save: 'Save customer menu',
  },
  items: {
    title: 'Customer items page branding',
    about: 'Customize the public QR items page for this store in five languages.',
    note: 'This temporary platform attribution remains visible at the bottom of every customer items page.',
    save: 'Save customer items page',
  },
};

export function customerMenuForm(profile: Partial<CustomerMenuProfile>): Markup {
  // Only the wording depends on this; the fields and their names are the same for both.
  const words = catalogTerms().fnb ? WORDS.fnb : WORDS.items;
  // What is not in the list becomes its first value, so the order matters: a missing logo_scope
  // gives "none", a missing card_style "rounded".
  const oneOf = (value: unknown, values: readonly string[]) =>
    values.includes(String(value)) ? String(value) : values[0]!;
  const sources = [
    { value: 'none', label: tr('No logo') },
    { value: 'company', label: tr('Company logo') },
    { value: 'store', label: tr('Store logo') },
  ];
  const styles = [
    { value: 'rounded', label: tr('Rounded') },
    { value: 'square', label: tr('Square') },
  ];
  const source = oneOf(profile.logo_scope, ['none', 'company', 'store']);
  const style = oneOf(profile.card_style, ['rounded', 'square']);
  // These labels go in untranslated, unlike the others, because the picker translates them itself.
  const colours = COLOURS.map(([name, label]) => globalThis.NalvoColorPicker!.field(label, name, profile[name]));
  // Put into the form only for those who may update settings; others see it without a submit
  // button.
  const save = html`<footer><button type="submit" class="button primary">${tr(words.save)}</button></footer>`;
  return html`<form id="customer-menu-form" class="card settings-sheet" novalidate>
    <section class="settings-part" data-branding>
      <div><h2>${tr(words.title)}</h2><p class="quiet">${tr(words.about)}</p></div>
      ${raw(choiceField({ name: 'logo_scope', label: tr('Logo source'), value: source }, sources))}
      ${raw(choiceField({ name: 'card_style', label: tr('Card style'), value: style }, styles))}
      ${raw(FLAGS.map(([name, label]) => switchField({ name, label: tr(label), on: !!profile[name] })))}
      <div class="settings-grid">${raw(colours)}</div>
    </section>
    <section class="settings-part" data-cover></section>
    <section class="settings-part">
      <div><h2>${tr('Welcome content')}</h2><p class="quiet">${tr('Use {store} and {company} to insert the current names automatically.')}</p></div>
      ${raw(TEXTS.flatMap(([kind, most]) => LANGUAGES.map(([language, name]) => textFieldOf(profile, kind, most, language, name))))}
      <p class="note"><strong>Powered by Kuvo POS</strong> ${tr(words.note)}</p>
    </section>
    ${raw(can('settings', 'update') && save)}
  </form>`;
}

/**
 * For "description", 300 and "en" this makes a text area named hero_text_en, labelled "English
 * description" before translation, that takes 300 characters. A text missing from the profile is
 * shown empty.
 */
function textFieldOf(
  profile: Partial<CustomerMenuProfile>,
  kind: string,
  most: number,
  language: string,
  languageName: string,
): Markup {
  const name = nameOf(kind, language);
  const options = {
    name,
    label: tr(`${languageName} ${kind}`),
    value: String(profile[name] ?? ''),
    isName: true,
    more: html`maxlength="${most}"`,
  };
  return kind === 'title' || kind === 'description' ? textArea(options) : textField(options);
}

/** All but the cover, which has an editor of its own. */
export function profileFromForm(form: HTMLFormElement): CustomerMenuProfile {
  // Controls that share a name come as a list and a single one as itself; both have a value. A
  // name that is not in the form gives null and throws here, so the form has to be drawn in full.
  const value = (name: string) => (form.elements.namedItem(name) as RadioNodeList | HTMLInputElement).value;
  const texts = TEXTS.flatMap(([kind]) => LANGUAGES.map(([language]) => nameOf(kind, language)));
  const plain = ['logo_scope', 'card_style', ...COLOURS.map(([name]) => name), ...texts];
  // Object.fromEntries loses the names of the keys, hence the cast. The compiler will not notice a
  // profile field that is in none of the tables.
  return {
    ...Object.fromEntries(plain.map(name => [name, value(name)])),
    ...Object.fromEntries(FLAGS.map(([name]) => [name, fieldIn(form, name).checked])),
  } as unknown as CustomerMenuProfile;
}
