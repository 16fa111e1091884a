/** Whether the page is laid out for a phone, where the panels stand below each other and scroll with it. */
export function isPhoneScreen(page: Document = document): boolean {
  return page.documentElement.dataset['screen'] === 'phone';
}
