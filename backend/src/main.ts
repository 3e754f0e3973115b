import './database/fasterImports.ts';
import { CannotStart } from './settings.ts';

const { startBackend } = await import('./startBackend.ts');

const backend = await startBackend().catch((error: unknown) => {
  console.error(error instanceof CannotStart ? error.message : error);
  process.exit(1);
});
console.log(`Screens: ${backend.address}`);
console.log(`Backend: ${backend.address}`);
for (const line of backend.signInLines) console.log(line);

let isStopping = false;
const stop = async () => {
  if (isStopping) return;
  isStopping = true;
  await backend.stop();
  process.exit(0);
};
process.on('SIGINT', () => void stop());
process.on('SIGTERM', () => void stop());
