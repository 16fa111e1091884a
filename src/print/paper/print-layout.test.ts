/*
 * Checks the path from a document model to its picture: breaking text into lines, placing the
 * lines as commands, and drawing these as SVG or as an HTML sheet. Most models come from
 * buildDocument with fixture data, some with their content replaced by a few rows, so that
 * positions can be compared exactly. The sizes and widths expected here are what printed paper
 * depends on, so a change in measuring letters shows up in several tests at once.
 */
import assert from 'node:assert/strict';
import { describe, test } from 'node:test';
import { buildDocument } from '../document/compose-document';
import type { PrintDocument, PrintRow } from '../document/print-model';
import { receiptData } from '../document/receipt.fixture';
import { layoutCommands, type TextCommand } from './print-layout';
import { renderHtml, renderSvg } from './print-output';
import { wrap } from './wrap-text';

/**
 * Leaves out the commands that aren't text, so indexes in the tests count texts alone.
 */
function textsOf(model: PrintDocument): TextCommand[] {
  return layoutCommands(model).commands.filter((command): command is TextCommand => command.type === 'text');
}

/** A paper with nothing but these rows below its title. */
function withRows(rows: PrintRow[], width = 576): PrintDocument {
  // The title of the kitchen ticket remains and is the first text, which is why the tests skip one
  // before they look at their rows.
  const model = buildDocument(receiptData('kitchen'));
  return { ...model, width, header: [], sections: [{ type: 'rows', rows }] };
}

describe('breaking lines', () => {
  // At size 22, 28 letters fit into 344 and 29 don't, so a letter takes between about 11.9 and
  // 12.3.
  const small = 344;
  const normal = 22;
  // Name, text and the lines expected. The lengths are chosen around the limit of 28: a tab counts
  // four, so one letter, a tab and 23 letters make exactly 28, and one more letter breaks the
  // line. The blank or tab at a break is dropped.
  const cases: [string, string, string[]][] = [
    ['an empty text is a line', '', ['']],
    ['28 letters fill a small paper', 'a'.repeat(29), ['a'.repeat(28), 'a']],
    ['Chinese characters take twice the room', '咖'.repeat(15), ['咖'.repeat(14), '咖']],
    ['blanks stay as typed, except at a break', `ab   cd ${'e'.repeat(24)}`, ['ab   cd', 'e'.repeat(24)]],
    ['a long word starts a line of its own', `ab ${'c'.repeat(30)}`, ['ab', 'c'.repeat(28), 'cc']],
    ['line feeds hold, blanks around them go', ' a \r\n\n  b ', ['a', '', 'b']],
    ['a tab counts four', `a\t${'b'.repeat(23)}`, [`a\t${'b'.repeat(23)}`]],
    ['a tab counts no less', `a\t${'b'.repeat(24)}`, ['a', 'b'.repeat(24)]],
  ];
  for (const [name, text, lines] of cases) test(name, () => assert.deepEqual(wrap(text, small, normal), lines));
});

