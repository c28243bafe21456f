import './build.ts';

await import('#hosts/browser/main');
