/*
 * Follows print jobs from the register or the back office to the finished paper, including the
 * ways they can fail: no paper, a window that doesn't load, a page that closes, a change of
 * outlet, no network. The cases share tablets, one for each person, so jobs, settings and papers
 * carry over and their order matters. Each case fetches its tablet through tabletOf, which also
 * notes how many papers are already there, and then judges only what was added. Two cases without
 * a tablet check the drawn pictures themselves by reading their dots or size, and another covers
 * the browser's own print dialog and invoices by mail.
 */
import assert from 'node:assert/strict';
import { before, describe, test } from 'node:test';
import type { Frame, Page } from 'playwright-core';
import { decodeQR } from 'qr/decode.js';
import { receiptData } from '../src/print/document/receipt.fixture';
import type { Category, Item } from '../src/shared/records';
import { eventually, holdRequests, type Tablet, useProgram } from './program';
import { exposeOperations, loadAgain, openRegister, placeOrder, setPrinter, startTicket } from './register';

describe('from the button to the paper', () => {
  const mails: string[] = [];
  const program = useProgram({ onMail: ({ to, text }) => mails.push(`${to}: ${text}`) });

  // Holds the promise and not the finished tablet, so a person's register is opened once and later
  // cases get the same one. An opening that failed stays in the map too, and fails each later case
  // of that person.
  const tablets = new Map<string, Promise<Tablet>>();
  /** So many papers in the tray are from earlier cases. */
  let earlier = 0;
  const tabletOf = async (person: string) => {
    if (!tablets.has(person)) tablets.set(person, openRegister(program, person));
    const tablet = await tablets.get(person)!;
    // There is one count for all tablets, and it belongs to the one fetched last. A case must
    // therefore call tabletOf before it prints and stay with that tablet.
    earlier = await tablet.device.locator('.paper').count();
    return tablet;
  };

  /** The new pieces of paper in the tray, newest first: the printer, and the size of what it printed. */
  const papers = async (device: Page) => {
    const all = await device
      .locator('.paper')
      .evaluateAll(found =>
        found.map(
          paper =>
            `${paper.querySelector('header span')!.textContent} ${paper.querySelector('img')!.getAttribute('width')}`,
        ),
      );
    // New papers lie in front, so the old ones are cut off at the end: with 7 in the tray and 5
    // from earlier, the first 2 remain.
    return all.slice(0, all.length - earlier);
  };

  // Waits for at least this many new papers and answers all of them, so that a surplus shows in
  // the caller's comparison. With 5 earlier papers and a count of 2 it waits for nth(6), the
  // seventh.
  async function waitForPapers(device: Page, count: number): Promise<string[]> {
    await device
      .locator('.paper')
      .nth(earlier + count - 1)
      .waitFor();
    // One more than was asked for would come right after.
    await device.waitForTimeout(600);
    return papers(device);
  }

  // Finds the new order by its note, so each case needs a note of its own; with a repeated one the
  // first match would be taken. Offline, the order is looked up in the register's own data instead
  // of being asked for.
  const placed = async (register: Frame, note: string) => {
    await placeOrder(register, note);
    return register.evaluate(async notes => {
      const { api, state } = globalThis.operations;
      if (state.offlineMode.active) return state.posData!.orders.find(order => order.notes === notes)!.id;
      const { data } = await api<{ data: { id: number; notes: string }[] }>(`/api/orders?store_id=${state.storeId}`);
      return data.find(order => order.notes === notes)!.id;
    }, note);
  };
  const openMenu = (register: Frame, orderId: number) =>
    register.evaluate(id => globalThis.operations.print.openPrintMenu(id), orderId);
  // Returns as soon as the job has been handed over, since the void hides the promise from
  // evaluate. Failures show only as messages or tasks in the register.
  const enqueue = (register: Frame, orderId: number, type: string) =>
    register.evaluate(([id, kind]) => void globalThis.operations.print.openReceipt(id, kind, true), [
      orderId,
      type,
    ] as const);

  describe('pictures', () => {
    let page: Page;
    before(async () => {
      page = await program.desktop();
      // Any page of the program will do here, as long as the scripts that are added next can be
      // loaded from its own origin.
      await page.goto(`${program.sandbox.browserUrl}/privacy`);
    });

    test("a phone that scans a table's slip reaches the menu with the table chosen", async () => {
      await page.addScriptTag({ url: '/table-qr-print.js' });
      // The paper's width is given once as a number and once as a string, and both have to work.
      for (const [paperWidth, width] of [
        [58, 384],
        ['80', 576],
      ] as const) {
        const { raster, url } = await page.evaluate(async paper => {
          // The slash in the outlet's id and the space in the table's code must be encoded in the
          // address, as %2F and +. Left as it is, the slash would split the path.
          const table = { name: 'Ruang Rapat Belakang VIP 12', code: 'T 08' };
          const store = { name: '晚霞咖啡', public_id: 'sto/1' };
          const print = globalThis.KuvoTableQrPrint!;
          const ticket = print.render({ base: 'https://pos.example/', store, table, paperWidth: paper });
          return { raster: await print.raster(ticket), url: ticket.url };
        }, paperWidth);
        assert.equal(url, 'https://pos.example/menu/sto%2F1?table=T+08');
        assert.equal(raster.width, width);
        // Reads the code back from the very dots meant for the printer, so a code that is cut off
        // or too coarse to scan fails here even if its address is right.
        assert.equal(decodeQR(pixelsOf(raster)), url);
      }
    });

    test('the picture of a receipt loads, whatever was typed into its order', async () => {
      await page.addScriptTag({ url: '/print-renderer.js' });
      // Markup characters, a vertical tab and half a surrogate pair: the first need escaping in
      // markup, and XML doesn't allow the other two at all.
      const data = receiptData('receipt', { order: { order_number: '<&"\u000b\ud800' } });
      const [width, height, expected] = await page.evaluate(async receipt => {
        const renderer = globalThis.NalvoPrintRenderer!;
        const model = renderer.buildDocument(receipt);
        const host = document.createElement('div');
        host.append(document.createRange().createContextualFragment(renderer.renderHtml(model)));
        const picture = host.querySelector('img')!;
        // Rejects if the picture can't be read, which fails the case. It also makes sure that the
        // natural size is known before it is compared with the height of the layout.
        await picture.decode();
        return [picture.naturalWidth, picture.naturalHeight, renderer.layoutCommands(model).height];
      }, data);
      assert.deepEqual([width, height], [576, expected]);
    });
  });

  test('an order gives a bill just as previewed, a receipt, and a ticket for each kitchen printer', async () => {
    const { device, register } = await tabletOf('sari');
    const orderId = await register.evaluate(async () => {
      const { api, state } = globalThis.operations;
      const rows = async <Row>(name: string) =>
        (await api<{ data: Row[] }>(`/api/resources/${name}?store_id=${state.storeId}`)).data;
      const [categories, items] = [await rows<Category>('categories'), await rows<Item>('items')];
      const lines = ['Kopi', 'Teh', 'Nasi'].map(name => {
        const category = categories.find(row => row.name === name)!;
        // Takes in the category and its direct children, so an item filed under a subcategory
        // counts as well. Deeper levels are not searched.
        const parts = [
          category.id,
          ...categories.filter(row => row.parent_category_id === category.id).map(row => row.id),
        ];
        const item_id = items.find(item => parts.includes(item.category_id!))!.id;
        return { item_id, quantity: 1, variant_ids: [], toppings: [], combo_selections: [] };
      });
      const body = JSON.stringify({ store_id: state.storeId, channel: 'dine_in', lines });
      return (await api<{ data: { id: number } }>('/api/orders', { method: 'POST', body })).data.id;
    });
    await openMenu(register, orderId);
    await register.click('[data-print-order-copy=cashier]');
    const preview = register.frameLocator('#pos-receipt-preview');
    const shown = await preview.locator('.shared-print-raster').evaluate(dotsOf);
    await preview.getByText('Print directly with Android').click();
    assert.deepEqual(await waitForPapers(device, 1), ['Built-in printer 576']);
    // A strict locator: evaluate throws if it matches more than one picture. This works only while
    // the tray holds a single paper, so no earlier case may print on this person's tablet.
    const printed = await device.locator('.paper img').evaluate(dotsOf);
    // A comparison with assert.equal would put both strings, with a character for every dot, into
    // the message.
    assert.ok(printed === shown, 'The paper differs from its preview.');

    await preview.locator('#close-window').click();
    await register.locator('#pos-receipt-preview').waitFor({ state: 'detached' });
    // Pays the full amount before the receipt is asked for. The print itself isn't awaited; the
    // papers are counted further down.
    await register.evaluate(async id => {
      const { api, print } = globalThis.operations;
      const { data } = await api<{ data: { grand_total: number } }>(`/api/orders/${id}`);
      const body = JSON.stringify({ method_key: 'cash', amount: data.grand_total });
      await api(`/api/orders/${id}/payments`, { method: 'POST', body });
      print.openReceipt(id, 'receipt', true);
    }, orderId);
    await openMenu(register, orderId);
    await register.click('[data-print-order-copy=kitchen]');
    await register.click('#reprint-all');
    const bar = ['Bar printer 576', 'Bar printer 576'];
    // The count still runs from the start of the case, so the bill is among the five. Newest
    // first, the last two entries are the receipt and, before it, the bill.
    assert.deepEqual(await waitForPapers(device, 5), [
      ...bar,
      ...['Kitchen printer 576', 'Built-in printer 576', 'Built-in printer 576'],
    ]);
  });

  test("a table's code prints, though the register's own list of tables lacks it", async () => {
    const { device, register } = await tabletOf('sari');
    await register.evaluate(() => {
      const { print, state } = globalThis.operations;
      return print.previewPosTableQr(state.posData!.tables[0]!.id);
    });
    await register.click('#print-table-qr');
    assert.equal((await waitForPapers(device, 1)).length, 1);
    await register.click('#close-table-qr');
  });

  test('a printer without paper is reported; after a look at it, the ticket prints once', async () => {
    const { device, register } = await tabletOf('dewi');
    const orderId = await placed(register, 'Pedas');
    // The fault has to be in place before the job is handed over, or the bill would simply be
    // printed.
    await setPrinter(device, 'builtin', 'no-paper');
    await enqueue(register, orderId, 'bill');
    await register
      .getByText('bill print failed: Built-in printer is out of paper. Put in a new roll, then print again.')
      .waitFor();
    await setPrinter(device, 'builtin', '');
    await register.evaluate(() => {
      location.hash = 'pos/print-tasks/failed';
    });
    await register.locator('.print-task', { hasText: 'This POS' }).getByText('Retry').click();
    // The retry stays locked until somebody ticks that the paper was checked, since a ticket that
    // did come out would otherwise be printed twice.
    assert.ok(await register.locator('#confirm-print-retry').isDisabled());
    await register.check('#print-paper-checked');
    await register.click('#confirm-print-retry');
    assert.equal((await waitForPapers(device, 1)).length, 1);
    await register.locator('.print-task', { hasText: 'This POS' }).waitFor({ state: 'detached' });
    await register.click('[data-task-tab=history]');
    await register.getByText('Retry already requested').waitFor();
  });

  test('a print window that does not load fails at once, and the next ticket prints', async () => {
    const { device, register } = await tabletOf('dewi');
    const orderId = await placed(register, 'Putus');
    // Aborting the request keeps the print window from loading at all. The route must go again
    // before the second job, which needs the same page.
    await device.route('**/receipt.html*', route => route.abort());
    await enqueue(register, orderId, 'bill');
    await register.getByText('No response from the print window.').waitFor();
    await device.unroute('**/receipt.html*');
    await enqueue(register, orderId, 'bill');
    // Exactly one paper: the second job prints, and the failed one doesn't come along with it.
    assert.equal((await waitForPapers(device, 1)).length, 1);
  });

  test('a page that closes while it prints leaves the doubt on the list; what it hadn’t begun, the next one prints', async () => {
    const { device, register } = await tabletOf('sari');
    const orderId = await placed(register, 'Bungkus');
    await device.click('[data-panel=input]');
    await device.selectOption('#next-fault', 'NO_ANSWER');
    await device.click('[data-panel=output]');
    await enqueue(register, orderId, 'bill');
    // The choice goes back to empty once the fault has been used. Loading the page again before
    // that would interrupt a job that hadn't got as far as the printer.
    await device.waitForFunction(() => !document.querySelector<HTMLSelectElement>('#next-fault')!.value);
    await loadAgain(register);
    // The notice is soon gone; the count stays until somebody has looked.
    await register.locator('.rail-tool[data-count="1"]').waitFor();
    await register.evaluate(() => {
      location.hash = 'pos/print-tasks/failed';
    });
    await register.getByText('Printing was interrupted. Check the printer before retrying.').waitFor();
    // An interrupted job must not print by itself after the reload, because nobody knows whether
    // its paper came out.
    assert.deepEqual(await papers(device), []);

    // Orders without a kitchen ticket have left their rule in the tablet's copy.
    await register.evaluate(() => globalThis.operations.registerCatalog.posData(true, true));

    // It went away before anybody knew which printers the order is for: the next page sees to that.
    program.sandbox.addFault({ match: '/kitchen-print-plan', cut: 'stall', times: 1 });
    await startTicket(register, 'weg');
    await register.evaluate(() => void globalThis.operations.ticket.submitOrder());
    // The empty cart is the sign that the order has been taken. A reload before that could lose
    // the order itself and not just its tickets.
    await register.waitForFunction(() => !globalThis.operations.state.cart.length);
    await register.evaluate(() => location.reload());
    assert.match((await waitForPapers(device, 1)).join(), /Bar|Dapur/);
  });

  // Closes the tablet at its end, though the map still holds it, so no later case can use this
  // person's register.
  test('what waits when somebody changes the outlet is not printed there', async () => {
    const { device, register } = await tabletOf('dewi');
    const orderId = await placed(register, 'Menteng');
    await holdRequests(device, 'GET', /receipt\.html$/);
    await enqueue(register, orderId, 'bill');
    await enqueue(register, orderId, 'checker');
    // Noted before the switch, because afterwards the state names the new outlet, while the
    // waiting jobs are listed under the old one.
    const owner = await register.evaluate(() => {
      const { boot, storeId } = globalThis.operations.state;
      return { userId: boot!.user.id, storeId };
    });
    // The force skips Playwright's checks that the element is visible and ready to be used.
    await register.locator('#store-switcher').selectOption('2', { force: true });
    const statuses = () =>
      register.evaluate(of => globalThis.NalvoPrint!.list(of).map(({ type, status }) => `${type} ${status}`), owner);
    // Asks repeatedly, as the jobs are given up some time after the switch. Only the checker's
    // ticket is looked at, the second of the two.
    await eventually(
      async () => (await statuses()).find(status => status.startsWith('checker')),
      'checker interrupted',
    );
    assert.deepEqual(await papers(device), []);
    // Nobody works there any more.
    await device.close();
  });

  test('the back office prints with the system’s dialog, and sends invoices', async () => {
    const page = await program.desktop();
    await exposeOperations(page);
    // Must be added before the first page is opened. It runs in every frame, so a document printed
    // from a frame leaves its title in the window above, where the case looks for it. The
    // afterprint event is sent by hand because no real dialog is there to cause it.
    await page.addInitScript(() => {
      // Nobody sits at the dialog of a test.
      window.print = () => {
        (parent as typeof window & { printed?: string }).printed = document.title;
        dispatchEvent(new Event('afterprint'));
      };
    });
    await page.goto(`${program.sandbox.browserUrl}/login`);
    await page.fill('[name=email]', 'ratna@kopinusantara.example');
    await page.fill('[name=password]', 'kopi-nusantara');
    await page.click('#login-form [type=submit]');
    await page.click('[data-login-outlet="1"]');
    await page.locator('.metrics .metric').first().waitFor();
    const order = await page.evaluate(async () => {
      const { api, print } = globalThis.operations;
      const { data } = await api<{ data: { id: number; order_number: string; status: string }[] }>(
        '/api/orders?store_id=1',
      );
      // Takes the first completed order at the outlet, so the sample data must contain one.
      const paid = data.find(({ status }) => status === 'completed')!;
      await print.openPrintMenu(paid.id);
      return paid;
    });
    await page.click('[data-print-document=receipt]');
    await page.waitForFunction(() => 'printed' in window);
    assert.match(await page.evaluate(() => (window as typeof window & { printed?: string }).printed!), /Kuvo POS/);
    await page.evaluate(id => globalThis.operations.print.openInvoiceEmail(id), order.id);
    await page.fill('#invoice-email-form [name=email]', 'tamu@example.com');
    // Starts to wait before the click, so that a notice which soon goes away can't be missed.
    await Promise.all([page.getByText('Invoice queued for tamu@example.com.').waitFor(), page.click('#send-invoice')]);
    // The whole list is compared: one mail, to this address, with the number of the order chosen
    // above.
    assert.deepEqual(mails, [`tamu@example.com: Invoice ${order.order_number}`]);
  });

  test('without a network, an order that only the register knows still reaches all printers', async () => {
    const { device, register } = await tabletOf('sari');
    await device.locator('#no-network').check();
    const orderId = await placed(register, 'Luring');
    // Orders that the server hasn't numbered yet carry a negative id, which shows that this one
    // was really made offline.
    assert.ok(orderId < 0);
    await enqueue(register, orderId, 'bill');
    await enqueue(register, orderId, 'checker');
    // Any two papers end this wait, and kitchen tickets may be among them. That is why the till's
    // own two are then picked out and waited for separately.
    await waitForPapers(device, 2);
    // The kitchen gets its ticket as well, where the tablet's copy of the outlet still says so.
    const ofTill = async () => (await papers(device)).filter(paper => paper.startsWith('Built-in'));
    await eventually(ofTill, ['Built-in printer 576', 'Built-in printer 576']);
    // Once everything has been printed, no offline job may be left in storage, where it would
    // still be kept after a reload.
    assert.equal(
      await register.evaluate(() => Object.keys(localStorage).filter(key => key.includes('offline-print')).length),
      0,
    );
  });
});

