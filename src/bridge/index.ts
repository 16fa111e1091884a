export { refreshPosPage } from './pos-refresh';
