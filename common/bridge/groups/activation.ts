import type { InstallationModeRecord } from '../../network/installation-mode.ts';
import type { ShopUser, ShopUserLoginInput, ShopUserLoginResult } from '../../staff/shop-user.ts';
import type { OkEnvelope } from '../ok-envelope.ts';

export interface ActivationApi {
  /** With `true` the users of the offline login cache, otherwise those of the cloud service. */
  erpLoginUsers(cached?: boolean): OkEnvelope<ShopUser[]>;
  erpLogin(input: ShopUserLoginInput): OkEnvelope<ShopUserLoginResult>;
  /** Null until a mode has been chosen on this computer. */
  getInstallationMode(): InstallationModeRecord | null;
}
