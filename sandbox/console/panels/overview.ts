import { html } from '../../../src/shared/page/html';

/** The first row says how the service stands; the cards below say why. */
export const overview = html`
  <header id="health-status" class="card status-strip"></header>
  <section id="health-event-loop" class="card"></section>
  <section id="health-database" class="card"></section>
  <section id="health-memory" class="card"></section>
  <section id="landing-stats-overview" class="card"></section>
  <section class="card runtime-events"><div class="card-head"><h2>Runtime events</h2></div><ol id="health-events"></ol></section>`;
