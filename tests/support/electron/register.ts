// Loaded before the application: gives it the stand-in wherever it imports "electron".
import { registerHooks } from 'node:module';

const standIn = import.meta.resolve('./electron.ts');
const versions = { ...process.versions, electron: '45.0.0', chrome: '156.0.0.0' };
Object.defineProperty(process, 'versions', { value: versions });
registerHooks({
  resolve: (name, context, next) => (name === 'electron' ? { url: standIn, shortCircuit: true } : next(name, context)),
});
