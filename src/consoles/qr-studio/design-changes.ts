/*
 * Connects the design form with the preview. Most fields take one path: an input event updates the
 * sizing and logo controls and schedules a drawing. A few fields have handlers of their own, which
 * run on the change event instead. Pressing a frame reads the form, changes the design and fills
 * the form again, and the collection tabs only hide or show frames.
 */
import type { FrameStyle } from '../qr-artwork/qr-design';
import { design, field, fillForm, withFrame } from './design';
import { updateLogoControls } from './logo';
import { uploadLogo } from './logo-upload';
import { schedule } from './preview';
import { changeUnits, takeSize, turn, updateSizing } from './sizing';
import { part, type Studio, say } from './studio';
import { onPress, press } from './tabs';

const WORDING: Record<string, { title: string; subtitle: string; footer: string }> = {
  en: { title: 'Scan to order', subtitle: 'Browse the menu. Order at your pace.', footer: 'Enjoy your visit' },
  id: {
    title: 'Pindai untuk memesan',
    subtitle: 'Lihat menu dan pesan dari meja Anda.',
    footer: 'Selamat menikmati',
  },
  zh: { title: '扫码点餐', subtitle: '浏览菜单，轻松下单。', footer: '祝您用餐愉快' },
};

/** Puts a design into the form and draws it. */
export function applyDesign(studio: Studio, input: Parameters<typeof fillForm>[1]): void {
  fillForm(studio, input);
  follow(studio);
}

/** What depends on other fields. */
function follow(studio: Studio): void {
  updateSizing(studio);
  updateLogoControls(studio);
  schedule(studio);
}

export function bindDesign(studio: Studio): void {
  const form = part<HTMLFormElement>(studio, 'design');
  const own: Record<string, () => void> = {
    size_mode: () => changeUnits(studio),
    orientation: () => turn(studio),
    finished_size: () => takeSize(studio),
    language: () => {
      // Setting a value from a script fires no event, so the drawing has to be scheduled by hand
      // afterwards.
      for (const [name, text] of Object.entries(WORDING[field(studio, 'language').value]!))
        field(studio, name).value = text;
      schedule(studio);
    },
    logo_file: () => uploadLogo(studio, field<HTMLInputElement>(studio, 'logo_file').files?.[0]),
  };
  form.addEventListener('submit', event => event.preventDefault());
  form.addEventListener('change', ({ target }) => own[(target as HTMLInputElement).name]?.());
  form.addEventListener('input', ({ target }) => {
    const { name } = target as HTMLInputElement;
    // A select fires both input and change. Without this line its field would be followed once
    // before its own handler has run.
    if (own[name]) return;
    // A side typed by hand no longer belongs to a listed size. This fires no event either, so
    // `takeSize` does not overwrite what was typed.
    if (/^(width|height)_/.test(name)) field(studio, 'finished_size').value = 'custom';
    follow(studio);
  });
  const frames = part(studio, 'frames');
  onPress(frames, style => {
    try {
      applyDesign(studio, withFrame(design(studio), style as FrameStyle));
    } catch (error) {
      say(studio, (error as Error).message, true);
    }
  });
  const collections = part(studio, 'collection');
  onPress(collections, chosen => {
    press(collections, chosen);
    const { presets } = globalThis.KuvoQrArtwork!;
    for (const button of frames.querySelectorAll('button')) {
      // A preset that names no collection counts as "classic".
      const { collection = 'classic' } = presets[button.value as FrameStyle];
      button.hidden = chosen !== 'all' && chosen !== collection;
    }
  });
}
