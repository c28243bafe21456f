/*
 * Takes the operator's arguments to a command and answers the text to print. The help and "serve"
 * are settled first; the other commands share one path that finds the data folder, makes sure that
 * it is the one to work on, opens the database, runs the command and closes the database again.
 * Refusals are thrown, so they never come back as an answer.
 */
import { resolve } from 'node:path';
import { parseArgs } from 'node:util';
import { RECOVERY_CODE_MINUTES } from '../accounts/recovery.ts';
import { hasCloudDatabase, openCloudDatabase, type CloudDatabase } from '../database.ts';
import { defaultEmbeddedFolder, serviceElsewhere } from '../data-folders.ts';
import { PROVISIONING_FILE_NAME } from '../provisioning-file.ts';
import { DEFAULT_SERVICE_PORT, EVERY_INTERFACE } from '../service-address.ts';
import { enrol } from './enrol.ts';
import { describeShop, recoveryCode, resetPin, switchLogin } from './logins.ts';
import { serve } from './serve.ts';

const HELP = `The cloud service of one Ormida ERP shop.

Usage: ormida-cloud <command> [options]       in the folder of the installed application
       npm run cloud -- <command> [options]   in the repository

  serve                   Run the service on its own. An empty data folder gets a new shop.
      --host <address>      Default ${EVERY_INTERFACE}. It speaks HTTPS on everything but loopback.
      --port <number>       Default ${DEFAULT_SERVICE_PORT}.
      --shop-name <name>    The name of a new shop.
  enrol <computer name>   Write the provisioning file for another computer, under a name that no other has.
      --url <address>       How it reaches the service. Default: as last time, else this computer on the network.
      --out <file>          Default ${PROVISIONING_FILE_NAME}.
      --replace <id>        Take the place of an enrolled computer, whose token stops working.
  list                    Show the computers and the users.
  reset-pin <user>        Void an employee's PIN, or give the first administrator a new one.
      --pin <4 digits>      The first administrator's new PIN. Default: a random one.
  disable-login <user>    Stop a user from signing in.
  enable-login <user>     Let a user sign in again.
  recovery-code <user>    Issue a recovery code that works once, for ${RECOVERY_CODE_MINUTES} minutes.

A <user> is a name, an employee code or an id.

  --data <folder>         The service's data. Default: that of the service embedded in the application here.
  --help                  Show this text.`;

/**
 * No option has a default here, so undefined means that the operator left it out. The check for a
 * service elsewhere and the "enrol" command depend on that for --data.
 */
const OPTIONS = {
  data: { type: 'string' },
  host: { type: 'string' },
  port: { type: 'string' },
  'shop-name': { type: 'string' },
  url: { type: 'string' },
  out: { type: 'string' },
  replace: { type: 'string' },
  pin: { type: 'string' },
  help: { type: 'boolean', short: 'h' },
} as const;

type Options = ReturnType<typeof parse>['values'];
/**
 * Works synchronously, as the database is closed as soon as it returns. `subject` is empty if
 * nothing follows the command's name, so a command that needs one has to check it.
 */
type Command = (database: CloudDatabase, subject: string, options: Options) => string;

/**
 * "serve" is not among them, as it may start on an empty folder and goes on after the call.
 */
const COMMANDS = new Map<string, Command>([
  ['enrol', enrol],
  ['list', describeShop],
  ['reset-pin', (database, user, { pin }) => resetPin(database, user, pin)],
  ['disable-login', (database, user) => switchLogin(database, user, 'DISABLE_LOGIN')],
  ['enable-login', (database, user) => switchLogin(database, user, 'ENABLE_LOGIN')],
  ['recovery-code', recoveryCode],
]);

/** Answers what the operator is to read. After "serve" the service keeps running. */
export async function runOperatorCommand(args: string[]): Promise<string> {
  const { values: options, positionals } = parse(args);
  // The words after the name are joined with spaces below, so enrol Counter 2 works without quotes
  // and gives "Counter 2".
  const [name, ...subject] = positionals;
  if (options.help || name === undefined) {
    return HELP;
  }
  const folder = resolve(options.data ?? defaultEmbeddedFolder());
  if (name === 'serve') {
    return serve(folder, options);
  }
  const command = COMMANDS.get(name);
  if (!command) {
    throw new Error(`There is no command "${name}". See --help.`);
  }
  // With --data the operator has named the data to work on. Without it, a command could change
  // data here while the shop uses a service at another address.
  const elsewhere = options.data === undefined ? serviceElsewhere() : undefined;
  if (elsewhere) {
    throw new Error(
      `This shop's cloud service is at ${elsewhere}. Nothing was changed: run the command on the computer that holds ` +
        'its data, or name that folder with --data.',
    );
  }
  // Opening would create the folder and a new database, so a mistyped folder has to be caught
  // before.
  if (!hasCloudDatabase(folder)) {
    throw new Error(`There is no shop in ${folder}. Start Ormida ERP or "serve" once, or name the folder with --data.`);
  }
  const database = openCloudDatabase(folder);
  try {
    return command(database, subject.join(' ').trim(), options);
  } finally {
    database.close();
  }
}

/**
 * parseArgs is strict by default: an unknown option or a missing value throws before any data is
 * touched.
 */
function parse(args: string[]) {
  return parseArgs({ args, options: OPTIONS, allowPositionals: true });
}
