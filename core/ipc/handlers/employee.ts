/*
 * Answers requests about first setup, sign-in, employees, attendance and pay. Two sources of
 * people meet here: shop users from the ERP login, cached on this computer, and employee rows
 * reached through `dataRoute`. Cached shop users take precedence, so setup handlers and
 * `loginState` look at them before they ask the employee repository. `verifyPin` completes a
 * sign-in by storing the remote access rights and starting a sync, and saving or deleting an
 * employee is followed by `afterStaffChange`.
 */
import { ADMIN_ROLE_CODE } from '#common/staff/access-codes';
import type { EmployeeMonth } from '#common/staff/attendance';
import type { LoginState, PinCheckAnswer, PinCheckInput } from '#common/staff/employee';
import { AccessControlRepository } from '#core/access-control/access-control-repository';
import { EmployeeRepository } from '#core/employees/employee-repository';
import { CloudErpLoginService } from '#core/erp-login/cloud-erp-login-service';
import { ErpUserControlSyncService } from '#core/erp-login/erp-user-control-sync-service';
import { RecoveryOtpService } from '#core/erp-login/recovery-otp-service';
import { ShopInfrastructureManager } from '#core/shop-infrastructure/shop-infrastructure-manager';
import { asText } from '../argument-checks.ts';
import { afterStaffChange } from '../follow-ups.ts';
import { HandlerRegistry } from '../handler-registry.ts';

export function registerEmployeeIpcHandlers(): void {
  const shop = ShopInfrastructureManager.getInstance();
  const employees = EmployeeRepository.getInstance();
  const shopUsers = CloudErpLoginService.getInstance();
  const recovery = new RecoveryOtpService();
  // A function and not a stored value, because the first user may sign in long after the handlers
  // were registered.
  const hasShopUsers = () => shopUsers.cachedUsers().length > 0;

  HandlerRegistry.getInstance().handleGroup('employee', {
    loginState,
    bootstrapAdmin() {
      // An administrator made at the cloud service has no employee row, so the employees alone cannot tell.
      if (hasShopUsers()) {
        throw new Error('Administrator setup is no longer available.');
      }
      return employees.bootstrapAdmin();
    },
    async createBootstrapAdmin(input) {
      const { userId, roleCode, landing } = await shopUsers.createAdmin(input);
      // The name is taken from the input; the ID, role and landing page come from the service's
      // answer.
      return { ok: true, employeeId: userId, name: input.name, roleCode, landing };
    },
    // With shop users present there is no employee setup to complete, so the answer is a plain
    // success and the employee repository is left alone.
    completeFirstRunSetup: () => (hasShopUsers() ? { ok: true } : employees.completeFirstRunSetup()),
    sendRecoveryOtp: (input) => recovery.send(input),
    verifyRecoveryOtp: (input) => recovery.verify(input),

    // While the service still awaits its administrator nobody is offered for login, and the route
    // is not asked.
    loginCandidates: () => (shopUsers.awaitsAdministrator ? [] : shop.dataRoute('employees', 'login-candidates', {})),
    verifyPin,
    list: () => shop.dataRoute('employees', 'list', {}),
    get: (id) => shop.dataRoute('employees', 'get', { id: asText(id) }),
    // The follow-up receives the promise of the save itself, not a result that has already been
    // awaited.
    save: (value) => afterStaffChange(shop.dataRoute('employees', 'save', { value })),
    delete: (id) => afterStaffChange(shop.dataRoute('employees', 'delete', { id: asText(id) })),

    attendance: (input) => shop.dataRoute('employees', 'attendance', employeeMonth(input)),
    saveAttendance: (value) => shop.dataRoute('employees', 'save-attendance', { value }),
    addSession: (value) => shop.dataRoute('employees', 'add-session', { value }),
    setPrimarySession: (value) => shop.dataRoute('employees', 'set-primary-session', { value }),
    deleteSession: (id) => shop.dataRoute('employees', 'delete-session', { id: asText(id) }),
    leaves: (employeeId) => shop.dataRoute('employees', 'leaves', { employeeId: asText(employeeId) }),
    saveLeave: (value) => shop.dataRoute('employees', 'save-leave', { value }),

    finance: (employeeId) => shop.dataRoute('employees', 'finance', { employeeId: asText(employeeId) }),
    saveAdvanceLoan: (value) => shop.dataRoute('employees', 'save-advance-loan', { value }),
    payrollPreview: (input) => shop.dataRoute('employees', 'payroll-preview', employeeMonth(input)),
    paySalary: (value) => shop.dataRoute('employees', 'pay-salary', { value }),
  });
}

/** The shop users who have signed in on this computer come before its employees. */
function loginState(): LoginState {
  const shopUsers = CloudErpLoginService.getInstance();
  const users = shopUsers.cachedUsers();
  // Without cached shop users the employees decide, unless the service awaits an administrator;
  // then both setup flags are forced to true whatever the employees say.
  if (users.length === 0) {
    const state = EmployeeRepository.getInstance().loginState();
    // The staff may have an administrator when a service that was started afresh has none.
    return shopUsers.awaitsAdministrator ? { ...state, bootstrapAllowed: true, setupRequired: true } : state;
  }
  // One cached user is enough to close the setup. Two users without the administrator role give a
  // count of 2 and `validAdmin: false`, yet `bootstrapAllowed` stays false.
  return {
    initialized: true,
    configuredLoginCount: users.length,
    bootstrapAllowed: false,
    setupRequired: false,
    validAdmin: users.some((user) => user.roleCode === ADMIN_ROLE_CODE),
  };
}

async function verifyPin(input: PinCheckInput): Promise<PinCheckAnswer> {
  // Both fields are turned into text first, so a missing input still makes a complete request and
  // is judged by the PIN check.
  const request = { employeeId: asText(input?.employeeId), pin: asText(input?.pin) };
  const answer = await ShopInfrastructureManager.getInstance().dataRoute('employees', 'verify-pin', request);
  // A refused PIN returns unchanged and must not reach the steps below, which belong to a
  // successful sign-in.
  if (!answer.ok) {
    return answer;
  }
  // Takes the access rights out of the answer: they are kept in this process and the page receives
  // the rest.
  const { accessStore, ...signIn } = answer;
  if (accessStore) {
    AccessControlRepository.getInstance().setRemoteSession(accessStore);
  }
  // Deliberately not awaited, so the sign-in does not wait for the sync to finish.
  void ErpUserControlSyncService.getInstance().sync('LOGIN');
  return signIn;
}

/**
 * Passes on these two fields and drops whatever else the page sent.
 */
function employeeMonth(input: EmployeeMonth): EmployeeMonth {
  return { employeeId: asText(input?.employeeId), month: asText(input?.month) };
}