describe('laying out a document', () => {
  test('amounts end at one edge, and long ones leave the names their share', () => {
    const [left, right] = textsOf(withRows([{ left: 'Kopi', right: 'Rp1.000' }])).slice(1);
    // Both edges are 28 from the side of the paper: 576 less 28 is 548, where amounts end.
    assert.deepEqual([left!.x, left!.anchor, right!.x, right!.anchor], [28, 'start', 548, 'end']);
    assert.equal(left!.y, right!.y);

    // Neither side fits, so both wrap: 17 of the 18 letters stand beside 24 of the 40, then 1
    // beside 16. The texts come line by line, left before right.
    const long = textsOf(withRows([{ left: 'a'.repeat(18), right: 'b'.repeat(40) }])).slice(1);
    assert.deepEqual(
      long.map(({ text }) => text.length),
      [17, 24, 1, 16],
    );
  });

  test("an order's number stays whole while its label leaves it room", () => {
    const number = 'SO-20261228-501301';
    // The label has 7 letters and the number 18. The same y shows that they share a line on the
    // narrower paper and that the number wasn't broken.
    const [label, value] = textsOf(withRows([{ left: 'Pesanan', right: number }], 384)).slice(1);
    assert.deepEqual([label!.text, value!.text, value!.y], ['Pesanan', number, label!.y]);
  });

  test('the total is larger and bolder than its neighbours', () => {
    const texts = textsOf(buildDocument(receiptData('receipt')));
    const find = (text: string) => texts.find(command => command.text === text)!;
    // Both are compared in one receipt, so the sizes 24 and 22 come from the same template
    // settings.
    assert.deepEqual([find('Total').size, find('Total').weight], [24, 700]);
    assert.deepEqual([find('Subtotal').size, find('Subtotal').weight], [22, 400]);
  });

  test('text sizes follow the template', () => {
    const model = {
      ...withRows([{ left: 'a', right: '', size: 'small' }]),
      fontScale: 150,
      fontSize: 'large' as const,
    };
    // The scale of 150 multiplies every size: 25 for the large base becomes 37.5, and 22 for a
    // small row becomes 33.
    assert.equal(layoutCommands(model).base, 37.5);
    assert.equal(textsOf(model).at(-1)!.size, 33);
  });

  test('blank paper follows the content, and an unloaded logo keeps its place', () => {
    const model = { ...buildDocument(receiptData('receipt')), footerMarginMm: 40 };
    const plan = layoutCommands(model);
    // The margin is given in millimetres and laid out in dots, 8 to each: 40 times 8 is 320.
    assert.equal(plan.height, plan.contentHeight + 320);
    assert.equal(layoutCommands({ ...model, footerMarginMm: 0 }).height, plan.contentHeight);
    // The height must be the same with no logo picture at hand, or the paper would change its
    // length once the logo loads.
    assert.equal(renderSvg(model, { logoHref: '' }).height, plan.height);
    assert.doesNotMatch(renderSvg(model, { logoHref: '' }).svg, /<image/);
  });

  test('a checker ticket lines its columns up; its first row carries the title', () => {
    const model = buildDocument(receiptData('checker', { layout: { paper_width: 58 } }));
    const texts = textsOf(model);
    assert.equal(texts[0]!.text, 'CHECKER BILL');
    // Two names of products and one part of a package, whose count stands within its text. All
    // three have to start at the same x.
    const names = texts.filter(({ text }) => ['Es Kopi', 'Paket Pagi', '1× Teh'].includes(text));
    assert.deepEqual(
      names.map(({ x }) => x),
      [names[0]!.x, names[0]!.x, names[0]!.x],
    );
    // Leaves a column free to the left of the names.
    assert.ok(names[0]!.x > 20 + 26);
  });

  test('capitals that would run off the paper are drawn narrower', () => {
    // The first text is the title and is skipped. Without a fit the text is drawn at its natural
    // width.
    const [, row] = textsOf(withRows([{ left: 'NAMA GURAME', right: 'SAUS', fullWidth: true, bold: true }], 384));
    assert.equal(row!.fit, undefined);
    const [, tight] = textsOf(
      withRows([{ left: 'GURAME BAKAR', right: 'SAUS PADANG', fullWidth: true, bold: true }], 384),
    );
    // The longer names get a width to be squeezed into, at most 350 on a paper of 384.
    assert.ok(tight!.fit! <= 350);
  });
});

describe('drawing a document', () => {
  test('no text of an order can break the picture', () => {
    // The number holds the five characters that mean something in XML, then a control character
    // and half of a surrogate pair, neither of which XML allows. The former come out as entities
    // and the latter two vanish, leaving the blank and the 1.
    const data = receiptData('receipt', { order: { order_number: `<b>&"'\u000b\ud800 1` } });
    const { svg } = renderSvg(buildDocument(data));
    assert.ok(svg.includes('>&lt;b&gt;&amp;&quot;&apos; 1</text>'));
  });

  test('the sheet is as wide as its paper and holds the same picture', () => {
    // The width is text here and a number in the checker test, and both have to work. Chinese
    // labels put characters beyond ASCII into the picture.
    const model = buildDocument(receiptData('receipt', { layout: { paper_width: '58', language: 'zh-CN' } }));
    const sheet = renderHtml(model);
    assert.match(sheet, /class="thermal-receipt shared-print-render document-receipt paper-58"/);
    assert.match(sheet, /--receipt-width:58mm/);
    // The sheet carries the picture as base64. Decoded as UTF-8 it must equal the SVG letter for
    // letter, which fails if the Chinese text was encoded any other way.
    const source = /base64,([^"]+)"/.exec(sheet)![1]!;
    assert.equal(Buffer.from(source, 'base64').toString(), renderSvg(model).svg);
  });
});
