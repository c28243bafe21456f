import type { DesktopBridge } from '#common/bridge/desktop-bridge';
import type { LoginCandidate } from '#common/staff/employee';
import type { ShopUser } from '#common/staff/shop-user';

export type LoginSource = 'ERP_ONLINE' | 'ERP_OFFLINE' | 'LOCAL';

export interface LoginList {
  people: LoginCandidate[];
  loginSource: LoginSource;
}

/** Who may sign in at this computer. The first source with anybody in it wins; sources are never mixed. */
export async function findLoginList({ activation, employee }: DesktopBridge): Promise<LoginList> {
  const online = await activation.erpLoginUsers(false);
  if (online.ok && online.data.length > 0) {
    console.info('[Login] Active ERP users loaded for terminal.', online.data.length);
    return { people: toCandidates(online.data), loginSource: 'ERP_ONLINE' };
  }
  console.warn(
    '[Login] Active ERP users could not be loaded; trying cached and local users.',
    (!online.ok && online.error.message) || 'No ERP users returned.',
  );

  const cached = await activation.erpLoginUsers(true);
  if (cached.ok && cached.data.length > 0) {
    console.info('[Login] Cached ERP users loaded for offline terminal login.', cached.data.length);
    return { people: toCandidates(cached.data), loginSource: 'ERP_OFFLINE' };
  }

  const people = await employee.loginCandidates();
  if (people.length > 0) {
    console.info('[Login] Using local employee login fallback.', people.length);
  }
  return { people, loginSource: 'LOCAL' };
}

/** Whether a shop user has a PIN is for the cloud service to say, at the sign-in. */
function toCandidates(users: ShopUser[]): LoginCandidate[] {
  return users.map(({ id, name, roleCode, roleName }) => ({
    id,
    employeeCode: '',
    name,
    designation: roleName,
    roleId: roleCode,
    roleName,
    roleCode,
    hasPin: true,
    pinResetRequired: false,
  }));
}
