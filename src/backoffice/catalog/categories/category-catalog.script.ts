/*
 * Puts the functions of the category list on globalThis under one name, so that other scripts
 * reach them without importing.
 */
import { mount } from './category-catalog';
import { mountEditor } from './category-editor';
import { model, parentId } from './category-rows';
import { render } from './category-table';

const categoryCatalog = { model, render, mount, parentId, mountEditor };
globalThis.NalvoCategoryCatalog = categoryCatalog;

declare global {
  var NalvoCategoryCatalog: typeof categoryCatalog | undefined;
}
