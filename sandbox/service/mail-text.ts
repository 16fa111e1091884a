import type { Context } from 'hono';
import mails from './mails.tsv';
import { wordsIn } from './texts';

/** What an e-mail says, in the language of the page that asked for it. Codes stand first, where a phone shows them. */
export function mailText(c: Context, english: string, values: Readonly<Record<string, string>>): string {
  const [language] = (c.req.header('Accept-Language') ?? '').split(/[,;]/);
  return wordsIn([mails], language)(english).replace(/{(\w+)}/g, (_, name: string) => values[name]!);
}
