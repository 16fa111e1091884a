/*
 * Binds the panel once, when the page loads this module.
 */
import { bindTransferPanel } from './migration-transfer';

bindTransferPanel();
