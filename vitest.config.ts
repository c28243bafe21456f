import { defineConfig } from 'vitest/config';

export default defineConfig({
  test: {
    include: ['{common,core,cloud,hosts,screens,tests}/**/*.test.ts'],
    exclude: ['tests/browser/**'],
    env: {
      // The shop's own time zone, whose days differ from UTC days, so that a mix-up of the two fails.
      TZ: 'Asia/Kolkata',
      // A search for the Main / Host stays on this computer.
      ORMIDA_DISCOVERY_ADDRESS: '127.255.255.255',
    },
    // Transformed, it makes Vite complain about a source map that the package does not ship.
    server: { deps: { external: ['zpl-renderer-js'] } },
    reporters: 'dot',
    silent: 'passed-only',
    testTimeout: 60_000,
    hookTimeout: 60_000,
    restoreMocks: true,
    unstubEnvs: true,
  },
});
