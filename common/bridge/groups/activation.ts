import type {
  ShopUser,
  ShopUserLoginInput,
  ShopUserLoginResult,
} from "../../staff/shop-user.ts";
import type { OkEnvelope } from "../ok-envelope.ts";

export interface ActivationApi {
  /** With `true` the users of the offline login cache, otherwise those of the cloud service. */
  erpLoginUsers(cached?: boolean): OkEnvelope<ShopUser[]>;
  erpLogin(input: ShopUserLoginInput): OkEnvelope<ShopUserLoginResult>;
}
