/**
 * Import rules for dependency-cruiser that make errors out of imports running against the layering
 * of the folders. Each rule pairs a pattern for the importing file with one for the imported file,
 * and a match on both is a violation. Where a "from" pattern holds a negative lookahead, the
 * folders in it are the exceptions that may make the import.
 */
const TESTS = '\\.test\\.ts$';

/**
 * Test files are exempt as importers only. The rules written out in full below skip this helper,
 * so they bind tests too.
 */
const forbid = (name, from, to) => ({ name, severity: 'error', from: { path: from, pathNot: TESTS }, to });

const CORE_BASE = '^core/(database|logging|platform)/';
/**
 * Used as a target only: these folders may still import each other.
 */
const CORE_NETWORK = '^core/(local-hub|sync)/';

// In areas-stay-apart, $1 is the folder captured by "from": a file in screens/pos/ may import from
// screens/pos/ and screens/shared/, but from no other area.
module.exports = {
  forbidden: [
    { name: 'no-cycles', severity: 'error', from: {}, to: { circular: true } },
    forbid('common-stands-alone', '^common/', { path: '^(core|cloud|hosts|screens)/' }),
    forbid('screens-know-only-common', '^screens/', { path: '^(core|cloud|hosts)/' }),
    forbid('core-knows-only-common', '^core/', { path: '^(cloud|hosts|screens)/' }),
    forbid('cloud-knows-only-common', '^cloud/', { path: '^(core|hosts|screens)/' }),
    forbid('hosts-know-no-screens', '^hosts/', { path: '^screens/' }),
    forbid('product-knows-no-tooling', '^(common|core|cloud|hosts|screens)/', { path: '^(tests|bench|scripts)/' }),
    forbid('main-is-the-top', '^core/(?!main/)', { path: '^core/main/' }),
    forbid('only-main-uses-ipc', '^core/(?!main/|ipc/)', { path: '^core/ipc/' }),
    forbid('infrastructure-lies-under-ipc', '^core/(?!main/|ipc/|shop-infrastructure/)', {
      path: '^core/shop-infrastructure/',
    }),
    forbid('business-knows-no-network', '^core/(?!main/|ipc/|shop-infrastructure/|local-hub/|sync/)', {
      path: CORE_NETWORK,
    }),
    forbid('base-knows-no-business', CORE_BASE, { path: '^core/', pathNot: CORE_BASE }),
    forbid('shared-knows-no-area', '^screens/shared/', { path: '^screens/(?!shared/)' }),
    // The bills lie under the flows that fill and pay them, these under the commands, and those under keys and views.
    {
      name: 'till-folders-run-one-way',
      severity: 'error',
      scope: 'folder',
      from: { path: '^screens/pos/workspace/' },
      to: { circular: true },
    },
    forbid('areas-stay-apart', '^screens/(?!shell/|shared/)([^/]+)/', {
      path: '^screens/',
      pathNot: '^screens/(shared|$1)/',
    }),
  ],
  options: {
    doNotFollow: { path: 'node_modules' },
    tsPreCompilationDeps: true,
    enhancedResolveOptions: { exportsFields: ['exports'], conditionNames: ['import', 'node', 'default'] },
  },
};
