import { randomBytes } from 'node:crypto';
import { existsSync, mkdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { searchable } from '../../src/lib/entity';

export type Shelf = 'img' | 'files' | 'support';

export const largestUpload = 10_000_000;

const isSafeName = (name: string) => /^[a-z0-9][\w-]*\.[a-z0-9]+$/i.test(name);

/** The content of images and files, under names of its own making. */
export class FileStore {
  private readonly inMemory = new Map<string, Buffer>();

  constructor(private readonly folder?: string) {}

  /** Answers the name. Pictures are fetched without a session, so that name is all that keeps strangers out. */
  put(shelf: Shelf, content: Buffer, title: string, extension: string) {
    const words =
      searchable(title)
        .replace(/\.[^.]*$/, '')
        .match(/[a-z0-9]+/g) ?? [];
    const name = `${[words.join('-').slice(0, 60) || 'file', randomBytes(12).toString('hex')].join('-')}.${extension}`;
    if (!isSafeName(name)) throw new Error(`"${extension}" is no extension`);
    if (this.folder) {
      mkdirSync(join(this.folder, shelf), { recursive: true });
      try {
        writeFileSync(join(this.folder, shelf, name), content);
      } catch (problem) {
        this.remove(shelf, name); // On a full disk half of it would take the last room, and nobody could save anything.
        throw problem;
      }
    } else {
      this.inMemory.set(`${shelf}/${name}`, content);
    }
    return name;
  }

  get(shelf: Shelf, name: string) {
    if (!this.folder || !isSafeName(name)) return this.inMemory.get(`${shelf}/${name}`);
    const file = join(this.folder, shelf, name);
    return existsSync(file) ? readFileSync(file) : undefined;
  }

  remove(shelf: Shelf, name: string) {
    if (this.folder && isSafeName(name)) rmSync(join(this.folder, shelf, name), { force: true });
    this.inMemory.delete(`${shelf}/${name}`);
  }
}
