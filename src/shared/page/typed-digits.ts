const FIGURES = 'input[inputmode="numeric"], input[inputmode="decimal"], input[type="tel"]';

/** Of Arabic, Persian, Thai and full-width keyboards. The last four bits of each are its value. */
const OTHER_DIGITS = /[٠-٩۰-۹๐-๙０-９]/g;

/** Keyboards of some countries type digits of their own: a field for figures holds them as 0 to 9. */
export function takeAllDigits(): void {
  document.addEventListener(
    'input',
    ({ target }) => {
      const field = target as HTMLInputElement;
      if (!field.matches(FIGURES)) return;
      const { value, selectionStart } = field;
      const plain = value.replace(OTHER_DIGITS, digit => String(digit.charCodeAt(0) & 15));
      if (plain === value) return;
      field.value = plain;
      field.setSelectionRange(selectionStart, selectionStart);
    },
    true,
  );
}
