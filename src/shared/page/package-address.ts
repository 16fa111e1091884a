/** Where to load a script or style that no page names. With the package's version, no cache answers with an older one. */
export function packageAddress(file: string): string {
  const version = document.documentElement.dataset['version'];
  return `/${file}${version ? `?v=${version}` : ''}`;
}
