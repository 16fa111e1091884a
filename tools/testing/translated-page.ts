/** What browsers do that translate pages by themselves: other elements with other texts take the place of each text. */
export function translateAsBrowsersDo(root: Element): void {
  const texts = document.createTreeWalker(root, NodeFilter.SHOW_TEXT);
  const found: Text[] = [];
  while (texts.nextNode()) found.push(texts.currentNode as Text);
  for (const text of found) {
    if (!text.data.trim() || text.parentElement!.closest('[translate="no"]')) continue;
    const font = document.createElement('font');
    font.textContent = `« ${text.data} »`;
    text.replaceWith(font);
  }
}
