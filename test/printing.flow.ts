import assert from 'node:assert/strict';
import { describe, test } from 'node:test';
import { decodeQR } from 'qr/decode.js';
import { receiptData } from '../src/print/receipt.fixture';
import { useProgram } from './program';

describe('printing pictures', () => {
  const program = useProgram();

  test("a phone that scans a table's slip reaches the menu with the table chosen", async () => {
    const page = await program.desktop();
    await page.goto(`${program.sandbox.browserUrl}/login`);
    await page.addScriptTag({ url: '/table-qr-print.js' });
    for (const [paperWidth, width] of [
      [58, 384],
      ['80', 576],
    ] as const) {
      const { raster, url } = await page.evaluate(async paper => {
        const table = { name: 'Ruang Rapat Belakang VIP 12', code: 'T 08' };
        const store = { name: '晚霞咖啡', public_id: 'sto/1' };
        const print = globalThis.KuvoTableQrPrint!;
        const ticket = print.render({ base: 'https://pos.example/', store, table, paperWidth: paper });
        return { raster: await print.raster(ticket), url: ticket.url };
      }, paperWidth);
      assert.equal(url, 'https://pos.example/menu/sto%2F1?table=T+08');
      assert.equal(raster.width, width);
      assert.equal(decodeQR(pixelsOf(raster)), url);
    }
  });

  test('the picture of a receipt loads, whatever was typed into its order', async () => {
    const page = await program.desktop();
    await page.goto(`${program.sandbox.browserUrl}/login`);
    await page.addScriptTag({ url: '/print-renderer.js' });
    const data = receiptData('receipt', { order: { order_number: '<&"\u000b\ud800' } });
    const [width, height, expected] = await page.evaluate(async receipt => {
      const renderer = globalThis.NalvoPrintRenderer!;
      const model = renderer.buildDocument(receipt);
      const host = document.createElement('div');
      host.append(document.createRange().createContextualFragment(renderer.renderHtml(model)));
      const picture = host.querySelector('img')!;
      await picture.decode();
      return [picture.naturalWidth, picture.naturalHeight, renderer.layoutCommands(model).height];
    }, data);
    assert.deepEqual([width, height], [576, expected]);
  });
});

/** The dots of a raster as a picture in grey, for the scanner. */
function pixelsOf({ width, height, rasterBase64 }: { width: number; height: number; rasterBase64: string }) {
  const bytes = Buffer.from(rasterBase64, 'base64');
  const data = new Uint8Array(width * height * 4).fill(255);
  for (let dot = 0; dot < width * height; dot++)
    if (bytes[dot >> 3]! & (0x80 >> (dot & 7))) data.fill(0, dot * 4, dot * 4 + 3);
  return { width, height, data };
}
