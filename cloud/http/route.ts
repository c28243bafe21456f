import type { z } from 'zod';
import type { CloudDatabase } from '../database.ts';
import type { Device } from '../devices.ts';
import { Refusal } from '../refusal.ts';

const DEFAULT_MAX_BODY_BYTES = 256 * 1024;

export interface Caller {
  database: CloudDatabase;
  /** The computer that the bearer token names. */
  device: Device;
  /** The service runs inside the application. */
  embedded: boolean;
}

export interface Route {
  maxBodyBytes: number;
  /** The members of the answer, which the server puts beside `success`. */
  answer(caller: Caller, body: unknown): object;
}

/** A path whose handler only ever sees a body of the given shape. */
export function route<Body>(
  shape: z.ZodType<Body>,
  handle: (caller: Caller, body: Body) => object,
  maxBodyBytes = DEFAULT_MAX_BODY_BYTES,
): Route {
  return {
    maxBodyBytes,
    answer(caller, body) {
      const parsed = shape.safeParse(body);
      if (!parsed.success) {
        throw new Refusal(400, describeFault(parsed.error));
      }
      return handle(caller, parsed.data);
    },
  };
}

/** Says where the body is wrong without repeating its values, one of which may be a PIN. */
function describeFault(error: z.ZodError): string {
  const [issue] = error.issues;
  if (issue?.code === 'custom') {
    return issue.message;
  }
  const field = issue?.path.join('.');
  return field ? `The request's "${field}" is missing or invalid.` : 'The request must be a JSON object.';
}
