import fs from 'node:fs/promises';
import path from 'node:path';
import { shippedFile } from '#core/platform/platform';

const CONTENT_TYPES: Record<string, string> = {
  '.css': 'text/css; charset=utf-8',
  '.html': 'text/html; charset=utf-8',
  '.js': 'text/javascript; charset=utf-8',
  '.png': 'image/png',
  '.svg': 'image/svg+xml',
  '.woff': 'font/woff',
  '.woff2': 'font/woff2',
};

/** The screens run their own scripts only and load nothing from the network. Angular writes its styles inline. */
const CONTENT_SECURITY_POLICY = [
  "default-src 'self'",
  "style-src 'self' 'unsafe-inline'",
  "img-src 'self' data: blob:",
  "worker-src 'self' blob:",
  "object-src 'none'",
  "base-uri 'self'",
  "form-action 'none'",
  "frame-ancestors 'none'",
].join('; ');

export interface ScreenFile {
  headers: Record<string, string>;
  body: Buffer<ArrayBuffer>;
}

/** The built file that a URL's path names. Null for one that is missing or lies outside the screens' folder. */
export async function readScreenFile(urlPath: string): Promise<ScreenFile | null> {
  const folder = shippedFile('dist/screens');
  try {
    const filePath = path.join(folder, urlPath === '/' ? 'index.html' : decodeURIComponent(urlPath));
    if (!filePath.startsWith(folder + path.sep)) {
      return null;
    }
    const headers = {
      'content-type': CONTENT_TYPES[path.extname(filePath)] ?? 'application/octet-stream',
      'content-security-policy': CONTENT_SECURITY_POLICY,
      'x-content-type-options': 'nosniff',
      'cache-control': 'no-cache',
    };
    return { headers, body: await fs.readFile(filePath) };
  } catch {
    return null;
  }
}

/** Every built file by its URL's path. */
export async function readScreenFiles(): Promise<Map<string, ScreenFile>> {
  const names = await fs.readdir(shippedFile('dist/screens'), { recursive: true });
  const files = new Map<string, ScreenFile>();
  const read = async (urlPath: string) => {
    const file = await readScreenFile(urlPath);
    if (file) {
      files.set(urlPath, file);
    }
  };
  await Promise.all(names.map((name) => read(`/${name.replaceAll(path.sep, '/')}`)));
  return files;
}
