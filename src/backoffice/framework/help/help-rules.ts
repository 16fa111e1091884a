/*
 * Chooses and words the explanation of a control from an ordered list of rules. The first rule
 * whose test passes answers, so single elements come first, then verbs found in the wording, then
 * kinds of field, and last a rule that fits everything. Most rules are a test and four sentences,
 * which rule() translates and fills with the control's context when help is asked for, not when
 * the list is built. Moving a rule therefore changes which controls it explains, even if its own
 * test stays the same.
 */
import { currentTimeZone } from '../../../shell/current-outlet';
import { compactText } from '../../../shell/help/help-targets';
import { tr, trAbout } from '../../../shell/texts/language';
import { helpTopicDetails } from './help-topics';

/** How a control is explained, in the page's language. */
export interface ControlHelp {
  /**
   * A fixed title where the rule has one, or the topic's title for menu links; otherwise the
   * control's own label.
   */
  title: string;
  purpose: string;
  /**
   * For a required field this also says that it can't stay empty.
   */
  how: string;
  effect: string;
  tip: string;
}

/**
 * One control as the rules see it. It is built once for each question, so the test that picks a
 * rule and the sentences that follow work from the same label and wording.
 */
export interface AskedControl {
  /**
   * Typed as an input so that rules can read fields such as accept or maxLength, but it may as
   * well be a link, a summary or a select. Match the tag or the type before reading a field that
   * only inputs have.
   */
  element: HTMLInputElement;
  /**
   * In the page's language, so it suits the sentences but not the tests; those read the wording
   * instead.
   */
  label: string;
  /** The part of the screen around it. */
  context: string;
  /** Its English label and what it does, in lower case. */
  wording: string;
}

/**
 * A test and the explanation that goes with it. The list is searched in order, and help runs only
 * for the rule that was found.
 */
interface HelpRule {
  /**
   * A broad test hides the rules below it for each control that it accepts, so place a new one
   * with those in mind.
   */
  fits(asked: AskedControl): boolean;
  help(asked: AskedControl): ControlHelp;
}

type Fits = HelpRule['fits'];
/**
 * The order matters: the four texts are taken by position and shown under four headings. Swapping
 * two would still compile, since all are strings.
 */
type Sentences = readonly [purpose: string, how: string, effect: string, tip: string];

/** In the sentences, "{x}" is the part of the screen. */
function rule(fits: Fits, sentences: Sentences | ((asked: AskedControl) => Sentences), title?: string): HelpRule {
  // Nothing is translated here, because the list is built when the module loads. The work waits
  // for help, so a later change of language is followed.
  return {
    fits,
    help(asked) {
      // Sentences come as a function where they depend on the control, for instance on whether it
      // is required or which files it accepts.
      const texts = typeof sentences === 'function' ? sentences(asked) : sentences;
      // Each text gets the context for "{x}". A rule that wants another word there must fill it
      // beforehand, as the one for summary does with its label.
      const [purpose, how, effect, tip] = texts.map(text => trAbout(asked.context, text));
      // The label is already in the page's language, so only a fixed title is translated. The
      // exclamation marks are needed because map turns the tuple of four into a plain array.
      return { title: title ? tr(title) : asked.label, purpose: purpose!, how: how!, effect: effect!, tip: tip! };
    },
  };
}

/**
 * Tests the element itself, so the result doesn't depend on the language. The two helpers below
 * read the English wording instead. All three are constants used while helpRules is built, so they
 * must stay above it.
 */
const matches =
  (selector: string): Fits =>
  ({ element }) =>
    element.matches(selector);
/** Anywhere in the wording. */
const says =
  (...parts: string[]): Fits =>
  ({ wording }) =>
    parts.some(part => wording.includes(part));
/** As whole words. */
const saysWord =
  (words: RegExp): Fits =>
  ({ wording }) =>
    words.test(wording);

/**
 * Shared by steps and by the rule for inputs, which puts it into a longer sentence of its own.
 */
const MUST_BE_FILLED = 'This field must be completed before the form can be saved.';

