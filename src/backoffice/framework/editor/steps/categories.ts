import { fieldIn } from '../../../../shared/screen/fields';
import type { RecordSteps } from '../record-steps';

export const categorySteps: RecordSteps = {
  lists: ['categories'],
  bind(form) {
    const isBelow = form.querySelector<HTMLInputElement>('#category-subcategory-toggle')!;
    const parent = fieldIn(form, 'parent_category_id');
    isBelow.addEventListener('change', () => {
      parent.required = isBelow.checked;
      if (!isBelow.checked) parent.value = '';
    });
  },
};
