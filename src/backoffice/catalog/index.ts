export { openItemEditor } from './item-editor';