/** What to do with a field, and that it can't stay empty. */
function steps(how: string, { required }: HTMLInputElement): string {
  // Two sentences are translated one by one before they are joined. A single one is returned as it
  // is, because rule() translates it later.
  return required ? `${tr(how)} ${tr(MUST_BE_FILLED)}` : how;
}

/** The first rule that fits a control explains it. */
export const helpRules: readonly HelpRule[] = [
  saleDate('sale_start_time', 'Start selling (optional)', [
    'Choose when customers can start buying this item.',
    'Choose a date and time. Example: 20 October at 09:00. Leave it blank to allow sales now.',
    'After saving, the item cannot be ordered before this time in the cashier or QR menu.',
  ]),
  saleDate('sale_end_time', 'Stop selling (optional)', [
    'Choose when customers must stop buying this item.',
    'Choose a date and time. Example: 31 October at 22:00. Leave it blank for no end date.',
    'After saving, the item cannot be ordered after this time in the cashier or QR menu.',
  ]),
  rule(
    matches('#store-switcher'),
    [
      'Chooses which outlet owns the data you are viewing or changing.',
      'Pick the outlet first, then work on its orders, products, stock, employees or settings.',
      'The page opens again in that outlet. A form or a ticket that you have not saved is cleared.',
      'Look at the outlet name once more before you save or count money.',
    ],
    'Active store',
  ),
  rule(
    matches('.language-switcher'),
    [
      'Changes labels and guidance in this browser.',
      'Choose one of the languages in the list.',
      'You stay signed in, and the sale and the outlet stay as they are.',
      'Names that you or your team typed are shown as they were typed.',
    ],
    'Display language',
  ),
  rule(
    matches('#zav-guide-button'),
    [
      'Opens searchable guidance for the current screen and every available menu.',
      'Take the tour, choose how often tips open, bring back dismissed tips, or let a control be explained.',
      'Opening help never changes your business data.',
      'Press F1 anywhere to open contextual help.',
    ],
    'Kuvo POS Help Center',
  ),
  rule(
    ({ element, wording }) => element.id === 'refresh-button' || /refresh|reload/.test(wording),
    [
      'Reloads the latest available information for {x}.',
      'Use it after somebody changed something on another device, or when the connection is back.',
      'The screen is read again. Saved records do not change.',
      'Save or copy what you have typed first.',
    ],
  ),
  rule(
    matches('#notification-button'),
    [
      'Shows open orders, low-stock warnings, and upcoming reservations that need attention.',
      'Open the list and press a row to go where it belongs.',
      'Looking at the list changes nothing: each row stays until its work is done.',
      'Refresh the list after an order or a reservation was changed on another device.',
    ],
    'Operational notifications',
  ),
  rule(
    matches('#user-menu'),
    [
      'Shows the signed-in identity and lets the same person switch between authorized work and customer contexts or sign out.',
      'Check the company and the role, then choose where you want to work.',
      'What you may see and change depends on your choice. Your staff account and your member account stay apart.',
      'When you work for another company, its name stands at the top of the page.',
    ],
    'Account and work context',
  ),
  menuLink(),
  rule(matches('summary'), ({ label }) => [
    trAbout(label, 'Shows or hides the {x} section without deleting its contents.'),
    'Press it to open the section, and press it again to close it. Enter and Space do the same.',
    'What you typed inside stays in the form, and is saved with it.',
    'Open every section that matters once more before you save.',
  ]),
  rule(says('delete', 'remove', 'cancel order', 'void', 'clear ticket', 'end shift', 'sign out'), [
    'Removes, cancels, ends, or invalidates the selected record in {x}.',
    'Check that the right one is selected, and answer the question that follows.',
    'It can take a record out of use, change reports, clear a ticket or end your shift.',
    'When you are not sure, close the question and look at the record first.',
  ]),
  rule(says('save', 'confirm', 'yes', 'record', 'apply', 'finish', 'pay', 'charge', 'submit', 'create'), [
    'Validates and commits the current {x} information.',
    'Check the amounts, dates and names on the screen, then press once.',
    'When all is right, it is saved and a short notice tells you. Otherwise the form stays open and shows what to mend.',
    'Wait for the answer before you press again.',
  ]),
  rule(
    ({ wording }) => /^\s*[+＋]|\b(?:add|new|upload|import)\b/.test(wording),
    ({ wording }) => {
      // Splits one rule into two cases: "import products" gets the effect and tip about files,
      // "add item" those about an editor. A wording like "create new item" doesn't come this far,
      // because "create" already fits the saving rule above.
      const isFile = /\b(?:upload|import)\b/.test(wording);
      return [
        'Starts adding information to {x}.',
        'Fill in what the next screen asks for, then save it.',
        isFile
          ? 'The selected file is validated before any supported records or media are created.'
          : 'Opening the editor alone does not save or create anything.',
        isFile
          ? 'Verify the template, outlet, units, file type, and duplicate identifiers before continuing.'
          : 'Use a clear name, confirm the active store, and review every default before saving.',
      ];
    },
  ),
  rule(says('edit', 'manage', 'configure', 'setting'), [
    'Opens the selected {x} information for review and changes.',
    'Change only what you mean to change, then save. To keep everything as it was, close without saving.',
    'Nothing changes before you save.',
    'Open it once more after you have changed a price, a tax or the stock, and see that it is right.',
  ]),
  rule(saysWord(/\b(?:export|download|copy|print)\b/), [
    'Produces an external copy of information from {x}.',
    'Check the outlet, the dates and the filters first: the copy holds what they leave.',
    'You get a file, a copied text or a printed page. Saved records do not change.',
    'Compare the totals with those on the screen before you hand the copy on.',
  ]),
  rule(matches('select'), ({ element }) => [
    'Chooses one available value for {x}.',
    steps('Open the list and select the intended option.', element),
    'More fields may appear, or amounts may change. It is saved together with the form.',
    'When your option is missing, check the outlet, and whether it has been added in the settings.',
  ]),
  rule(matches('[type="checkbox"], [type="radio"], [role="switch"]'), ({ element }) => {
    // Only radio buttons are a choice within a group. Checkboxes and elements with the role of a
    // switch share the sentences about turning something on and off.
    const isChoice = element.type === 'radio';
    // These controls are often inputs too, so this rule has to come before the general one for
    // inputs, which would otherwise explain a checkbox as something to type in.
    return [
      isChoice
        ? 'Controls whether this option is the selected choice, in {x}.'
        : 'Controls whether this option is enabled, in {x}.',
      steps(
        isChoice
          ? 'Choose one option in the group.'
          : 'Check or switch it on to enable; clear or switch it off to disable.',
        element,
      ),
      'Fields that belong to it may appear at once. It holds only after you have saved.',
      'Blue/checked means selected; grey/empty means not selected.',
    ];
  }),
  rule(matches('[type="file"]'), ({ element }) => [
    'Selects a picture or document to use in {x}.',
    steps('Choose a supported local file and review its preview before saving.', element),
    'The file is sent when you save. A new picture takes the place of the old one wherever it is shown.',
    tr('Accepted formats: {y}. Check size and orientation before upload.').replace(
      '{y}',
      () => element.accept || tr('the formats stated beside the field'),
    ),
  ]),
  rule(matches('textarea'), ({ element }) => [
    'Stores longer notes or descriptive text for {x}.',
    steps('Enter clear operational details.', element),
    'It is saved with the form, and may be shown on receipts, orders, reports or to customers.',
    element.maxLength > 0
      ? tr('Maximum accepted length is controlled by the form ({n} characters here).').replace(
          '{n}',
          String(element.maxLength),
        )
      : 'Maximum accepted length is controlled by the form.',
  ]),
  rule(matches('input'), ({ element, context }) => [
    tr(`Captures ${formatOf(element)} for ${context}.`),
    tr(`Enter ${formatOf(element)}${limitsOf(element)}.${element.required ? ` ${MUST_BE_FILLED}` : ''}`),
    'Amounts on the screen may change while you type. It is kept when you save or confirm.',
    element.placeholder
      ? tr('Example or format hint: “{y}”.').replace('{y}', () => compactText(element.placeholder))
      : 'Use the unit, currency, timezone, or format shown beside the field.',
  ]),
  rule(
    () => true,
    [
      'Use this control in {x}.',
      'Press it once, and go on when the screen shows what you wanted.',
      'Nothing is saved until you press the button that ends the work, such as Save, Confirm or Pay.',
      'Press F1 while a control is focused to reopen its explanation.',
    ],
  ),
];

