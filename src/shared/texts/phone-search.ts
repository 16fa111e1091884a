/** What a search finds of a number: people say it as 0812…, however it is kept. */
export function phoneForms(phone: unknown): string {
  const digits = digitsOf(String(phone ?? ''));
  return `${digits} ${digits.replace(/^62/, '0')}`;
}

/** What people search for; a number without what they type between its digits. */
export function soughtPhone(typed: string): string {
  return /^[+(]*\d[\d\s().-]*$/.test(typed.trim()) ? digitsOf(typed) : typed;
}

function digitsOf(text: string): string {
  return text.replace(/\D/g, '');
}
