/*
 * Drives transfers, pairing codes and openings through whole migrations against an in-memory
 * service with a clock that the tests move by hand. Send plans and captures one of the old
 * companies and starts its transfer, and until steps the clock until a state shows. The state
 * follows from that clock, so nothing waits in real time. All tests share one service, so runs of
 * earlier tests are still there and the newest entry is the one looked at.
 */
import assert from 'node:assert/strict';
import { after, before, beforeEach, describe, test } from 'node:test';
import type { MigrationPlanRequest } from '../../../../../src/shared/requests/service/migration/runs';
import { openService } from '../../../open-service';
import type { Service } from '../../../service';
import { OLD_COMPANIES } from '../runs/old-companies';
import { RunBook } from '../runs/run-book';
import { Openings } from './openings';
import { PairingCodes } from './pairing-codes';
import { TransferBook } from './transfer-book';

const SECOND = 1000;
const MINUTE = 60 * SECOND;
const nobody = { companies: [], stores: [], users: [], roles: [], resources: {}, tables: {} };

describe('captures that are sent straight to production', () => {
  let service: Service;
  let close: () => void;
  /** It only goes on, as in the runs that stay from one test to the next. */
  let now = Date.now();
  let runs: RunBook;
  let codes: PairingCodes;
  let transfers: TransferBook;
  let openings: Openings;
  before(async () => {
    ({ service, close } = await openService(':memory:', nobody));
  });
  after(() => close());
  beforeEach(() => {
    // The copy shares the service's records and replaces just its clock. The function reads the
    // variable at each call, so a later change of now reaches all four objects.
    const then = { ...service, now: () => now };
    [runs, codes, transfers, openings] = [
      new RunBook(then),
      new PairingCodes(then),
      new TransferBook(then),
      new Openings(then),
    ];
  });

  /** A company whose source is preserved, on its way with this code. */
  const send = (course: string, pairing_code: string) => {
    const { id, shops } = OLD_COMPANIES.find(company => company.course === course)!;
    const request: MigrationPlanRequest = {
      ...{
        enterprise_ids: [id],
        shop_ids: shops.map(shop => shop.id),
        run_mode: 'live_staging',
        include_lifetime: true,
      },
      range_start: null,
      range_end: null,
      range_start_local: null,
      range_end_local: null,
      timezone: 'Asia/Jakarta',
      target_mappings: [],
    };
    const capture = runs.plan(request);
    now += MINUTE;
    runs.start(capture, runs.read(capture).plan_hash, 'capture');
    // The capture must be complete by now, or the start below is refused with a 409.
    now += 2 * MINUTE;
    transfers.start({ source_run_id: capture.public_id, receiver: 'http://localhost', pairing_code });
    return transfers.list()[0]!.id;
  };
  const until = (isThere: () => boolean) => {
    for (let step = 0; !isThere(); step++) {
      // At two seconds a step this gives up after 4,000 seconds on the tests' clock, a little over
      // an hour, instead of looping for good.
      assert.ok(step < 2000, `This never came to be: ${isThere}`);
      now += 2 * SECOND;
    }
  };

  test('a revoked code stops the chunks, and a fresh one lets them go on', () => {
    const { pairing_code } = codes.issue();
    const id = send('goes through', pairing_code);
    // Waits for some chunks, so that the revocation falls in the middle of the sending.
    until(() => transfers.read(id).chunks_sent! > 3);
    codes.revoke(codes.list()[0]!.id);
    now += MINUTE;
    const { status, error, chunks_sent } = transfers.read(id);
    assert.deepEqual([status, error!.code], ['failed', 'MIGRATION2_PAIRING_REVOKED']);

    // Three ways to fail: no code, which repeats the revoked one; the id of a code in place of the
    // code; and a valid code with a letter too many, whose digest is another.
    for (const closed of [undefined, codes.list()[0]!.id, `${codes.issue().pairing_code}x`]) {
      transfers.resume(id, closed);
      now += MINUTE;
      assert.equal(transfers.read(id).status, 'failed', closed);
    }
    const first = codes.issue();
    const second = codes.rotate(codes.list()[0]!.id);
    transfers.resume(id, first.pairing_code);
    now += MINUTE;
    assert.equal(transfers.read(id).error!.code, 'MIGRATION2_PAIRING_REPLACED');
    // A refused resume adds no work, because transferAt puts the pause at the very time of the
    // resume. The chunks therefore stand where the revocation left them.
    assert.equal(transfers.read(id).chunks_sent, chunks_sent);
    transfers.resume(id, second.pairing_code);
    until(() => transfers.read(id).status === 'completed');
    const { processed_rows, total_rows } = transfers.read(id).receiver_progress!.native!;
    assert.equal(processed_rows, total_rows);
  });

  test('a receiver that is out of reach for a minute leaves its last answer', () => {
    const id = send('stops half-way', codes.issue().pairing_code);
    until(() => !!transfers.read(id).next_retry_time);
    const lost = now;
    const rows = () => transfers.read(id).receiver_progress!.native!.processed_rows!;
    const [before, import_id] = [rows(), transfers.read(id).imported_run_id!];
    now += 50 * SECOND;
    // Still within the minute of silence, so the transfer repeats the last count it heard.
    assert.equal(rows(), before);
    // The import is looked at directly here, past the transfer that cannot reach it.
    assert.ok(runs.read(runs.find(import_id)).checkpoints!.length > 0);
    until(() => !transfers.read(id).next_retry_time);
    // Rounded to minutes, since until moves in steps of two seconds and may overshoot.
    assert.equal(Math.round((now - lost) / MINUTE), 1);
    assert.ok(rows() > before);
  });

  test('outlets open while their history comes in, and one that needs a decision does not', async () => {
    const id = send('goes through', codes.issue().pairing_code);
    until(() => transfers.read(id).receiver_progress?.native?.status === 'running');
    const [ready] = await openings.list();
    const { public_id, companies, users } = ready!;
    const open = (name: string) => {
      const user_id = users.find(user => user.name === name)!.id;
      return openings.request(public_id, { administrators: [{ company_id: companies[0]!.id, user_id }] });
    };
    // This employee has an identity_blocker in OLD_COMPANIES, the next one has none.
    await assert.rejects(open('Intan Cahyani'), { code: 'DODAVIV_IDENTITY_BLOCKED' });
    await open('Lestari Purnama');
    assert.equal((await openings.list())[0]!.status, 'preparing');
    now += 20 * SECOND;
    assert.equal((await openings.list())[0]!.status, 'open');
    assert.equal(transfers.read(id).status, 'running');
    const other = send('has workflow gaps', codes.issue().pairing_code);
    until(() => transfers.read(other).receiver_progress?.native?.status === 'running');
    // The newest opening now belongs to the second company, whose course has workflow gaps.
    assert.equal((await openings.list())[0]!.status, 'blocked');
  });
});
