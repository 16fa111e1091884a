const STEP_MS = 6;
const ROWS_AT_ONCE = 40;

/** A large value as JSON text that was made in short steps. Whoever doesn't know of it gets the value itself. */
export class ReadyJson {
  constructor(readonly readyJson: string[]) {}

  toJSON(): unknown {
    return JSON.parse(this.readyJson.join(''));
  }
}

/** Writes a long record without holding up the page: presses are answered in between. */
export async function jsonInSteps(value: object): Promise<ReadyJson> {
  const pieces: string[] = [];
  let stepEnd = performance.now() + STEP_MS;
  for (const part of partsOf(value)) {
    pieces.push(/[^\0-\xff]/.test(part) ? inAscii(part) : part);
    if (performance.now() < stepEnd) continue;
    await new Promise(done => setTimeout(done, 0));
    stepEnd = performance.now() + STEP_MS;
  }
  return new ReadyJson(pieces);
}

const toBytes = new TextEncoder();
const fromBytes = new TextDecoder('latin1');

/**
 * Text that takes one byte for each character. One of another script would double the whole, and the time to pass it
 * on; once it is there, only a text that is made anew gets rid of that.
 */
function inAscii(json: string): string {
  const escaped = json.replace(
    /[^\0-\x7f]/g,
    character => `\\u${character.charCodeAt(0).toString(16).padStart(4, '0')}`,
  );
  return fromBytes.decode(toBytes.encode(escaped));
}

/** Lists are cut into pieces, records into their members; the rest is written whole. */
function* partsOf(value: unknown): Generator<string> {
  if (Array.isArray(value)) {
    // Between two steps somebody may put a row in front.
    const rows = [...value];
    for (let row = 0; row < rows.length; row += ROWS_AT_ONCE)
      yield (row ? ',' : '[') + JSON.stringify(rows.slice(row, row + ROWS_AT_ONCE)).slice(1, -1);
    yield rows.length ? ']' : '[]';
  } else if (value && typeof value === 'object') {
    let separator = '{';
    for (const [name, member] of Object.entries(value)) {
      if (member === undefined) continue;
      yield `${separator}${JSON.stringify(name)}:`;
      yield* partsOf(member);
      separator = ',';
    }
    yield separator === '{' ? '{}' : '}';
  } else yield JSON.stringify(value) ?? 'null';
}

/** A message as JSON text; what is ready in the member that it carries goes in as it is. */
export function messageText(message: object, carried = 'payload'): string {
  const payload = (message as Record<string, object | undefined>)[carried] ?? {};
  const whole: Record<string, unknown> = { ...message, [carried]: payload };
  const members = Object.entries(payload).filter(([, value]) => value !== undefined);
  if (!members.some(([, value]) => isReady(value))) return JSON.stringify(whole);
  const texts = members.flatMap(([name, value], index) => [
    `${index ? ',' : ''}${JSON.stringify(name)}:`,
    ...(isReady(value) ? value.readyJson : [JSON.stringify(value)]),
  ]);
  // What stands before it and behind it keeps its place.
  const pieces = Object.entries(whole).flatMap(([name, value], index) => [
    `${index ? ',' : '{'}${JSON.stringify(name)}:`,
    ...(name === carried ? ['{', ...texts, '}'] : [JSON.stringify(value) ?? 'null']),
  ]);
  return [...pieces, '}'].join('');
}

/** By its form: each script has a class of its own. */
function isReady(value: unknown): value is ReadyJson {
  return Array.isArray((value as ReadyJson | null | undefined)?.readyJson);
}
