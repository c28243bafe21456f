import fs from 'node:fs';
import Sqlite from 'better-sqlite3';

/** Overwrites the first page of each table with zeros, as a failing disk would. Nothing may have the file open. */
export function zeroPagesOf(databasePath: string, ...tables: string[]): void {
  const database = new Sqlite(databasePath);
  const pageSize = Number(database.pragma('page_size', { simple: true }));
  const rootPage = database.prepare('SELECT rootpage FROM sqlite_master WHERE name = ?').pluck();
  const offsets = tables.map((table) => (Number(rootPage.get(table)) - 1) * pageSize);
  database.close();
  const content = fs.readFileSync(databasePath);
  offsets.forEach((offset) => content.fill(0, offset, offset + pageSize));
  fs.writeFileSync(databasePath, content);
}
