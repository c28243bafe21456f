import type {
  InstallationMode,
  InstallationModeRecord,
  InstallationModeRequest,
  InstallationSummary,
} from '../../network/configuration.ts';
import type { ShopInfrastructureStatus } from '../../network/infrastructure-status.ts';
import type { ShopUser, ShopUserLoginInput, ShopUserLoginResult } from '../../staff/shop-user.ts';
import type { OkEnvelope } from '../ok-envelope.ts';

export interface ActivationApi {
  /** With `true` the users of the offline login cache, otherwise those of the cloud service. */
  erpLoginUsers(cached?: boolean): OkEnvelope<ShopUser[]>;
  erpLogin(input: ShopUserLoginInput): OkEnvelope<ShopUserLoginResult>;
  /** Null until a mode has been chosen on this computer. */
  getInstallationMode(): InstallationModeRecord | null;
  saveInstallationMode(
    request: InstallationMode | InstallationModeRequest,
  ): OkEnvelope<{ configuration: InstallationModeRecord | null; runtime: ShopInfrastructureStatus }>;
  /** Null before this computer has been provisioned. */
  getInstallationIdentity(): InstallationSummary | null;
}
