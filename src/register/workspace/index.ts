export { posCancellationPending } from './pending-cancellations';
