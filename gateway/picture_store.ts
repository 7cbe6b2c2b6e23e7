import { randomUUID } from 'node:crypto';
import { existsSync, mkdirSync, readdirSync, rm, rmSync, statSync } from 'node:fs';
import { join } from 'node:path';
import Database from 'better-sqlite3';

const INDEX = 'index.sqlite';
const ABANDONED_AFTER_MS = 3_600_000;

export interface StoredPicture {
  path: string;
  type: string;
  fetchedAt: number;
}

interface Row {
  file: string;
  type: string;
  fetchedAt: number;
}

/** Pictures as files in one folder, with an index that knows which was used last. */
export class PictureStore {
  private index: Database.Database;

  constructor(
    private readonly directory: string,
    private readonly maxBytes: number,
  ) {
    try {
      this.index = this.open();
      this.removeAbandoned();
    } catch (error) {
      if (!isDamage(error)) throw error;
      this.index = this.startAgain();
    }
  }

  /** Where a new picture is written before it is added. */
  newPath(): string {
    return join(this.directory, randomUUID());
  }

  find(url: string): StoredPicture | undefined {
    return this.query((index) => {
      const row = index
        .prepare<[string], Row>(
          `UPDATE pictures SET used = (SELECT max(used) + 1 FROM pictures) WHERE url = ?
           RETURNING file, type, fetchedAt`,
        )
        .get(url);
      const path = row && join(this.directory, row.file);
      return path && existsSync(path)
        ? { path, type: row.type, fetchedAt: row.fetchedAt }
        : undefined;
    });
  }

  add(url: string, { path, type, fetchedAt }: StoredPicture): void {
    const bytes = statSync(path).size;
    const file = path.slice(this.directory.length + 1);
    const dropped = this.query((index) =>
      index.transaction(() => {
        const replaced = index
          .prepare<[string], Row>('DELETE FROM pictures WHERE url = ? RETURNING file')
          .all(url);
        index
          .prepare(
            `INSERT INTO pictures (url, file, type, bytes, fetchedAt, used)
             VALUES (?, ?, ?, ?, ?, (SELECT ifnull(max(used), 0) + 1 FROM pictures))`,
          )
          .run(url, file, type, bytes, fetchedAt);
        // From the last used backwards, what no longer fits goes; the new picture always stays.
        const evicted = index
          .prepare<[number, string], Row>(
            `DELETE FROM pictures WHERE url IN (
               SELECT url FROM (SELECT url, sum(bytes) OVER (ORDER BY used DESC) AS total FROM pictures)
               WHERE total > ?
             ) AND url <> ? RETURNING file`,
          )
          .all(this.maxBytes, url);
        return [...replaced, ...evicted];
      })(),
    );
    for (const old of dropped) rm(join(this.directory, old.file), () => {});
  }

  close(): void {
    this.index.close();
  }

  private query<T>(ask: (index: Database.Database) => T): T {
    try {
      return ask(this.index);
    } catch (error) {
      if (!isDamage(error)) throw error;
      this.index.close();
      this.index = this.startAgain();
      return ask(this.index);
    }
  }

  private open(): Database.Database {
    mkdirSync(this.directory, { recursive: true });
    const index = new Database(join(this.directory, INDEX));
    try {
      index.pragma('journal_mode = WAL');
      index.pragma('synchronous = OFF');
      index.exec(
        `CREATE TABLE IF NOT EXISTS pictures (
           url TEXT PRIMARY KEY, file TEXT, type TEXT, bytes INTEGER, fetchedAt INTEGER, used INTEGER
         );
         CREATE INDEX IF NOT EXISTS pictures_used ON pictures (used);`,
      );
      return index;
    } catch (error) {
      index.close();
      throw error;
    }
  }

  /** A damaged index is only lost time: the pictures can be fetched again. */
  private startAgain(): Database.Database {
    for (const name of readdirSync(this.directory)) {
      if (name.startsWith(INDEX)) rmSync(join(this.directory, name), { force: true });
    }
    return this.open();
  }

  /** Removes files that the index doesn't know, left by a gateway that ended while writing them. */
  private removeAbandoned(): void {
    const known = new Set(
      this.index.prepare<[], string>('SELECT file FROM pictures').pluck().all(),
    );
    for (const name of readdirSync(this.directory)) {
      if (name.startsWith(INDEX) || known.has(name)) continue;
      const path = join(this.directory, name);
      const age = Date.now() - (statSync(path, { throwIfNoEntry: false })?.mtimeMs ?? 0);
      if (age > ABANDONED_AFTER_MS) rmSync(path, { force: true });
    }
  }
}

function isDamage(error: unknown): boolean {
  const { code = '' } = error as { code?: string };
  return code.startsWith('SQLITE_CORRUPT') || code.startsWith('SQLITE_NOTADB');
}
