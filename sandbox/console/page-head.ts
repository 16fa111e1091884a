import { html, type Markup, raw } from '../../src/shared/page/html';

/** What the pages that the service writes itself take from the package: their look, and their scripts in order. */
export function pageHead(title: string, style: string, scripts: readonly string[]): Markup {
  return html`<head>
    <meta charset="utf-8">
    <meta name="viewport" content="width=device-width,initial-scale=1">
    <title>${title}</title>
    <link rel="icon" type="image/svg+xml" href="/assets/logo.svg">
    ${raw(['base', style].map(name => html`<link rel="stylesheet" href="/${name}.css">`))}
    ${raw(['web-view-compat', ...scripts].map(name => html`<script defer src="/${name}.js"></script>`))}
  </head>`;
}
