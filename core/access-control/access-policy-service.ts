/*
 * Decides whether a user may act at a computer by requiring two things together: the terminal must
 * offer the capability, and the user's role must be allowed it. ADMIN skips both conditions.
 * Module checks are turned into capability checks, while the default route follows the terminal
 * alone unless the user is ADMIN.
 */
import { ADMIN_ROLE_CODE } from '#common/staff/access-codes';
import { singleInstance } from '#core/platform/single-instance';

const CAPABILITIES = [
  'ERP_MANAGE',
  'BILL_CREATE',
  'BILL_CANCEL',
  'SALE_DISCOUNT',
  'PAYMENT_ACCEPT',
  'DELIVERY_VERIFY',
  'EXCHANGE_CREATE',
  'RETURN_CREATE',
] as const;
type Capability = (typeof CAPABILITIES)[number];

const TERMINALS = {
  GENERAL: { route: '/dashboard', capabilities: CAPABILITIES },
  HUB: { route: '/dashboard', capabilities: ['ERP_MANAGE'] },
  BILLING: {
    route: '/pos',
    capabilities: ['BILL_CREATE', 'BILL_CANCEL', 'SALE_DISCOUNT', 'EXCHANGE_CREATE', 'RETURN_CREATE'],
  },
  PAYMENT: { route: '/payment', capabilities: ['PAYMENT_ACCEPT'] },
  DELIVERY: { route: '/delivery', capabilities: ['DELIVERY_VERIFY'] },
} as const;

const MANAGER_ONLY: Capability[] = ['ERP_MANAGE', 'BILL_CANCEL', 'EXCHANGE_CREATE', 'RETURN_CREATE'];
const MODULE_CAPABILITIES = new Map<string, Capability>([
  ['MANAGEMENT', 'ERP_MANAGE'],
  ['BILLING', 'BILL_CREATE'],
  ['PAYMENT', 'PAYMENT_ACCEPT'],
]);

interface PolicyContext {
  terminalRole: keyof typeof TERMINALS;
  userRole: string;
  operationMode?: string;
}

/** What a computer's terminal role and a user's role allow together. */
export class AccessPolicyService {
  static getInstance(): AccessPolicyService {
    return singleInstance(AccessPolicyService);
  }

  canPerformAction({ terminalRole, userRole }: PolicyContext, capability: Capability): boolean {
    if (userRole === ADMIN_ROLE_CODE) {
      return true;
    }
    // A role code outside these lists, such as INVENTORY, is refused every capability.
    const allowedRoles = MANAGER_ONLY.includes(capability) ? ['MANAGER'] : ['MANAGER', 'CASHIER', 'STAFF'];
    return this.getTerminalCapabilities(terminalRole).includes(capability) && allowedRoles.includes(userRole);
  }

  canAccessModule(context: PolicyContext, module: string): boolean {
    // A name outside the map is judged by DELIVERY_VERIFY, so a cashier is let in at a DELIVERY or
    // GENERAL terminal but not at a BILLING one.
    return this.canPerformAction(context, MODULE_CAPABILITIES.get(module) ?? 'DELIVERY_VERIFY');
  }

  getDefaultRoute({ terminalRole, userRole }: PolicyContext): string {
    return userRole === ADMIN_ROLE_CODE ? '/dashboard' : TERMINALS[terminalRole].route;
  }

  getTerminalCapabilities(role: PolicyContext['terminalRole']): Capability[] {
    // A fresh array keeps callers from changing the shared table.
    return [...TERMINALS[role].capabilities];
  }
}
