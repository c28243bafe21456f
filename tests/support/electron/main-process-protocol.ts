/**
 * Carries requests to the main process and its answers back; a dialog keeps one id both ways, so
 * the path returned matches its title.
 */
export type ToMain =
  | { type: 'invoke' | 'send'; channel: string; args: unknown[] }
  | { type: 'load'; path: string }
  | { type: 'dialog'; id: number; path: string };

export type FromMain =
  | { type: 'window' }
  | { type: 'answer'; id: number; value?: unknown; failure?: string }
  | { type: 'push'; channel: string; args: unknown[] }
  | { type: 'dialog'; id: number; title: string };

export interface LoadedFile {
  status: number;
  headers: Record<string, string>;
  body: Buffer;
}
