/*
 * Turns one HTTP request into one JSON answer. The bearer token is checked first, then path and
 * method, and only then is the body read, up to the limit of the route found, and handed to that
 * route. A Refusal thrown at one of these steps becomes an answer with its own status and message,
 * while other failures are reported and answered with a general 500.
 */
import type { IncomingMessage, ServerResponse } from 'node:http';
import { parseJson } from '#common/plain-values';
import type { CloudDatabase } from '../database.ts';
import { deviceOfToken, type Device } from '../devices.ts';
import { Refusal } from '../refusal.ts';
import { ROUTES } from './routes.ts';

export interface ServiceContext {
  database: CloudDatabase;
  embedded?: true;
  /** Told of failures that are the service's own fault. Callers never see their text. */
  reportFailure: (failure: unknown) => void;
}

export async function answerRequest(
  context: ServiceContext,
  request: IncomingMessage,
  response: ServerResponse,
  onAuthenticated: () => void,
) {
  try {
    const device = authenticate(context.database, request);
    // Called before the body is read, so the listener learns that the connection is authenticated
    // while a long upload may still be under way.
    onAuthenticated();
    send(response, 200, { success: true, ...(await dispatch(context, device, request)) });
  } catch (failure) {
    if (failure instanceof Refusal) {
      send(response, failure.status, { success: false, error: { message: failure.message } });
      return;
    }
    context.reportFailure(failure);
    send(response, 500, { success: false, error: { message: 'The cloud service could not complete the request.' } });
  }
}

async function dispatch(
  { database, embedded }: ServiceContext,
  device: Device,
  request: IncomingMessage,
): Promise<object> {
  // The whole URL is the key, so a query string after a known path leads to a 404.
  const route = ROUTES.get(request.url ?? '');
  if (!route) {
    throw new Refusal(404, 'The cloud service has no such path.');
  }
  if (request.method !== 'POST') {
    throw new Refusal(405, 'The cloud service accepts only POST requests.');
  }
  const body = await readBody(request, route.maxBodyBytes);
  return route.answer({ database, device, embedded: embedded ?? false }, parseJson(body.toString('utf8')));
}

function authenticate(database: CloudDatabase, request: IncomingMessage): Device {
  // A missing or malformed header ends in the same 401 as an unknown token.
  const token = /^Bearer (\S+)$/i.exec(request.headers.authorization ?? '')?.[1];
  const device = token && deviceOfToken(database, token);
  if (!device) {
    throw new Refusal(401, "This computer is not enrolled with the shop's cloud service.");
  }
  return device;
}

/** What exceeds the limit is read and dropped, so that a caller who is still sending gets to see the refusal. */
function readBody(request: IncomingMessage, maxBytes: number): Promise<Buffer> {
  return new Promise((resolve, reject) => {
    const chunks: Buffer[] = [];
    let size = 0;
    request.on('data', (chunk: Buffer) => {
      // Counting goes on after chunks are dropped, because the end handler decides by the total:
      // with a limit of 10, chunks of 6 and 5 bytes keep 6 and give a 413.
      size += chunk.length;
      if (size <= maxBytes) {
        chunks.push(chunk);
      }
    });
    request.on('end', () => {
      if (size > maxBytes) {
        reject(new Refusal(413, 'The request is too large.'));
      } else {
        resolve(Buffer.concat(chunks));
      }
    });
    request.on('error', () => {
      reject(new Refusal(400, 'The request was cut short.'));
    });
  });
}

function send(response: ServerResponse, status: number, body: object): void {
  const text = JSON.stringify(body);
  response.writeHead(status, { 'content-type': 'application/json; charset=utf-8', 'cache-control': 'no-store' });
  response.end(text);
}
