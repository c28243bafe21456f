import type { RestoreProgress } from '../database/maintenance.ts';
import type { ApplicationApi } from './groups/application.ts';
import type { DatabaseApi } from './groups/database.ts';
import type { IdentityApi } from './groups/identity.ts';
import type { LogsApi } from './groups/logs.ts';
import type { TemplatesApi } from './groups/templates.ts';

/** Every request that the screens can make, by group. The page object and the handlers both take their types here. */
export interface DesktopApi {
  database: DatabaseApi;
  identity: IdentityApi;
  application: ApplicationApi;
  logs: LogsApi;
  templates: TemplatesApi;
}

export type GroupName = keyof DesktopApi;

type ChannelTable = { [Group in GroupName]: Record<keyof DesktopApi[Group], string> };

export const IPC_CHANNELS: ChannelTable = {
  database: {
    getStatus: 'database:get-status',
    changeLocation: 'database:change-location',
    createBackup: 'database:createBackup',
    selectRestore: 'database:selectRestore',
    restoreBackup: 'database:restoreBackup',
    openBackupFolder: 'database:openBackupFolder',
    exitApplication: 'database:exitApplication',
    rebuildFromCloud: 'database:rebuildFromCloud',
    eraseDataPreview: 'database:eraseDataPreview',
    eraseData: 'database:eraseData',
    factoryReset: 'database:factoryReset',
  },
  templates: {
    list: 'templates:list',
    get: 'templates:get',
    duplicate: 'templates:duplicate',
    rename: 'templates:rename',
    delete: 'templates:delete',
    import: 'templates:import',
    export: 'templates:export',
    setDefault: 'templates:setDefault',
    assignBillRole: 'templates:assignBillRole',
    updateBillDesign: 'templates:updateBillDesign',
    getDefault: 'templates:getDefault',
    refreshSystem: 'templates:refreshSystem',
  },
  identity: {
    generate: 'identity:generate',
    getStatus: 'identity:get-status',
    listStatuses: 'identity:list-statuses',
  },
  application: {
    getRuntimeInfo: 'application:getRuntimeInfo',
  },
  logs: {
    list: 'runtime-log:list',
    summary: 'runtime-log:summary',
    clear: 'runtime-log:clear',
    export: 'runtime-log:export',
  },
};

/** The one message that the page sends without waiting for an answer. */
export const LOG_WRITE_CHANNEL = 'runtime-log:write';

/** What the core sends to a window unasked, by channel. */
export interface Pushes {
  'database:restore-progress': RestoreProgress;
}

export type PushChannel = keyof Pushes;
