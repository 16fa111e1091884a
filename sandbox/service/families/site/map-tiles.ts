/*
 * Draws a map tile as SVG from its x and y alone; the zoom is matched in the address but not used,
 * so the same numbers give the same picture at each level.
 */
import { type Family, newRoutes } from '../../service';

const SIDE = 256;

/** Streets as a map shows them. They lead on from one tile to the next, and to nowhere in particular. */
export const mapTiles: Family = () =>
  newRoutes().get('/ArcGIS/rest/services/World_Street_Map/MapServer/tile/:z{\\d+}/:y{\\d+}/:x{\\d+}', c => {
    const [x, y] = [Number(c.req.param('x')), Number(c.req.param('y'))];
    const street = (place: number, wide: boolean, across: boolean) => {
      const line = across ? `M0 ${place}H${SIDE}` : `M${place} 0V${SIDE}`;
      return `<path d="${line}" stroke="${wide ? '#f7d58b' : '#ffffff'}" stroke-width="${wide ? 16 : 8}"/>`;
    };
    // One tile in five has a park: x=1, y=1 gives 20 % 5 = 0, x=0, y=1 gives 3.
    const park =
      (x * 7 + y * 13) % 5 === 0 ? '<rect x="92" y="92" width="100" height="72" rx="10" fill="#cfe8c9"/>' : '';
    // Positions are fixed, and a width hangs only on the row or column the street runs along, so
    // it meets its neighbour at the edge.
    const streets = [street(64, false, true), street(192, y % 3 === 0, true), street(80, false, false)];
    const svg = `<svg xmlns="http://www.w3.org/2000/svg" width="${SIDE}" height="${SIDE}"><rect width="100%" height="100%" fill="#ece9e2"/>${park}${streets.join('')}${street(208, x % 4 === 0, false)}</svg>`;
    return c.body(svg, 200, { 'Content-Type': 'image/svg+xml', 'Cache-Control': 'public, max-age=86400' });
  });
