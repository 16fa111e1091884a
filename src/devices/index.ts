export { thermalPaperWidthOptions } from './paper-width';
