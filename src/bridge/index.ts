export { checkApkForDataRefresh } from './pending';
export { refreshPosPage } from './pos-refresh';
