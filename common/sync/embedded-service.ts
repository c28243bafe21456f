/** Where the cloud service keeps its data when it runs inside the application, under the user-data folder. */
export const EMBEDDED_SERVICE = { folderName: 'cloud', fileName: 'cloud.db' } as const;

/** Under the user-data folder too: it names this computer, and where its shop's cloud service is. */
export const IDENTITY_FILE = 'configuration/installation-identity.json';
