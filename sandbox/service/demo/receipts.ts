import type { ReceiptProfile } from '../../../src/print/document/receipt-data';

/** How the documents of the café look. */
export const receiptProfile: ReceiptProfile = {
  layout: {
    paper_width: '80',
    language: 'id',
    logo_scope: 'store',
    footer_text: 'Thank you. See you soon!',
    footer_text_id: 'Terima kasih. Sampai jumpa lagi!',
    show_table: true,
    show_tax_breakdown: true,
    show_payment: true,
    item_layout: 'detailed',
    templates: {
      lobby: {
        logo: true,
        store_name: true,
        address: true,
        contact: true,
        order_number: true,
        ordered_date: true,
        payment_date: true,
        guests: true,
        cashier: true,
        paid_amount: true,
        after_discount: true,
        rounding: true,
        delivery: true,
        footer: true,
      },
      kitchen: { order_number: true, large_item_font: true, guests: true, waiter: true, memo: true },
      checker: { quantity_first: true, mark_items: true, copies: 1 },
    },
  },
  printer: { mode: 'system', copies: 1, cut_paper: true, sound_after_print: false },
};