/**
 * Takes three sentences instead of four, because both sale dates share the same tip. It is called
 * while the list above is being built, which works because function declarations are hoisted; as a
 * constant down here it would fail on loading.
 */
function saleDate(name: string, title: string, [purpose, how, effect]: readonly [string, string, string]): HelpRule {
  // The sentences are a function so that the time zone is read when somebody asks, and follows a
  // change of outlet.
  return rule(
    matches(`[name="${name}"]`),
    () => {
      // Translated here because it becomes part of a longer text.
      const period = tr(
        'These dates set one sale period. For weekly or daily hours, use Automatically On/Off Sale. If you set both, both must allow the sale.',
      );
      // The first three go on untranslated and are handled by rule(); only the tip is put together
      // here.
      return [purpose, how, effect, `${period} ${tr('Store time zone')}: ${currentTimeZone()}.`];
    },
    title,
  );
}

/** Links that lead to another screen tell what it is for. */
function menuLink(): HelpRule {
  // Borrows the test and the last three sentences from an ordinary rule. The first one is never
  // shown, since help below puts its own purpose in its place.
  const texts = rule(matches('a[data-route], a[data-menu-key]'), [
    '',
    'Press it once. When it stands in a group that is closed, open the group first.',
    'Another screen opens. Saved records do not change, but a form that you have not saved may be lost.',
    'You stay in the same outlet.',
  ]);
  return {
    fits: texts.fits,
    // Wraps the ordinary help, since the purpose comes from the table of topics and not from a
    // fixed sentence.
    help(asked) {
      // A link that has only data-route carries no menu key, finds no topic, and is explained by
      // its label.
      const topic = helpTopicDetails[asked.element.dataset['menuKey'] ?? ''];
      const purpose = topic ? tr(topic.copy) : trAbout(asked.label, 'Opens the {x} workspace.');
      // The spread comes first, so that title and purpose replace what the ordinary rule gave.
      return { ...texts.help(asked), title: topic ? tr(topic.title) : asked.label, purpose };
    },
  };
}

