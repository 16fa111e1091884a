export const DAY_MS = 86_400_000;
export const MAX_DAYS = 60;
export const MAX_MS = MAX_DAYS * DAY_MS;

export const messages: Readonly<Record<string, string>> = {
  en: 'Choose a date range of 60 days or less.',
  id: 'Pilih rentang tanggal maksimal 60 hari.',
  'zh-CN': '请选择不超过60天的日期范围。',
  ko: '날짜 범위는 최대 60일입니다.',
  ja: '日付範囲は60日以内で選択してください。',
};

export function message(language: string): string {
  return messages[language] ?? messages['en']!;
}

/**
 * A filter's date, with or without a time, as if its clock ran on UTC; not-a-number when there is no such date.
 * As an end it is the end of the day, minute or second given, so that a range covers both its ends.
 */
export function localTime(value: string, end = false): number {
  const match = /^(\d{4}-\d\d-\d\d)(?:T(\d\d:\d\d)(:\d\d)?)?$/.exec(value);
  if (!match) return Number.NaN;
  const [, date, minutes, seconds] = match;
  const written = `${date}T${minutes ?? '00:00'}${seconds ?? ':00'}`;
  const time = Date.parse(`${written}Z`);
  // The platform rolls 30 February over into March, and 24:00 into the next day.
  if (Number.isNaN(time) || !new Date(time).toISOString().startsWith(written)) return Number.NaN;
  if (!end) return time;
  return time + (seconds ? 1000 : minutes ? 60_000 : DAY_MS);
}

export function validEpochs(start: number, end: number): boolean {
  return end > start && end - start <= MAX_MS;
}

export function valid(from: string, to: string): boolean {
  return validEpochs(localTime(from), localTime(to, true));
}

/** Only a range that is too long: reversed and unreadable ones are the screen's own business. */
export function exceeds(from: string, to: string): boolean {
  return localTime(to, true) - localTime(from) > MAX_MS;
}
