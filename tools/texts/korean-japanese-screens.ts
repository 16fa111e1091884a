/** The screens that speak Korean and Japanese, by their sources. */
const SOURCES = [
  /^src\/customer\//,
  /^src\/site\/landing\//,
  /^src\/print\/receipt-page\//,
  /^src\/shell\/(account\/(?!account-checks)|navigation\/(?!register-)|index\.html)/,
  /^src\/orders\/(lists|detail)\//,
  /^src\/backoffice\/catalog\//,
  /^src\/backoffice\/framework\/sections\/(sections|resource-section|catalog\/catalog-(tabs|bar|markup|section))\.ts/,
  /^src\/backoffice\/framework\/lists\/(catalog-columns|people-columns|resource-)/,
  /^src\/backoffice\/loyalty\/(cards\/|member-card-face)/,
  /^src\/backoffice\/reports\/(chart-cards|dashboard\/|sales\/|finance\/(finance|statement)-)/,
  /^src\/backoffice\/settings\/(company-form|merchant-profile|settings-(route|views)|printer-settings)/,
  /^src\/backoffice\/settings\/(customer-menu\/|online\/(delivery|public-library)-|receipt\/receipt-)/,
  /^src\/backoffice\/settings\/(staff\/attendance-|tables\/(area-editor|table-workspace))/,
];

/** … and by their addresses. In the office, dialogs and helps that are in English lie over such screens. */
const ADDRESSES = /^\/(menu|company|receipt)/;

/** The register offers neither language, and most of the back office is in English there. */
export function speaksKoreanAndJapanese(place: string): boolean {
  return place.startsWith('src/') ? SOURCES.some(pattern => pattern.test(place)) : ADDRESSES.test(place);
}

/** Words that stay English there. */
export const ENGLISH_IN_KOREAN_AND_JAPANESE = new Set([
  ...['Outlet', 'Register', 'Customer', 'Menu', 'Combo', 'Sales type', 'Take away', 'Shift', 'Report', 'Printer'],
  ...['Bill', 'Receipts', 'Refund', 'Cash change', 'Top Up', 'Voucher', 'Coupon', 'Promotion'],
]);
