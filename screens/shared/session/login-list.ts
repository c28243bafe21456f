import type { DesktopBridge } from '#common/bridge/desktop-bridge';
import type { OkEnvelope } from '#common/bridge/ok-envelope';
import type { LoginCandidate } from '#common/staff/employee';
import type { ShopUser } from '#common/staff/shop-user';

/** How long the cloud service is waited for while there are people who can sign in without it. */
const PATIENCE_MS = 1500;

export type LoginSource = 'ERP_ONLINE' | 'ERP_OFFLINE' | 'LOCAL';

export interface LoginList {
  people: LoginCandidate[];
  loginSource: LoginSource;
}

/** Who may sign in at this computer. The first source with anybody in it wins; sources are never mixed. */
export async function findLoginList(bridge: DesktopBridge): Promise<LoginList> {
  const { activation, employee } = bridge;
  const answer = await activation.erpLoginUsers(false);
  const online = listOf(answer, 'ERP_ONLINE');
  if (online) {
    console.info('[Login] Active ERP users loaded for terminal.', online.people.length);
    return online;
  }
  console.warn(
    '[Login] Active ERP users could not be loaded; trying cached and local users.',
    (!answer.ok && answer.error.message) || 'No ERP users returned.',
  );

  const cached = await offlineList(bridge);
  if (cached) {
    console.info('[Login] Cached ERP users loaded for offline terminal login.', cached.people.length);
    return cached;
  }

  const people = await employee.loginCandidates();
  if (people.length > 0) {
    console.info('[Login] Using local employee login fallback.', people.length);
  }
  return { people, loginSource: 'LOCAL' };
}

/** The list that is being found or, when the service keeps silent, the one that needs no service. */
export async function withoutLongWait(bridge: DesktopBridge, finding: Promise<LoginList>): Promise<LoginList> {
  const found = await Promise.race([finding, new Promise<null>((resolve) => setTimeout(resolve, PATIENCE_MS, null))]);
  return found ?? (await offlineList(bridge)) ?? finding;
}

export async function onlineList({ activation }: DesktopBridge): Promise<LoginList | null> {
  return listOf(await activation.erpLoginUsers(false), 'ERP_ONLINE');
}

async function offlineList({ activation }: DesktopBridge): Promise<LoginList | null> {
  return listOf(await activation.erpLoginUsers(true), 'ERP_OFFLINE');
}

function listOf(answer: OkEnvelope<ShopUser[]>, loginSource: LoginSource): LoginList | null {
  return answer.ok && answer.data.length > 0 ? { people: toCandidates(answer.data), loginSource } : null;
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
