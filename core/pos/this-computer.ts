import { AsyncLocalStorage } from 'node:async_hooks';
import { InstallationIdentityStore } from '#core/platform/installation-identity-store';

interface ComputerStamp {
  shopId: string | null;
  deviceId: string | null;
}

const callingDevice = new AsyncLocalStorage<string>();

/** Both are null before provisioning. */
export function thisComputer(): ComputerStamp {
  const identity = InstallationIdentityStore.getInstance().getIdentity();
  return { shopId: identity?.shopId ?? null, deviceId: identity?.deviceId ?? null };
}

/** The shop, and the computer whose till asked for the present operation. Records are stamped with them. */
export function callingComputer(): ComputerStamp {
  const here = thisComputer();
  return { ...here, deviceId: callingDevice.getStore() ?? here.deviceId };
}

export function onBehalfOf<Result>(deviceId: string, operation: () => Result): Result {
  return callingDevice.run(deviceId, operation);
}