/**
 * Phrases by input type. Each has to read well both after "Captures" and after "Enter". The table
 * stands below the rules, which is fine because it is read only when a control is explained.
 */
const FORMATS: Readonly<Partial<Record<string, string>>> = {
  number: 'a numeric value',
  date: 'a calendar date',
  time: 'a local time',
  'datetime-local': 'a local date and time',
  email: 'a valid email address',
  tel: 'a reachable phone number',
  password: 'a private password',
};

/**
 * Browsers report "text" for an input whose type is missing or unknown, so such fields get the
 * general phrase, as do types that the table leaves out, such as search.
 */
function formatOf({ type }: HTMLInputElement): string {
  return FORMATS[type] ?? 'the requested text or identifier';
}

/**
 * Turns the limits into an addition to the sentence. A minimum of 0, a maximum of 100 and a step
 * of 0.01 give " (minimum 0, maximum 100, increments of 0.01)", with the space in front included.
 */
function limitsOf({ min, max, step }: HTMLInputElement): string {
  // The values are strings, so a minimum of "0" counts as given, while a missing attribute drops
  // out. A step of 1 or "any" isn't worth telling.
  const limits = [
    min && `minimum ${min}`,
    max && `maximum ${max}`,
    step && step !== '1' && step !== 'any' && `increments of ${step}`,
  ];
  const told = limits.filter(Boolean).join(', ');
  // Without limits nothing is added, and the full stop follows the phrase directly.
  return told && ` (${told})`;
}
