/** The order of a whole list after those of its rows that are on screen have changed places among themselves. */
export function mergeVisibleOrder(allIds: readonly number[], visibleIds: readonly number[]): number[] {
  const visible = new Set(visibleIds);
  const next = visibleIds[Symbol.iterator]();
  return allIds.map(id => (visible.has(id) ? next.next().value! : id));
}

/** The order after one id has moved next to another. */
export function movedBeside(ids: readonly number[], moved: number, target: number, after: boolean): number[] {
  const others = ids.filter(id => id !== moved);
  others.splice(others.indexOf(target) + (after ? 1 : 0), 0, moved);
  return others;
}

/** The order after an id has changed places with the one above or below it; at the ends nothing moves. */
export function movedByOne(ids: readonly number[], moved: number, step: -1 | 1): number[] {
  const place = ids.indexOf(moved);
  const neighbour = ids[place + step];
  return neighbour === undefined ? [...ids] : movedBeside(ids, moved, neighbour, step > 0);
}
