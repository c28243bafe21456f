import { afterEach, beforeEach } from 'vitest';
import { TestCloud } from './test-cloud.ts';

/** Gives each test of a file an empty, running cloud service. */
export function useCloud(): TestCloud {
  const cloud = new TestCloud();
  beforeEach(() => cloud.create());
  afterEach(() => cloud.remove());
  return cloud;
}
