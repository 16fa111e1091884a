/*
 * Builds the design form and the card for saved styles as markup, with no listeners attached.
 * Start values come mostly from the defaults of the global KuvoQrArtwork, which must be set before
 * designForm is called. The input names tie this markup to design.ts, which looks up each key of
 * those defaults among the form's elements and reads its value: a key without a field here would
 * make that reading throw. Other scripts find their places through data-part. Finished markup goes
 * into a template through raw, plain values without it.
 */
import { html, type Markup, raw } from '../../shared/page/html';
import { labelled, selectField, textField } from '../../shared/screen/fields';
import { tabButtons, tabField } from './tabs';

/**
 * Looked up at each call and not on import, so this module may load before the global is set. The
 * exclamation mark checks nothing at run time.
 */
const artwork = () => globalThis.KuvoQrArtwork!;

/**
 * The keys are field names and keys of the defaults at once; "as const" keeps them literal, so
 * that defaults[name] can be typed.
 */
const COLOURS = { accent: 'Frame', secondary: 'Details', paper: 'Paper', ink: 'Text' } as const;

/**
 * These become checkboxes, the one kind of field that design.ts reads through checked instead of
 * value.
 */
const SWITCHES = {
  show_logo: 'Show logo',
  show_company: 'Company name',
  show_outlet: 'Outlet name',
  show_code: 'Table code below QR',
  qr_only: 'QR only · no frame or wording',
} as const;

/**
 * The order here is the order on the screen.
 */
const TEXTS = {
  title: 'Headline',
  label_template: 'Table label',
  subtitle: 'Under the QR',
  footer: 'Footer',
} as const;

/**
 * The keys become the values of logo_source. artworkLogo compares them with "kuvo" and "upload"
 * and uses the other two as keys into a target's logos, so a key renamed here has to change there
 * too.
 */
const LOGOS = {
  kuvo: 'Kuvo POS',
  outlet: 'Outlet’s saved logo',
  company: 'Company’s saved logo',
  upload: 'Upload a logo for this artwork',
};

/** Finished sizes, upright. */
const SIZES = {
  '100,150': 'Counter stand · 100 × 150 mm',
  '105,148': 'A6 · 105 × 148 mm',
  '100,100': 'Square · 100 × 100 mm',
  '80,120': 'Compact · 80 × 120 mm',
  '148,210': 'A5 · 148 × 210 mm',
  '210,297': 'A4 · 210 × 297 mm',
  '297,420': 'A3 · 297 × 420 mm',
  custom: 'Custom size',
};

/** A field for each part of a design, under its name, and some that only help to fill them. */
export function designForm(): Markup {
  return html`<form data-part="design">${raw(looksCard())}${raw(sizeCard())}</form>`;
}

function looksCard(): Markup {
  const { defaults } = artwork();
  const collections = { all: 'All frames', chinese: 'Chinese-inspired', classic: 'Classic' };
  const languages = { en: 'English', id: 'Bahasa Indonesia', zh: '中文' };
  const fonts = { modern: 'Modern', elegant: 'Elegant', strong: 'Strong' };
  // The label wraps its input, so the two belong together without an id.
  const colours = entries(COLOURS).map(
    ([name, label]) => html`<label><input type="color" name="${name}" value="${defaults[name]}">${label}</label>`,
  );
  // For a switch that is off, the expression after the name is false and not text; this counts on
  // html printing nothing for it.
  const switches = entries(SWITCHES).map(
    ([name, label]) =>
      html`<label class="choice with-box bare"><input type="checkbox" name="${name}"${defaults[name] && ' checked'}><span>${label}</span></label>`,
  );
  // maxlength holds back typing only. A value that fillForm sets by script can be longer.
  const texts = entries(TEXTS).map(([name, label]) =>
    textField({ name, label, value: defaults[name], more: html`maxlength="120"` }),
  );
  // accept merely filters the file dialog, and a person can get round it. uploadLogo therefore
  // checks type, size and first bytes again.
  const upload = html`<span class="field"><input type="file" name="logo_file" accept="image/png,image/jpeg,image/webp"></span>`;
  // The frame buttons hold no form value, so the hidden input "style" carries the chosen frame.
  // The logo chooser starts hidden until updateLogoControls finds "upload" chosen and the logo
  // visible.
  return html`<section class="card">
    <header class="card-head"><h2>2. Make it yours</h2>${raw(tabButtons('collection', 'Frame collection', collections, 'all'))}</header>
    <input type="hidden" name="style" value="${defaults.style}">
    <div class="studio-frames" role="group" aria-label="Frame style" data-part="frames">${raw(frameButtons())}</div>
    <div class="studio-row">${raw(colours)}</div>
    <p class="quiet">The QR stays black on white for clear scanning. Frame and text colors are yours.</p>
    <div class="studio-row">${raw(switches)}</div>
    <div class="studio-pair">
      ${raw(selectField({ name: 'logo_source', label: 'Artwork logo', value: defaults.logo_source }, choicesOf(LOGOS)))}
      <p class="quiet" data-part="logo-status"></p>
    </div>
    <div data-part="logo-chooser" hidden>${raw(labelled('Choose logo', upload, 'PNG, JPEG or WebP · up to 5 MB. This upload is used only for this artwork.'))}</div>
    <details open><summary><h3>Wording &amp; typography</h3></summary>
      <div class="studio-row">
        <div class="labelled-field"><span>Quick language</span>${raw(tabField('language', 'Quick language', languages, 'en'))}</div>
        <div class="labelled-field"><span>Typography</span>${raw(tabField('font', 'Typography', fonts, defaults.font))}</div>
      </div>
      <div class="studio-pair">${raw(texts)}</div>
      <p class="quiet">Use {company}, {outlet}, {table} or {code} to personalize every exported design. Leave a field blank to hide it.</p>
    </details>
  </section>`;
}

