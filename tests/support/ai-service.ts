/*
 * Runs a small HTTP server that answers with prepared replies and records what it was asked. A
 * test starts it, queues replies with willReply, lets the code under test call it, and then reads
 * the recorded requests. The functions below the class build those replies, from a whole bill down
 * to a bare error.
 */
import { once } from 'node:events';
import { createServer, type IncomingMessage, type ServerResponse } from 'node:http';
import { text } from 'node:stream/consumers';
import type { AiBillExtraction, AiBillLine } from '#common/purchases/ai-bill';

interface AiRequest {
  path: string | undefined;
  authorization: string | undefined;
  body: { model: string; input: { role: string; content: Record<string, string>[] }[]; text: unknown };
}

interface AiReply {
  status: number;
  body: unknown;
}

type BillOptions = Partial<Omit<AiBillExtraction, 'lines' | 'usedModel'>> & { lines: Partial<AiBillLine>[] };

/** Stands in for the AI service on loopback. Point `OPENAI_BASE_URL` at the address that `start` answers. */
export class StubAiService {
  readonly requests: AiRequest[] = [];
  private replies: AiReply[] = [];
  private readonly server = createServer((request, response) => void this.serve(request, response));

  async start(): Promise<string> {
    // Port 0 lets the system choose a free port, which is known only once the server listens.
    await once(this.server.listen(0, '127.0.0.1'), 'listening');
    const address = this.server.address();
    if (address === null || typeof address === 'string') {
      throw new Error('The stub AI service has no port.');
    }
    return `http://127.0.0.1:${address.port}`;
  }

  async stop(): Promise<void> {
    this.server.close();
    // Connections still open would hold back the 'close' event that the next line waits for.
    this.server.closeAllConnections();
    await once(this.server, 'close');
  }

  /** One reply for each request to come, in order. A request beyond them fails. */
  willReply(...replies: AiReply[]): void {
    // Replaces the queue and does not add to it, so replies left over from an earlier call are
    // dropped.
    this.replies = replies;
  }

  private async serve(request: IncomingMessage, response: ServerResponse): Promise<void> {
    const body: AiRequest['body'] = JSON.parse(await text(request));
    this.requests.push({ path: request.url, authorization: request.headers.authorization, body });
    // The request is recorded before a reply is chosen, so one that gets the fallback 500 can
    // still be inspected.
    const reply = this.replies.shift() ?? failureReply(500, 'No reply was prepared.');
    response.writeHead(reply.status, { 'Content-Type': 'application/json' }).end(JSON.stringify(reply.body));
  }
}

export function billReply({ lines, ...header }: BillOptions): AiReply {
  const bill = { supplierName: '', invoiceNumber: '', purchaseDate: '', ...header, lines: lines.map(toBillLine) };
  return outputReply(JSON.stringify(bill));
}

export function outputReply(outputText: string): AiReply {
  // The bill travels as JSON text inside a message. A reasoning item stands before that message,
  // so a reader that simply takes the first output item finds no text.
  const message = { type: 'message', content: [{ type: 'output_text', text: outputText }] };
  return { status: 200, body: { output: [{ type: 'reasoning' }, message] } };
}

export function failureReply(status: number, message: string): AiReply {
  return { status, body: { error: { message } } };
}

function toBillLine(line: Partial<AiBillLine>, index: number): AiBillLine {
  // These two are read first because the total depends on them: a quantity of 3 at the default
  // price gives 300. The final spread lets a total given by the test win, which allows a bill that
  // does not add up.
  const { quantity = 1, purchasePrice = 100 } = line;
  return {
    sl: index + 1,
    description: `Item ${index + 1}`,
    suggestedProductName: '',
    modelNames: [],
    colorNames: [],
    sizeNames: [],
    quantity,
    purchasePrice,
    total: quantity * purchasePrice,
    confidence: 0.9,
    page: 1,
    ...line,
  };
}
