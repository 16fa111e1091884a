/*
 * Runs the language refresh on a page whose team screen is a double that counts its draws and
 * writes the same blank form each time. What is still in the fields afterwards was therefore put
 * back from the draft. A hook inside the draw lets a test act while the refresh is waiting.
 */
import assert from 'node:assert/strict';
import { after, beforeEach, describe, test } from 'node:test';
import { connectAllBut } from '../../../tools/testing/doubles';
import { drawMainPage, MAIN_PAGE } from '../../../tools/testing/main-page';
import { usePage } from '../../../tools/testing/page-globals';
import { sessionOf } from '../../../tools/testing/session';
import { html } from '../../shared/page/html';
import { closeModal, modal } from '../dialogs/dialogs';
import { $, $$ } from '../dom';
import { state } from '../state';
import { refreshDisplayLanguage } from './language-refresh';

/**
 * The two checkboxes share a name and differ only by value, and the search box has neither id nor
 * name, so the draft must tell fields apart by value and by position too.
 */
const FORM = `<form id="reason"><input name="name"><input type="checkbox" name="use" value="a"><input type="checkbox" name="use" value="b">
  <textarea id="note"></textarea><input type="search"></form>`;

describe('another language', () => {
  usePage(MAIN_PAGE);
  let draws: number;
  let whileDrawing: () => unknown;
  const fields = () => $$<HTMLInputElement>('#main-content :is(input, textarea)');

  beforeEach(() => {
    draws = 0;
    whileDrawing = () => undefined;
    connectAllBut({
      settings: {
        // The form is written after the hook, so it also wipes what the hook may have changed in
        // the fields.
        renderTeam: async () => {
          draws++;
          await whileDrawing();
          $('#main-content')!.innerHTML = FORM;
        },
      },
    });
    drawMainPage();
    // A visible sign-in screen, like a missing session, would keep the refresh from drawing.
    $('#auth-screen')!.classList.add('hidden');
    state.boot = sessionOf();
    state.storeId = 7;
    location.hash = '#team';
    $('#main-content')!.innerHTML = FORM;
  });
  after(() => {
    // The state is shared by the whole module, so it is emptied again.
    Object.assign(state, { boot: null, storeId: null, route: 'dashboard' });
  });

  test('keeps what was typed, checked and selected, and searches again', async () => {
    const [name, , second, note, search] = fields();
    Object.assign(name!, { value: 'Too hot' });
    second!.checked = true;
    note!.value = 'Half a sentence';
    search!.value = 'ice';
    note!.focus();
    note!.setSelectionRange(2, 4);
    let searched = '';
    $('#main-content')!.addEventListener('input', ({ target }) => {
      searched = (target as HTMLInputElement).value;
    });
    await refreshDisplayLanguage();
    // A checked box shows as true and an unchecked one as its value, so "a" means that the first
    // box stayed unchecked.
    assert.deepEqual(
      fields().map(({ value, checked }) => checked || value),
      ['Too hot', 'a', true, 'Half a sentence', 'ice'],
    );
    const focused = document.activeElement as HTMLTextAreaElement;
    assert.deepEqual([focused.id, focused.selectionStart, focused.selectionEnd, searched], ['note', 2, 4, 'ice']);
  });

  test('waits for the next change while a dialog is open, and draws once for many changes', async () => {
    modal({ title: 'Open', body: html`` });
    // The blocked refresh isn't made up for when the dialog closes: the draw comes from the next
    // call.
    await refreshDisplayLanguage();
    assert.equal(draws, 0);
    closeModal();
    whileDrawing = () => {
      // These calls find a refresh running and only ask for another pass, so three of them add one
      // draw to the first.
      if (draws === 1) for (let times = 0; times < 3; times++) void refreshDisplayLanguage();
    };
    await refreshDisplayLanguage();
    assert.equal(draws, 2);
  });

  test('leaves a screen alone that was opened meanwhile', async () => {
    fields()[0]!.value = 'Too hot';
    whileDrawing = () => {
      // The address is part of the context compared before and after the draw, so the draft is
      // dropped.
      location.hash = '#team/roles';
    };
    await refreshDisplayLanguage();
    assert.equal(fields()[0]!.value, '');
  });
});
