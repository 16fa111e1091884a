/*
 * Writes settings one by one, then reads them back through the pages for sales and member points,
 * to check that both show one value. The steps share one business and build on each other, so
 * their order matters.
 */
import assert from 'node:assert/strict';
import { describe, test } from 'node:test';
import type { SettingRow } from '../../../../src/shared/requests/service/settings';
import { useNewBusiness } from '../../../../tools/testing/demo-service';

describe('settings that stand on two pages', () => {
  const { ask } = useNewBusiness();

  test('a setting that stands on two pages is one, and a closing time too', async () => {
    const put = (scope: string, key: string, value: unknown) =>
      ask('PUT /api/settings', { store_id: 1, scope, key, value });
    // Sent for outlet 1, while the points page is then asked for the same outlet.
    await put('sales', 'tax_enabled', false);
    await put('member', 'earn_percent', '5');
    await put('member', 'points_redemption_enabled', true);
    const sales = async () => (await ask('GET /api/sales-settings?store_id=1')).data.rules;
    assert.equal((await sales()).tax_enabled, false);
    const { data: rules } = await ask('GET /api/member-points-settings?store_id=1');
    // Five percent is expected as 5 points for each 100 spent. Nobody sent max_redemption_percent:
    // its 100 is the limit filled in when redemption is on without one.
    const { earn_points, earn_spend_amount, redemption_enabled, max_redemption_percent } = rules;
    assert.deepEqual([earn_points, earn_spend_amount, redemption_enabled, max_redemption_percent], [5, 100, true, 100]);
    const rows: SettingRow[] = (await ask('GET /api/settings?store_id=1')).data;
    // The list must hold earn_percent exactly once, and as the number 5 although the text '5' was
    // sent.
    assert.deepEqual(
      rows.filter(({ key }) => key === 'earn_percent').map(({ value }) => value),
      [5],
    );

    // Here the change starts from the outlet's record and must arrive in the sales settings.
    await ask('PATCH /api/resources/stores/1', { daily_closing_time: '03:00' });
    assert.equal((await sales()).daily_closing_time, '03:00');
  });
});
