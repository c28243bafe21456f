/*
 * Carries sync requests to the cloud over HTTP and turns the answers into checked values or a
 * `BusinessCloudError` that tells temporary trouble from lasting trouble. Requests go through
 * `post`, which reads the credential, sends the body and unwraps the answer; `read` then checks
 * the shape where the content matters. The one state that changes is the cursor of the last
 * successful pull.
 */
import { z } from 'zod';
import { isRecord, parseJson } from '#common/plain-values';
import { PULL_PAGE_SIZE, type PushAnswer, SYNC_PATHS } from '#common/sync/sync-exchange';
import type { CloudConnectionResult } from '#common/sync/sync-status';
import { log } from '#core/logging/log';
import { type CloudAnswer, cloudUrl, postToCloud, refusalMessage } from '#core/platform/cloud-request';
import {
  type BusinessCloudAdapter,
  BusinessCloudError,
  type CloudInspection,
  NO_CLOUD_CONFIGURATION,
  type PullPage,
  PushTooLargeError,
} from './business-cloud-adapter.ts';
import type { OutboxEntry } from './sync-outbox-service.ts';

const TIMEOUT_MS = 15_000;
const TOO_LARGE = 413;
const TOO_MANY_REQUESTS = 429;

interface CloudConfiguration {
  cloudConfigId: string;
  configVersion: number;
  projectId?: string | undefined;
  environment?: string | undefined;
}

/**
 * An answer without `acknowledgedIds` counts as acknowledging nothing.
 */
const pushAnswerShape = z.object({
  acknowledgedIds: z.array(z.string()).default([]),
  rejected: z.array(z.object({ id: z.string(), code: z.string(), message: z.string() })).nullish(),
});

/**
 * One change that lacks a required field makes the whole page fail, so no part of it reaches the
 * caller.
 */
const changeShape = z.object({
  eventId: z.string(),
  source: z.string(),
  entityType: z.string(),
  entityId: z.string(),
  operation: z.string().optional(),
  version: z.number(),
  payload: z.object({
    table: z.string().nullish(),
    data: z.custom<Record<string, unknown>>(isRecord).nullish(),
    deleted: z.unknown().optional(),
  }),
});

const pullAnswerShape = z.object({
  changes: z.array(changeShape).nullish(),
  nextCursor: z.string().nullish(),
  cursor: z.string().nullish(),
  hasMore: z.boolean().nullish(),
});

/**
 * The probe just counts, so the changes themselves are not checked.
 */
const probeAnswerShape = z.object({ changes: z.array(z.unknown()).nullish() });

/** Speaks to the shop's cloud service, which knows the shop from the device credential alone. */
export class HostedBusinessCloudAdapter implements BusinessCloudAdapter {
  /** When undefined, it is looked up for each request, because an embedded service may end. */
  private readonly baseUrl: string | undefined;
  /**
   * Called for each request, so a credential that changes is used from the next request on.
   */
  private readonly readCredential: () => string | null;
  private readonly projectId: string;
  private cursor: string | null = null;

  constructor(baseUrl: string | undefined, readCredential: () => string | null, configuration?: CloudConfiguration) {
    if (configuration) {
      const { cloudConfigId, configVersion, projectId, environment } = configuration;
      // A configuration may be left out, but one that is given must be complete, with a whole
      // version from 1 up: 0 and 1.5 are refused.
      if (!cloudConfigId || !projectId || !Number.isInteger(configVersion) || configVersion < 1) {
        throw new BusinessCloudError(NO_CLOUD_CONFIGURATION, false);
      }
      log.info('[BusinessCloud] Configuration loaded', { environment, projectId, configVersion });
    }
    this.baseUrl = baseUrl;
    this.readCredential = readCredential;
    this.projectId = configuration?.projectId ?? 'Unknown';
  }

  async pushChanges(entries: OutboxEntry[]): Promise<PushAnswer> {
    log.info('[BusinessCloud] Push request', { projectId: this.projectId, count: entries.length });
    return read(pushAnswerShape, await this.post(SYNC_PATHS.push, { changes: entries.map(toPushItem) }));
  }