/** The dots of a raster as a picture in grey, for the scanner. */
function pixelsOf({ width, height, rasterBase64 }: { width: number; height: number; rasterBase64: string }) {
  // Eight dots share a byte, the leftmost in the highest bit. Dot 10 is in byte 1 (10 >> 3) under
  // the mask 0x20 (0x80 >> 2). Rows follow each other without a gap, which fits widths that are
  // multiples of 8: 384 dots take 48 bytes.
  const bytes = Buffer.from(rasterBase64, 'base64');
  const data = new Uint8Array(width * height * 4).fill(255);
  // All starts out as opaque white; a set dot blackens red, green and blue and leaves the fourth
  // byte, alpha, at 255.
  for (let dot = 0; dot < width * height; dot++)
    if (bytes[dot >> 3]! & (0x80 >> (dot & 7))) data.fill(0, dot * 4, dot * 4 + 3);
  return { width, height, data };
}

/** Runs in a page: a picture's dots as a printer would take them. */
async function dotsOf(image: HTMLImageElement): Promise<string> {
  // Playwright sends the function's source to the page, so it can use nothing from this module.
  // The size is the picture's own, so scaling by the page's styles doesn't change the result.
  await image.decode();
  const canvas = document.createElement('canvas');
  Object.assign(canvas, { width: image.naturalWidth, height: image.naturalHeight });
  const context = canvas.getContext('2d')!;
  context.drawImage(image, 0, 0);
  const { data } = context.getImageData(0, 0, canvas.width, canvas.height);
  // Weighs the colours by how bright they look and ignores alpha. A grey of 128 counts as black
  // and one of 200 as white; pure red comes to about 76 and is black.
  const isBlack = (at: number) => 0.299 * data[at]! + 0.587 * data[at + 1]! + 0.114 * data[at + 2]! < 185;
  // Four bytes make a dot, so each dot gives one character, row by row: a picture of 576 by 100
  // becomes 57,600 of them.
  return Array.from({ length: data.length / 4 }, (_, dot) => (isBlack(dot * 4) ? 1 : 0)).join('');
}
