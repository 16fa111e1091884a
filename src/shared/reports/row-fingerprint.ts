/** The start and the factor of both hashes. Whoever answers for a report has to use the same. */
const HASHES = [
  { start: 0x811c9dc5, factor: 0x01000193 },
  { start: 0x9e3779b9, factor: 0x85ebca6b },
] as const;

/** Tells a report's row from all others by what it says, with its fields in the order in which they came. */
export function fingerprint(row: object): string {
  const text = JSON.stringify(row);
  const parts = HASHES.map(({ start, factor }) => {
    let hash: number = start;
    for (let index = 0; index < text.length; index++) hash = Math.imul(hash ^ text.charCodeAt(index), factor) >>> 0;
    return hash;
  });
  return [text.length, ...parts].map(part => part.toString(16)).join('-');
}
