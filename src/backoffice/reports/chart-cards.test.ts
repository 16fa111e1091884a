/*
 * Draws chart cards into a host element and checks what a reader gets: arcs, bar widths, texts and
 * the spoken label. The subsystems are connected once beforehand, because the charts take their
 * series from the framework. The last test covers the sums by kind.
 */
import assert from 'node:assert/strict';
import { before, describe, test } from 'node:test';
import { usePage } from '../../../tools/testing/page-globals';
import { draw, type Markup } from '../../shared/page/html';
import { connectSubsystems } from '../../shell/connect-subsystems';
import { barChart, donutChart, sumEntries } from './chart-cards';

describe('charts as cards', () => {
  usePage('<div id="host"></div>');
  before(connectSubsystems);
  const shown = (card: Markup) => {
    const host = document.getElementById('host')!;
    draw(host, card);
    return host;
  };
  const texts = (host: Element, selector: string) =>
    [...host.querySelectorAll(selector)].map(element => element.textContent);

  test('a ring has the arcs of what there is, and lists the rest too', () => {
    const entries = [
      { label: 'Paid', value: 30 },
      { label: 'Void', value: 0 },
      { label: '<b>Late</b>', value: 10, display: '-Rp10' },
    ];
    const host = shown(donutChart('Orders', '<i>', entries));
    const arcs = [...host.querySelectorAll('circle[stroke]')].map(arc => arc.getAttribute('stroke-dasharray'));
    // 30 and 10 of 40 make 75 and 25 percent, each followed by its gap; the zero has no arc but
    // stays in the legend.
    assert.deepEqual(arcs, ['75 25', '25 75']);
    assert.deepEqual(texts(host, 'b'), ['30', '0', '-Rp10']);
    assert.equal(
      host.querySelector('[role="img"]')!.getAttribute('aria-label'),
      'Paid: 30, Void: 0, <b>Late</b>: -Rp10',
    );
    // The subtitle's markup must come out as text, not as an element.
    assert.equal(host.querySelector('i'), null);
    assert.deepEqual(texts(shown(donutChart('', '', [])), 'text, li'), [
      '0',
      'Total',
      'Data will appear as records are added.',
    ]);
  });

  test('seven bars at most; a small value can be seen, and none has no bar', () => {
    const values = [1000, 1, 0, 4, 5, 6, 7, 8, 9];
    const host = shown(
      barChart(
        'Items',
        '',
        values.map(value => ({ label: `${value}`, value })),
        value => `Rp${value}`,
      ),
    );
    const widths = [...host.querySelectorAll('rect[fill]')].map(bar => bar.getAttribute('width'));
    // Nine values are cut to seven. 1 of 1000 would be 0.1 percent and is raised to 4, while the
    // zero draws no bar, which leaves six.
    assert.deepEqual(widths, ['100%', '4%', '4%', '4%', '4%', '4%']);
    assert.deepEqual(texts(host, 'b').slice(0, 3), ['Rp1000', 'Rp1', 'Rp0']);
  });

  test('sums take the largest first, and amounts below zero for none', () => {
    // The -20 counts as zero, so a stays at 5; the text '9' is added as a number.
    const rows = [{ kind: 'a', sum: 5 }, { kind: null, sum: '9' }, { kind: 'a', sum: -20 }, { sum: null }];
    const sums = sumEntries(
      rows,
      ({ kind }) => kind,
      ({ sum }) => sum,
    );
    assert.deepEqual(sums, [
      { label: 'Unassigned', value: 9 },
      { label: 'A', value: 5 },
    ]);
  });
});
