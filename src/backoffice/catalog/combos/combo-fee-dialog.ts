/*
 * Opens a dialog that creates a fee for a combo and hands it to the caller through `done`. A
 * submit first checks the fields, then the range that the chosen calculation allows, and only then
 * starts the save. The layer is locked while the request runs; success closes it, and a failure is
 * shown in it with the entries still there.
 */
import { html, raw } from '../../../shared/page/html';
import type { Fee } from '../../../shared/records';
import type { ReplyTo, SentTo } from '../../../shared/requests/service';
import {
  amountIn,
  bindFields,
  choiceField,
  fieldIn,
  moneyField,
  showFieldError,
  textField,
} from '../../../shared/screen/fields';
import { showFailure, wrongField } from '../../../shared/screen/form-dialog';
import { openDialogLayer } from '../../../shared/screen/layer';
import { dialogRoot } from '../../../shared/screen/leaving';
import { recordSaver, sendBy } from '../../../shared/screen/record-saver';
import type { ComboFormOptions } from './combo-form';

export type NewFee = Pick<Fee, 'id' | 'name' | 'calculation' | 'value'>;

const FORM = 'combo-fee';
/**
 * The keys equal the values of the calculation radios, so the choice itself picks the limit.
 */
const HIGHEST = { percentage: 100, fixed: 999_999_999 };

/** Makes a fee that only this combo charges. */
export function openFeeDialog(
  { tr, api, storeId }: ComboFormOptions,
  known: readonly NewFee[],
  done: (fee: NewFee) => void,
): void {
  const layer = openDialogLayer({
    host: dialogRoot(),
    tr,
    title: tr('Add Extra Fee'),
    overForm: true,
    isForm: true,
    focus: '[name="name"]',
    body: html`<form id="${FORM}" class="form" novalidate>
      ${raw([
        textField({ name: 'name', label: tr('Name'), required: true, isName: true, more: html`maxlength="120"` }),
        choiceField({ name: 'calculation', label: tr('Calculation'), value: 'percentage' }, [
          { value: 'percentage', label: tr('Percentage') },
          { value: 'fixed', label: tr('Fixed amount') },
        ]),
        moneyField({ name: 'value', label: tr('Value'), required: true }),
      ])}
      <p class="quiet">${tr('This fee is assigned to this combo. Global activation is off.')}</p>
    </form>`,
    footer: html`<button type="submit" form="${FORM}" class="button primary">${tr('Save')}</button>`,
  });
  const form = layer.root.querySelector('form')!;
  // Radios that share a name come back as one list, whose value is that of the checked one.
  const calculation = () => (form.elements.namedItem('calculation') as RadioNodeList).value as keyof typeof HIGHEST;
  const followCalculation = () => {
    form.querySelector('.unit')!.textContent = calculation() === 'percentage' ? '%' : 'Rp';
  };
  bindFields(form);
  form.addEventListener('change', followCalculation);
  // Sets the unit for the preselected percentage, before any change event.
  followCalculation();
  // With `list` the saver can look up the store's fees when an answer is lost, so a fee that was
  // saved after all is taken over instead of sent twice.
  const save = recordSaver<NewFee, SentTo<'POST /api/resources/fees'>>(form, {
    known,
    url: '/api/resources/fees',
    send: sendBy(api),
    list: async () => (await api<ReplyTo<'GET /api/resources/fees'>>(`/api/resources/fees?store_id=${storeId}`)).data,
    read: form => ({
      store_id: storeId,
      name: fieldIn(form, 'name').value.trim(),
      calculation: calculation(),
      value: Number(amountIn(fieldIn(form, 'value'))),
      fee_type: 'service',
      apply_scope: 'order',
      is_global: false,
      enabled: false,
    }),
  });
  form.addEventListener('submit', event => {
    event.preventDefault();
    // A second submit during a running save is ignored.
    if (layer.isLocked()) return;
    showFailure(layer.root);
    const value = Number(amountIn(fieldIn(form, 'value')));
    const limit = HIGHEST[calculation()];
    // A value of 150 is refused as a percentage with "Enter 100 or less." but passes as a fixed
    // amount. NaN fails both comparisons, so an unreadable value gets no complaint from here.
    const outside =
      value < 0 ? [tr('Enter {x} or more.'), 0] : value > limit ? [tr('Enter {x} or less.'), limit] : null;
    // What wrongField finds takes precedence over the range.
    const wrong =
      wrongField(form, tr) ??
      (outside && { field: 'value', message: String(outside[0]).replace('{x}', String(outside[1])) });
    if (wrong) {
      showFieldError(fieldIn(form, wrong.field), wrong.message);
      return;
    }
    const saving = save();
    const unlock = layer.lock();
    // The failure handler is the second argument and not a catch, so an error thrown by `done` is
    // not shown as a failed save.
    saving.then(
      fee => {
        unlock();
        layer.close();
        done(fee);
      },
      failure => {
        unlock();
        showFailure(layer.root, tr((failure as Error).message));
      },
    );
  });
}
