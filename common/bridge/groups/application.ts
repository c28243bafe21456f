import type { RuntimeInfo } from '../../runtime-log.ts';

export interface ApplicationApi {
  getRuntimeInfo(): RuntimeInfo;
}
