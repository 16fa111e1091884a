/*
 * Holds the project's rules as pairs of a file filter and a forbidden pattern, and tests them
 * against the source files below src, line by line. A match becomes one line of text with the
 * file, the line number and the reason; an empty list means that no rule is broken.
 */
import { readFileSync } from 'node:fs';
import { filesBelow } from '../build/source-files';

interface SourceRule {
  applies: (file: string) => boolean;
  /**
   * Tested against one line at a time, so it can't match across a line break. It must not carry
   * the g flag: test() would then go on from where the last match ended and skip matches.
   */
  forbidden: RegExp;
  because: string;
}

/** They choose by hand how a record is sent. This list only gets shorter. */
const SEND_BY_HAND = ['src/backoffice/catalog/item-save/save-options.ts', 'src/shared/stock/document-form.ts'];

/** They make the register's own form of a bill. */
const MAKE_BILLS = [
  'src/offline/database/acknowledged-order.ts',
  'src/offline/local-register/working-orders.ts',
  'src/register/ticket/placing/offline-order-build.ts',
];

/** Where the questions about bills have their answers. */
const ANSWERS = /^src\/(shared\/(bills\.ts|records\/)|shell\/known-bills\.ts)|\.(test|fixture)\.ts$/;

/**
 * Tests and fixtures are left out too, through the end of ANSWERS.
 */
function asksAboutBills(file: string): boolean {
  return file.endsWith('.ts') && !ANSWERS.test(file) && !MAKE_BILLS.includes(file);
}

const RULES: SourceRule[] = [
  {
    applies: asksAboutBills,
    forbidden: /(?<!')\b(server_id|offline_client_id)\b|mappings\??\.orders\b/,
    because: 'which bill it is, shared/bills.ts and shell/known-bills.ts say',
  },
  {
    applies: asksAboutBills,
    forbidden: /update_time\)? *[<>]=? .*update_time/,
    because: 'which copy of a bill is newer, isNewerBill() of shared/bills.ts says',
  },
  {
    // Files of the migration may name these pairs of states, though the two rules above still hold
    // for them.
    applies: file => asksAboutBills(file) && !file.startsWith('src/migration/'),
    forbidden:
      /'(open', 'confirmed|paid', 'completed|completed', 'paid|completed', 'cancelled|cancelled', 'completed)'/,
    because: 'whether a bill is open, or paid, shared/bills.ts says',
  },
  {
    // A comparison with == is no breach: the sign after the first = must be another one.
    applies: file => file.endsWith('.ts') && !file.endsWith('.test.ts') && file !== 'src/shared/page/html.ts',
    forbidden: /\.(innerHTML|outerHTML)\s*=[^=]|\.insertAdjacentHTML\(/,
    because: 'write markup with draw() of shared/page/html.ts',
  },
  {
    applies: file => file.endsWith('.ts') && !file.endsWith('.test.ts') && file !== 'src/shared/page/every.ts',
    forbidden: /\bsetInterval\(/,
    because: 'what runs again and again does so through every() of shared/page/every.ts, which disturbs nobody',
  },
  {
    // The lookahead spares selectors that look like colours: `#add {` passes because a brace opens
    // after it, `color: #fff;` does not.
    applies: file => file.endsWith('.css') && !file.endsWith('/tokens.css'),
    forbidden: /#[0-9a-f]{3,8}\b(?![^{}]*\{)/i,
    because: 'colours have their names in shared/styles/tokens.css',
  },
  {
    // Catches the choice between the two methods, as in `id ? 'PATCH' : 'POST'`, and not a method
    // that stands alone.
    applies: file => file.endsWith('.ts') && !file.endsWith('.test.ts') && !SEND_BY_HAND.includes(file),
    forbidden: /'(POST|PATCH)' : '(POST|PATCH)'/,
    because: 'save the record of a form with recordSaver() of shared/screen/record-saver.ts',
  },
  {
    applies: file => file.endsWith('.ts') && !file.endsWith('.test.ts'),
    forbidden: /\('#main-content'\)!?\.addEventListener/,
    because: 'a page listens on its own elements: #main-content outlives it',
  },
  {
    // Reports a reply type written out at the call, unless its data begins with one of the four
    // names in the lookahead.
    applies: file => file.endsWith('.ts') && !file.endsWith('.test.ts'),
    forbidden: /<\{ data\??: (?!Data\b|Rows\b|RecordTypes\b|unknown\b).*>\(\s*[`']\/(api|auth)\//,
    because: 'a reply has its type in shared/requests/service, as the service has it: ReplyTo<…>',
  },
  {
    // Holds for tests as well. Spreading a variable or an empty `{}` is no breach, as the pattern
    // wants a brace with a space after it.
    applies: file => file.endsWith('.ts'),
    forbidden: /\.\.\.\{ /,
    because: 'name the properties themselves: the type check misses one that nobody takes when it is spread',
  },
];

/** What the linter can't say: this project's own rules, one line a breach. */
export function breachesOfSourceRules(): string[] {
  return filesBelow('src').flatMap(file => {
    const rules = RULES.filter(rule => rule.applies(file));
    // A file that no rule applies to is not even read.
    if (!rules.length) return [];
    // A line that breaks several rules is told once for each of them.
    return readFileSync(file, 'utf8')
      .split('\n')
      .flatMap((line, index) =>
        rules.filter(rule => rule.forbidden.test(line)).map(rule => `${file}:${index + 1}: ${rule.because}`),
      );
  });
}
