/*
 * Keeps the size fields of the design form in step with each other: unit, width and height,
 * orientation and the list of finished sizes. Each unit has its own pair of fields, and the
 * size_mode field decides which pair is read and written. A change of unit, orientation or listed
 * size writes the sides first, then lets updateSizing derive the orientation from them, and then
 * schedules a new preview.
 */
import { designFields, field } from './design';
import { schedule } from './preview';
import { part, type Studio, say } from './studio';

/** Shows the size that counts, and how it lies. */
export function updateSizing(studio: Studio): void {
  const unit = fieldValue(studio, 'size_mode');
  for (const element of part(studio, 'design').querySelectorAll<HTMLElement>('[data-unit]')) {
    const isOther = element.dataset['unit'] !== unit;
    element.hidden = isOther;
    for (const input of element.querySelectorAll('input')) input.disabled = isOther;
  }
  field<HTMLSelectElement>(studio, 'finished_size').disabled = unit === 'px';
  const [width, height] = sidesOf(studio);
  // An empty field counts as 0 and a malformed one as NaN; both stop here, so the orientation
  // stays as it was while somebody is still typing.
  if (!(width > 0 && height > 0)) return;
  const lies = width > height ? 'landscape' : 'portrait';
  field(studio, 'orientation').value = width === height ? 'square' : lies;
}

/** The picture stays the same; only its measure changes. */
export function changeUnits(studio: Studio): void {
  const units = field(studio, 'size_mode');
  try {
    // The field already holds the new unit, so the old one comes from sizingMode; the sides have
    // to be measured in the unit they were entered in.
    const before = { ...designFields(studio), size_mode: studio.sizingMode };
    const { width, height, dpi } = globalThis.KuvoQrArtwork!.dimensions(before);
    if (units.value === 'px') {
      setSides(studio, [width, height]);
      field(studio, 'bleed_mm').value = '0';
    } else {
      // Pixels to millimetres, to one decimal and held between 20 and 600: 1181 px at 300 dpi
      // gives 100, while 200 px gives 16.9 and becomes 20.
      const length = (pixels: number) => Math.min(600, Math.max(20, Number(((pixels / dpi) * 25.4).toFixed(1))));
      setSides(studio, [length(width), length(height)]);
    }
    studio.sizingMode = units.value as Studio['sizingMode'];
    field(studio, 'finished_size').value = 'custom';
    updateSizing(studio);
    schedule(studio);
  } catch (error) {
    // Puts the old unit back, so that the select and sizingMode agree again after a failure.
    units.value = studio.sizingMode;
    updateSizing(studio);
    say(studio, (error as Error).message, true);
  }
}

export function turn(studio: Studio): void {
  // Sorted, the sides no longer depend on how the sign lay before: 150 × 100 gives short 100 and
  // long 150. Square takes the shorter side twice.
  const [short, long] = sidesOf(studio).sort((one, other) => one - other) as Sides;
  const sides: Record<string, Sides> = { square: [short, short], landscape: [long, short], portrait: [short, long] };
  setSides(studio, sides[fieldValue(studio, 'orientation')]!);
  field(studio, 'finished_size').value = 'custom';
  updateSizing(studio);
  schedule(studio);
}

export function takeSize(studio: Studio): void {
  const size = fieldValue(studio, 'finished_size');
  if (size === 'custom') return;
  const [short, long] = size.split(',').map(Number) as Sides;
  // A listed size such as '100,150' has the short side first. With square chosen it is laid
  // upright, and updateSizing then corrects the orientation to portrait.
  setSides(studio, fieldValue(studio, 'orientation') === 'landscape' ? [long, short] : [short, long]);
  updateSizing(studio);
  schedule(studio);
}

type Sides = [width: number, height: number];

/** Of the units in force. */
function sidesOf(studio: Studio): Sides {
  const unit = fieldValue(studio, 'size_mode');
  return [Number(fieldValue(studio, `width_${unit}`)), Number(fieldValue(studio, `height_${unit}`))];
}

function setSides(studio: Studio, [width, height]: Sides): void {
  const unit = fieldValue(studio, 'size_mode');
  field(studio, `width_${unit}`).value = String(width);
  field(studio, `height_${unit}`).value = String(height);
}

function fieldValue(studio: Studio, name: string): string {
  return field(studio, name).value;
}
