/*
 * Holds two pieces of SVG, a gift box and a telephone handset, for use inside a larger drawing.
 * Neither brings an `svg` element of its own, and both are placed by fixed coordinates, so they
 * fit only a drawing with matching dimensions.
 */
import { html, type Markup } from '../../../shared/page/html';

/** A red box with a golden ribbon, which looks over the card's edge. */
export function giftBox(): Markup {
  // Later shapes cover earlier ones: bow, box, lid, then the ribbon across both. The whole group
  // is tilted 15 degrees anticlockwise around the point 200, 98.
  return html`<g transform="rotate(-15 200 98)">
    <path d="M200 52c-10-32-52-38-54-16-1 16 30 20 54 16Z" fill="#f2b731"/>
    <path d="M200 52c10-32 52-38 54-16 1 16-30 20-54 16Z" fill="#f2b731"/>
    <path d="M194 47c-8-14-27-20-31-11-2 7 14 12 31 11ZM206 47c8-14 27-20 31-11 2 7-14 12-31 11Z" fill="#c98a10"/>
    <rect x="148" y="72" width="104" height="78" rx="7" fill="#cf2b37"/>
    <path d="M148 92h104v10H148Z" fill="#a91e2a"/>
    <rect x="138" y="52" width="124" height="32" rx="7" fill="#e4404b"/>
    <path d="M188 52h24v98h-24Z" fill="#f2b731"/>
    <path d="M188 84h24v9h-24Z" fill="#c98a10"/>
    <rect x="190" y="42" width="20" height="16" rx="6" fill="#f7cb5c"/>
  </g>`;
}

export function handset(): Markup {
  // The transform scales the outline as well as the shape, so a stroke of 2 is drawn 1.5 wide.
  return html`<path transform="translate(151 511) scale(0.75)" fill="none" stroke="#ffffff" stroke-width="2" stroke-linecap="round" stroke-linejoin="round" d="M22 16.92v3a2 2 0 0 1-2.18 2 19.8 19.8 0 0 1-8.63-3.07 19.5 19.5 0 0 1-6-6 19.8 19.8 0 0 1-3.07-8.67A2 2 0 0 1 4.11 2h3a2 2 0 0 1 2 1.72 12.8 12.8 0 0 0 .7 2.81 2 2 0 0 1-.45 2.11L8.09 9.91a16 16 0 0 0 6 6l1.27-1.27a2 2 0 0 1 2.11-.45 12.8 12.8 0 0 0 2.81.7A2 2 0 0 1 22 16.92z"/>`;
}
