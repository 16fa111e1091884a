/*
 * Issues the rebranding letter, lists the issued ones and serves their files. Issuing needs the
 * console password, an explicit approval and a request id, in that order, and then stores the full
 * text of both copies in the row. The list and the files read these rows and not the template, so
 * a later change to the template leaves issued letters alone. A repeated request id leads back to
 * the letter that it made the first time.
 */
import type { IssuedLetter, LetterLanguage } from '../../../../../src/shared/requests/service/consoles/letters';
import { DEFAULT_TIME_ZONE, wallClock } from '../../../../../src/shared/time/wall-clock';
import type { Row } from '../../../demo/demo-business';
import { bodyFields, queryOf } from '../../../request-body';
import { type Family, newRoutes } from '../../../service';
import { notFound, ServiceError } from '../../../service-error';
import type { Fields } from '../../../store/records';
import { requirePasswordAgain } from '../operator-session';
import { letterPdf, letterWord, type SignedCopy } from './letter-files';
import { template } from './letter-template';

const LETTERS = 'open-letters';

/** An issued letter keeps what was signed, so that its files are the same for ever. */
type LetterRow = Row & Omit<IssuedLetter, 'id'> & { request_id: string; copies: SignedCopy[] };

export const letters: Family = service => {
  const { records } = service;
  const path = '/api/zorim/rebranding';
  // Picks the public fields one by one, so that the request id and the full copies stay out of the
  // replies.
  const shown = ({ id, letter_number, audience_label, issued_at, word_available }: LetterRow): IssuedLetter => ({
    id,
    letter_number,
    audience_label,
    issued_at,
    word_available,
  });
  return newRoutes()
    .get(`${path}/template`, () => ({ data: template }))
    .get(`${path}/letters`, c => {
      // An empty search matches everything, because every text includes ''. Otherwise the letter
      // number and the signatory of each copy are searched, without regard to case.
      const wanted = (queryOf(c).q ?? '').trim().toLowerCase();
      const found = records
        .list<LetterRow>(LETTERS, { sort: '-id' })
        .filter(({ letter_number, copies }) =>
          [letter_number, ...copies.map(({ signatory }) => signatory)].join(' ').toLowerCase().includes(wanted),
        );
      return { data: found.map(shown) };
    })
    .post(`${path}/letters`, async c => {
      const { admin_password, confirm_signature, request_id, ...fields } = await bodyFields(c);
      // Must be awaited before anything else: it throws if the password is wrong, and then nothing
      // is looked up or stored.
      await requirePasswordAgain(service, c, admin_password);
      if (confirm_signature !== true)
        throw new ServiceError(422, 'APPROVAL_MISSING', 'Approve the letter and the use of the signature first.');
      const asked = String(request_id ?? '');
      if (!asked) throw new ServiceError(400, 'MISSING_REQUEST_ID', 'The request has no name of its own.');
      // A retry gets the stored letter with 200, even if its other fields differ now. Nothing is
      // awaited between this look-up and the creation, so no other request of this process comes
      // in between.
      const earlier = records.first<LetterRow>(LETTERS, { where: { request_id: asked } });
      c.status(earlier ? 200 : 201);
      return { data: shown(earlier ?? issue(fields, asked)) };
    })
    .get(`${path}/letters/:id/:file{pdf|word}`, async c => {
      const letter = records.get<LetterRow>(LETTERS, Number(c.req.param('id')));
      if (!letter) throw notFound('This letter');
      // The route's pattern lets only 'pdf' and 'word' through, so whatever isn't a PDF here is
      // Word.
      const isPdf = c.req.param('file') === 'pdf';
      const file = isPdf
        ? await letterPdf(letter.letter_number, letter.copies)
        : letterWord(letter.letter_number, letter.copies);
      // Only a PDF can open in the browser, and download=1 turns that off; a Word file is an
      // attachment in any case.
      const how = isPdf && queryOf(c).download !== '1' ? 'inline' : 'attachment';
      const type = isPdf
        ? 'application/pdf'
        : 'application/vnd.openxmlformats-officedocument.wordprocessingml.document';
      // Slashes can't stand in a file name: KUVO/REBRAND/2026/001 becomes
      // KUVO-REBRAND-2026-001.pdf.
      const name = `${letter.letter_number.replaceAll('/', '-')}.${isPdf ? 'pdf' : 'docx'}`;
      return c.body(file as Uint8Array<ArrayBuffer>, 200, {
        'Content-Type': type,
        'Content-Disposition': `${how}; filename="${name}"`,
      });
    });

  // Checks the titles, fills the template for both languages and stores the result. Both titles
  // are required even when a signatory's name is given.
  function issue(fields: Fields, request_id: string): LetterRow {
    const text = (name: string) => String(fields[name] ?? '').trim();
    if (!text('title_id') || !text('title_en'))
      throw new ServiceError(422, 'MISSING_FIELD', 'Fill in the title in both languages.');
    // A signatory's name signs both copies alike. Without one, each copy is signed with the title
    // in its own language; title_id is the title for the language 'id', not an identifier.
    const copies = (['id', 'en'] as LetterLanguage[]).map(language => ({
      ...template.copy[language],
      signatory: text('signatory_name') || text(`title_${language}`),
    }));
    const issued_at = service.now();
    // The year is that of the default time zone, so a letter issued around New Year carries the
    // year on the clock there.
    const year = wallClock(issued_at, DEFAULT_TIME_ZONE).slice(0, 4);
    // The first letter gets 001 and the twelfth 012; padStart() never shortens, so the thousandth
    // is 1000.
    const number = String(records.count(LETTERS) + 1).padStart(3, '0');
    return records.create(LETTERS, {
      letter_number: `KUVO/REBRAND/${year}/${number}`,
      audience_label: template.copy.en.audience,
      issued_at,
      word_available: true,
      request_id,
      copies,
    }) as LetterRow;
  }
};
