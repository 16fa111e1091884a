import type { Design, DesignInput, FrameStyle } from '../qr-artwork/qr-design';
import { part, type Studio } from './studio';
import { press } from './tabs';

type Field = HTMLInputElement | HTMLSelectElement | RadioNodeList;

/** A field of the form; the values of radio buttons are one. */
export function field<Found extends Field = Field>(studio: Studio, name: string): Found {
  return part<HTMLFormElement>(studio, 'design').elements.namedItem(name) as Found;
}

/** What the form says, unchecked. */
export function designFields(studio: Studio): DesignInput {
  const names = Object.keys(globalThis.KuvoQrArtwork!.defaults);
  return Object.fromEntries(
    names.map(name => {
      const control = field(studio, name);
      return [name, isTick(control) ? control.checked : control.value];
    }),
  );
}

/** The design as the form has it, or an error that says what is wrong there. */
export function design(studio: Studio): Design {
  return globalThis.KuvoQrArtwork!.normalize(designFields(studio));
}

/** Puts a design into the form. */
export function fillForm(studio: Studio, input: DesignInput): void {
  const checked = globalThis.KuvoQrArtwork!.normalize(input);
  studio.sizingMode = checked.size_mode;
  for (const [name, value] of Object.entries(checked)) {
    const control = field(studio, name);
    if (isTick(control)) control.checked = value;
    else control.value = String(value);
  }
  press(part(studio, 'frames'), checked.style);
}

function isTick(control: Field): control is HTMLInputElement {
  return control instanceof HTMLInputElement && control.type === 'checkbox';
}

/** The colours of a frame come with it. */
export function withFrame(current: Design, style: FrameStyle): DesignInput {
  const { name: _, collection: __, ...colours } = globalThis.KuvoQrArtwork!.presets[style];
  return { ...current, style, ...colours };
}
