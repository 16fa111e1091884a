/*
 * Builds the package once and prints its version, file count and the seconds it took.
 */
import { buildPackage } from '../build/build-package';

export default async function build(): Promise<void> {
  const started = performance.now();
  const { version, file_count } = await buildPackage();
  console.log(`Built ${version}: ${file_count} files in ${((performance.now() - started) / 1000).toFixed(1)} s.`);
}
