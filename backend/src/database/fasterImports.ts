import { registerHooks } from 'node:module';

// For every file of a package Node reads its package.json again. Drizzle's is 180 kB long, which makes two seconds of
// a start that should take one. Its files are all modules, and say where they want to go.
registerHooks({
  resolve: (specifier, context, next) =>
    specifier.startsWith('.') && context.parentURL?.includes('/node_modules/drizzle-orm/')
      ? { url: new URL(specifier, context.parentURL).href, format: 'module', shortCircuit: true }
      : next(specifier, context),
});
