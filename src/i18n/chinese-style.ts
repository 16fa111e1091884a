const HAN = /\p{Script=Han}/u;
/** A word or name in Latin letters, with its figures: "B2", "LAN", "Wi-Fi". */
const LATIN_WORDS = /[\p{Script=Latin}\d][\p{Script=Latin}\d.&'/+-]*/gu;

/** Punctuation and blanks as Chinese has them, for a text that was put together from parts and names. */
export function inChineseStyle(text: string): string {
  if (!HAN.test(text)) return text;
  return text
    .split(' · ')
    .map(part => besideLatin(punctuated(part)))
    .join(' · ');
}

function punctuated(text: string): string {
  if (!HAN.test(text)) return text;
  const wide = text
    .replace(/(\p{Script=Han}):(?!\/\/) ?|:(?: |$)/gu, (_colon, before = '') => `${before}：`)
    .replace(/(\p{Script=Han})\.(?: |$)/gu, '$1。')
    .replace(/(\w{3})\. (?=\p{Script=Han})/gu, '$1。');
  // Words in Latin letters may stand in a list, and addresses have commas of their own.
  const isList = /\p{Script=Han}, |, (?:\p{Script=Han}|[^,：]+：)/u.test(wide);
  return isList ? wide.replace(/, /g, wide.includes('：') ? '，' : '、') : wide;
}

function besideLatin(text: string): string {
  return text.replace(LATIN_WORDS, (word, at: number) => {
    if (!/\p{Script=Latin}/u.test(word)) return word;
    const [before, after] = [text[at - 1], text[at + word.length]].map(sign => (HAN.test(sign ?? '') ? ' ' : ''));
    return `${before}${word}${after}`;
  });
}
