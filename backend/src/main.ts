import { startBackend } from './startBackend.ts';

const backend = await startBackend();
console.log(`Screens: ${backend.address}`);
console.log(`Backend: ${backend.address}`);

let isStopping = false;
const stop = async () => {
  if (isStopping) return;
  isStopping = true;
  await backend.stop();
  process.exit(0);
};
process.on('SIGINT', () => void stop());
process.on('SIGTERM', () => void stop());
