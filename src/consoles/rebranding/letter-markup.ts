/*
 * Builds the markup for the open letter screen: the fixed page in VIEW, and the pieces that
 * change, namely the wording of a letter, the result after issuing and the table of issued
 * letters. The functions only turn data into markup and keep no state; placing it is left to the
 * caller. Result and history share issueTime and fileLinks, so a letter shows the same time and
 * the same downloads in both.
 */
import { html, type Markup, raw } from '../../shared/page/html';
import type { IssuedLetter, LetterCopy } from '../../shared/requests/service/consoles/letters';
import { jakartaTime } from '../../shared/time/jakarta-time';
import { letterFile } from './letter-request';

/**
 * Only a leading zero goes, so '05' becomes '5' while '10' stays. WIB is a fixed label, which
 * holds because jakartaTime supplies the parts of the time; another zone would need another label.
 */
function issueTime(epoch: number): string {
  const { day, year, clock } = jakartaTime(epoch);
  return `${day.replace(/^0/, '')} ${year}, ${clock} WIB`;
}

/**
 * Takes the copy of one language, so switching the language means calling it again with the other
 * copy. The signatory is printed as given; what stands there for a blank name has to be settled by
 * the caller.
 */
export function wordingMarkup(copy: LetterCopy, signatory: string): Markup {
  return html`<h3>${copy.title}</h3><p class="quiet">${copy.subtitle}</p>
    <p>${copy.recipient}<br><strong>${copy.audience}</strong></p><p>${copy.salutation}</p>
    ${raw(copy.paragraphs.map(text => html`<p>${text}</p>`))}
    <p>${copy.closing}<br><strong>${signatory}</strong><br>DodaVIV / Kuvo POS</p>`;
}

/**
 * The Word link is built only if word_available is set. The PDF has two links: one opens it in a
 * new tab, the other adds download=1 to the address, passed along as part of the file argument,
 * together with the download attribute.
 */
function fileLinks({ id, word_available }: IssuedLetter): Markup {
  const word = word_available && html`<a href="${letterFile(id, 'word')}" download>Download Word</a>`;
  return html`<span class="letter-files"><a href="${letterFile(id, 'pdf')}" target="_blank" rel="noopener noreferrer">View PDF</a>
    <a href="${letterFile(id, 'pdf?download=1')}" download>Download PDF</a>${raw(word)}</span>`;
}

export function resultMarkup(letter: IssuedLetter): Markup {
  return html`<h3>Open letter ready</h3>
    <p>${letter.letter_number}<br>${letter.audience_label}<br>${issueTime(letter.issued_at)}</p>${raw(fileLinks(letter))}`;
}

/**
 * Keeps the order in which the letters are given. An empty list gives a message in place of a
 * table with nothing but headings.
 */
export function historyMarkup(letters: readonly IssuedLetter[]): Markup {
  if (!letters.length) return html`<div class="empty">No letters found.</div>`;
  const rows = letters.map(
    letter => html`<tr><td><strong>${letter.letter_number}</strong><br>${letter.audience_label}</td>
      <td>${issueTime(letter.issued_at)}</td><td>${raw(fileLinks(letter))}</td></tr>`,
  );
  return html`<table class="data-table letter-table"><thead><tr><th>Letter / audience</th><th>Issued (Jakarta)</th><th>Downloads</th></tr></thead>
    <tbody>${raw(rows)}</tbody></table>`;
}

/**
 * The text in more lands inside the input tag, so it has to consist of attributes and should come
 * from fixed markup such as that in VIEW. The label encloses the input and so needs no id to refer
 * to it.
 */
const field = (label: string, name: string, more: Markup): Markup =>
  html`<label class="labelled-field"><span>${label}</span><span class="field"><input name="${name}" ${raw(more)}></span></label>`;

/**
 * Built once while the module loads, so it has to stand below field, which is a constant and can't
 * be used before its declaration. The page holds no letters yet: wording shows a loading text,
 * message and result are hidden and the history is empty. The last button of the form has no type
 * and therefore submits it; the browser first insists on both titles, the tick and the password,
 * while the signatory may stay blank. The language tabs start on Bahasa Indonesia.
 */
export const VIEW = html`<header class="view-head"><div><span class="eyebrow">Zorim only · Open letter</span><h1>Rebranding open letter</h1>
      <p class="quiet">One announcement to all existing DodaVIV companies and their outlets. No company selection is needed.</p></div>
    <button class="button" type="button" data-refresh>Refresh</button></header>
  <div class="note"><strong>Official rebrand: 23 November 2026</strong>
    <p>Early access before this date is exclusively for existing DodaVIV companies. Every document includes Bahasa Indonesia and English.</p></div>
  <p class="note" data-message role="status" aria-live="polite" hidden></p>
  <div class="letter-desk">
    <form class="card console-form"><h2>Create an open letter</h2>
      <p class="quiet">Addressed to all existing DodaVIV companies and their outlets. Issuing it moves no data and sends no email.</p>
      ${raw([
        field(
          'Printed signatory name (optional)',
          'signatory_name',
          html`maxlength="100" placeholder="Leave blank to sign as Management"`,
        ),
        field('Title in Bahasa Indonesia', 'title_id', html`maxlength="100" value="Manajemen" required`),
        field('Title in English', 'title_en', html`maxlength="100" value="Management" required`),
      ])}
      <p class="quiet">The earlier large signature and your replacement DodaVIV stamp are included in both formats. The Word body text is editable.</p>
      <label class="tick-line"><input type="checkbox" class="tick-box" name="confirm_signature" required>
        <span>I approve this open letter and authorize use of the supplied signature and stamp.</span></label>
      ${raw(field("Zorim's current password", 'admin_password', html`type="password" autocomplete="current-password" required`))}
      <button class="button primary">Create PDF &amp; Word document</button>
      <p class="quiet">Issuance date and time are recorded automatically in Jakarta time (WIB). Saved files remain unchanged; editing a downloaded Word copy does not change the saved PDF.</p></form>
    <section class="card console-form"><h2>Letter wording</h2><p class="quiet">Both languages are included. Review before issuing.</p>
      <div class="tabs" role="tablist" aria-label="Letter wording language">
        <button type="button" role="tab" data-language="id" class="active" aria-selected="true">Bahasa Indonesia</button>
        <button type="button" role="tab" data-language="en" aria-selected="false">English</button></div>
      <article class="letter-wording" data-wording>Loading template...</article>
      <div class="note" data-result hidden></div></section>
  </div>
  <section class="card console-form letters"><h2>Issued open letters</h2>
    <p class="quiet">Download the exact saved PDF or Word file. No DodaVIV connection is required.</p>
    <label class="labelled-field"><span>Find an issued letter</span><span class="field"><input type="search" data-search maxlength="100" placeholder="Letter reference or signatory"></span></label>
    <div class="scroll" data-history></div></section>`;
