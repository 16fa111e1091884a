import { luminance, type Rgb, readColour } from './colour-light';

export type ShopColours = Record<'primary' | 'action' | 'background', string>;

/**
 * Every other colour of an outlet's pages, from the four that it chose. Each has a fixed lightness, and so a contrast
 * of 4.5 to 1 or better to what it stands on, whatever the four are.
 */
export function shopTones({ primary, action, background }: ShopColours): Record<string, string> {
  const [shop, button, page] = [readColour(primary), readColour(action), readColour(background)];
  if (!shop || !button || !page) return {};
  const accent = toned(button, Math.min(luminance(button), 0.1));
  return {
    '--on-primary': readableOn(shop),
    '--on-action': readableOn(button),
    '--on-background': readableOn(page),
    '--ink': toned(shop, 0.026, 0.3),
    '--ink-soft': toned(shop, 0.113, 0.2),
    '--surface-sunk': toned(shop, 0.875, 0.3),
    '--line': toned(shop, 0.741, 0.3),
    '--accent': accent,
    '--accent-soft': toned(button, 0.875),
    '--focus': toned(shop, 0.146),
  };
}

/** White on dark, ink on light, and black between them. */
function readableOn(colour: Rgb): string {
  const light = luminance(colour);
  if (light < 0.179) return '#ffffff';
  return light > 0.31 ? toned(colour, 0.026, 0.3) : '#000000';
}

/** A colour with another lightness, and with less colour in it. */
function toned(colour: Rgb, light: number, strength = 1): string {
  const own = luminance(colour);
  const channels = colour.map(channel => {
    const muted = own + (channel - own) * strength;
    return light <= own ? (muted * light) / (own || 1) : muted + ((1 - muted) * (light - own)) / (1 - own);
  });
  return `#${channels.map(asDigits).join('')}`;
}

function asDigits(light: number): string {
  const value = light <= 0.0031308 ? light * 12.92 : 1.055 * light ** (1 / 2.4) - 0.055;
  return Math.round(Math.min(1, Math.max(0, value)) * 255)
    .toString(16)
    .padStart(2, '0');
}
