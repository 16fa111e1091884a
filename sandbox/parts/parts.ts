import { draw, html, raw } from '../../src/shared/page/html';
import { demonstrations } from './demonstrations';

// Shows each part that screens are made of, so that everybody sees what there is before drawing something new.
const page = document.getElementById('main-content')!;
draw(
  page,
  html`<header class="page-head"><div><h1>Parts of screens</h1><p class="quiet">What src/shared/screen/ has. Take these before you draw something new.</p></div></header>
    ${raw(demonstrations.map(({ name, about }, index) => html`<section class="card part" id="${name}"><h2>${name}</h2><p class="quiet">${about}</p><div data-part="${index}"></div></section>`))}`,
);
for (const [index, { show }] of demonstrations.entries())
  show(page.querySelector<HTMLElement>(`[data-part="${index}"]`)!);
