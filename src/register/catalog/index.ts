export { afterPosPaint } from './after-paint';