/**
 * Each button has the key of its preset as its value. showFrames later reads that value to put a
 * sample picture before the name.
 */
function frameButtons(): Markup[] {
  const { presets, defaults } = artwork();
  return entries(presets).map(([style, { name }]) => {
    // Preset keys are unique, so at most one button starts as pressed.
    const isChosen = style === defaults.style;
    // Without type="button" a press would submit the form around it. String() is needed because
    // aria-pressed wants the word "false", where a bare false is meant to print nothing.
    return html`<button type="button" value="${style}"${isChosen && ' class=active'} aria-pressed="${String(isChosen)}">${name}</button>`;
  });
}

function sizeCard(): Markup {
  const { defaults } = artwork();
  const orientations = { portrait: 'Portrait', landscape: 'Landscape', square: 'Square' };
  const units = { mm: 'Millimeters · print size', px: 'Pixels · exact image size' };
  // Keys that look like whole numbers are listed in ascending order, however they are written
  // here. The keys of SIZES, such as "100,150", aren't of that kind and keep their written order.
  const resolutions = { 150: '150 DPI · draft', 300: '300 DPI · print', 600: '600 DPI · fine print' };
  const bleeds = { 0: 'No bleed', 3: '3 mm each side' };
  // Gives the width and height fields of one unit, with labels in that same order: "mm" makes
  // width_mm and height_mm, "px" makes width_px and height_px.
  const numbers = (unit: 'mm' | 'px', labels: string[], limits: Markup) =>
    (['width', 'height'] as const).map((side, index) => {
      const name = `${side}_${unit}` as const;
      // Pixel fields start hidden, whatever size_mode is by default. Hidden fields stay among the
      // form's elements, so designFields reads both units each time.
      return html`<div data-unit="${unit}"${unit === 'px' && ' hidden'}>${raw(textField({ name, label: labels[index]!, value: defaults[name], more: limits }, 'number'))}</div>`;
    });
  // Bleed carries data-unit="mm" like the millimeter fields, so it can be shown and hidden along
  // with them. The finished size starts at "100,150", which is fixed here and not taken from the
  // defaults.
  return html`<section class="card">
    <header class="card-head"><h2>3. Download size &amp; layout</h2></header>
    <div class="studio-row">
      <div class="labelled-field"><span>Orientation</span>${raw(tabField('orientation', 'Orientation', orientations, 'portrait'))}</div>
      <div class="labelled-field" data-unit="mm"><span>Bleed</span>${raw(tabField('bleed_mm', 'Bleed', bleeds, String(defaults.bleed_mm)))}</div>
    </div>
    <div class="studio-pair">
      ${raw(selectField({ name: 'size_mode', label: 'Size units', value: defaults.size_mode }, choicesOf(units)))}
      ${raw(selectField({ name: 'finished_size', label: 'Finished size', value: '100,150' }, choicesOf(SIZES)))}
      ${raw(numbers('mm', ['Width (mm)', 'Height (mm)'], html`min="20" max="600" step="0.1"`))}
      ${raw(numbers('px', ['Download width (px)', 'Download height (px)'], html`min="256" max="8000" step="1"`))}
      ${raw(selectField({ name: 'dpi', label: 'Resolution', value: defaults.dpi }, choicesOf(resolutions)))}
    </div>
    <p class="quiet">Set the finished print dimensions or choose exact download pixels. Millimeter sizing supports an optional 3 mm bleed on each edge.</p>
  </section>`;
}

/** What is kept isn't part of the design, so it stands outside the form. */
export function styleCard(): Markup {
  // Outside the form, field() can't find these inputs by name, so they carry a data-part as well.
  // The list of presets starts empty.
  const name = { name: 'preset_name', label: 'Preset name', placeholder: 'e.g. Blue acrylic stand' };
  return html`<section class="card">
    <header class="card-head"><h2>Keep a style</h2></header>
    <div class="studio-pair">
      ${raw(textField({ ...name, more: html`maxlength="60" data-part="preset-name"` }))}
      ${raw(selectField({ name: 'saved_preset', label: 'Saved presets', more: html`data-part="presets"` }, []))}
      <button type="button" class="button" data-part="save-style">Save style</button>
      <button type="button" class="button danger" data-part="delete-style">Delete selected style</button>
    </div>
    <p class="quiet">Styles are saved in this browser. QR destinations always come from the company and outlet you select.</p>
  </section>`;
}

/**
 * Turns { mm: 'Millimeters · print size' } into [{ value: 'mm', label: 'Millimeters · print size'
 * }], in the order of Object.entries.
 */
function choicesOf(texts: Record<string, string>) {
  return Object.entries(texts).map(([value, label]) => ({ value, label }));
}

/**
 * Object.entries types its keys as plain strings. The cast narrows them to the known keys, which
 * is right only while the object has no others.
 */
function entries<Values extends object>(values: Values): [keyof Values & string, Values[keyof Values]][] {
  return Object.entries(values) as [keyof Values & string, Values[keyof Values]][];
}