  async pullChanges(cursor: string | null): Promise<PullPage> {
    log.info('[BusinessCloud] Pull request', { projectId: this.projectId, cursor });
    const answer = read(pullAnswerShape, await this.post(SYNC_PATHS.pull, { cursor, limit: PULL_PAGE_SIZE }));
    const changes = answer.changes ?? [];
    this.cursor = answer.nextCursor ?? answer.cursor ?? null;
    // The service's own word wins, even when it is false. Without it, a full page means more,
    // provided the cursor moved; a cursor that stands still would have the same page fetched over
    // and over.
    const hasMore = answer.hasMore ?? (changes.length === PULL_PAGE_SIZE && this.cursor !== cursor);
    return { changes, cursor: this.cursor, hasMore };
  }

  async inspectCloudData(): Promise<CloudInspection> {
    // Asks for a single change from the start, so the count is a sample and not a total. The
    // stored cursor is left alone.
    const answer = read(probeAnswerShape, await this.post(SYNC_PATHS.pull, { cursor: null, limit: 1 }));
    const sampleCount = answer.changes?.length ?? 0;
    return { hasData: sampleCount > 0, sampleCount };
  }

  async acknowledge(eventIds: string[]): Promise<void> {
    // The content is not looked at: a successful status is enough.
    await this.post(SYNC_PATHS.acknowledge, { eventIds });
  }

  async emptyBusinessCopy(): Promise<void> {
    // Needs a JSON object in the answer, so a successful status with an HTML page still fails.
    read(z.object({}), await this.post(SYNC_PATHS.empty, {}));
  }

  async testConnection(): Promise<CloudConnectionResult> {
    // A failed connection shows as a thrown error, not as `connected: false`.
    await this.inspectCloudData();
    const { projectId } = this;
    return { connected: true, projectId, message: `Business cloud connection verified for ${projectId}.` };
  }

  getCursor(): string | null {
    return this.cursor;
  }

  /** The content of a successful answer; undefined when it is not JSON. */
  private async post(path: string, request: object): Promise<unknown> {
    const credential = this.readCredential();
    if (!credential) {
      throw new BusinessCloudError('The encrypted device token is unavailable.', false);
    }
    const url = cloudUrl(path, this.baseUrl);
    const answer = await postToCloud({ url, credential, body: request, timeoutMs: TIMEOUT_MS }).catch(
      (failure: unknown) => {
        throw temporarilyUnavailable(failure);
      },
    );
    // Parsed before the status is checked, because a refusal takes its message from the body.
    const body = parseJson(answer.text);
    if (!answer.ok) {
      throw refusal(answer, body);
    }
    // Accepts content with or without a wrapper: `{ data: { changes: [] } }` and `{ changes: [] }`
    // give the same result.
    return isRecord(body) ? (body['data'] ?? body) : body;
  }
}

function toPushItem(entry: OutboxEntry) {
  const { id, entityType, entityId, operation, version, originDeviceId, createdAt } = entry;
  // Throws on text that is not JSON, which stops the whole batch before anything is sent.
  const payload: unknown = JSON.parse(entry.payloadJson);
  return { id, entityType, entityId, operation, payload, version, originDeviceId, createdAt };
}

/** A proxy's page or a wrong address must not pass for an empty cloud. */
function read<Answer>(shape: z.ZodType<Answer>, content: unknown): Answer {
  const parsed = shape.safeParse(content);
  if (!parsed.success) {
    throw temporarilyUnavailable(parsed.error);
  }
  return parsed.data;
}

function refusal({ status }: CloudAnswer, body: unknown): BusinessCloudError {
  const message = refusalMessage(body) || `Business cloud sync failed (${status}).`;
  if (status === TOO_LARGE) {
    return new PushTooLargeError(message);
  }
  // Statuses 503 and 429 count as temporary, while 401 does not.
  return new BusinessCloudError(message, status >= 500 || status === TOO_MANY_REQUESTS);
}

function temporarilyUnavailable(cause: unknown): BusinessCloudError {
  return new BusinessCloudError('Business cloud is temporarily unavailable.', true, { cause });
}
