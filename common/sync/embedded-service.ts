/** Where the cloud service keeps its data when it runs inside the application, under the user-data folder. */
export const EMBEDDED_SERVICE = { folderName: 'cloud', fileName: 'cloud.db' } as const;
