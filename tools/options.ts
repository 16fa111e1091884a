/**
 * Turns the words of a command line into an object that has a value for every known option. The
 * values start as the fallbacks; the words are then taken from the front one by one, and a later
 * one overwrites an earlier one.
 */
type Kind = { takes: 'number'; fallback: number } | { takes: 'nothing'; fallback: boolean };
type Values<Options extends Record<string, Kind>> = { [Name in keyof Options]: Options[Name]['fallback'] };

/** Reads `--name value` and `--name`; anything else is refused in a plain sentence. */
export function readOptions<Options extends Record<string, Kind>>(words: string[], options: Options): Values<Options> {
  const values = Object.fromEntries(Object.entries(options).map(([name, { fallback }]) => [name, fallback]));
  const rest = [...words];
  while (rest.length) {
    const word = rest.shift()!;
    // "--port=81" gives "port" and "81"; "--port" alone leaves inline undefined, and the next word
    // becomes the value.
    const [name = '', inline] = word.replace(/^--/, '').split('=');
    const option = word.startsWith('--') ? options[name] : undefined;
    if (!option) {
      const known = Object.entries(options).map(([key, { takes }]) => (takes === 'number' ? `--${key} N` : `--${key}`));
      throw new Error(`There is no option "${word}". Known options: ${known.join(', ') || 'none'}.`);
    }
    if (option.takes === 'nothing') {
      values[name] = true;
      continue;
    }
    const text = inline ?? rest.shift();
    // A missing value becomes an empty string, which the pattern refuses too.
    if (!/^\d+$/.test(text ?? ''))
      throw new Error(`--${name} takes a whole number, such as --${name} ${option.fallback}.`);
    values[name] = Number(text);
  }
  return values as Values<Options>;
}
