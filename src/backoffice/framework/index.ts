export { recordUsage, renderCatalog, renderClassic, renderCustomers, renderOperations } from './pending';
