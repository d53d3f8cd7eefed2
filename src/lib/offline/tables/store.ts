import type { Value } from '../../../platform/database';
import type { Table } from './layout';
import { Overlay } from './overlay';
import { makeTables, registry } from './schema';

/** All that can be asked of a database of the device. Between two operations everything may die. */
export class Store extends Overlay {
  /** Comes before all that speaks of records. The tables are given in the order in which their changes are sent. */
  prepare(tables: readonly Table[]) {
    makeTables(this.database, tables);
    this.tables = tables;
  }

  /** Leaves nothing of whoever the tables belonged to; or nothing but the work that they have not sent, for when they come back. */
  empty({ keepsUnsent = false } = {}) {
    const { database } = this;
    database.forGood(() => {
      const tables = database.rows(`SELECT name FROM sqlite_master WHERE name IN (SELECT table_name FROM ${registry})`);
      for (const { name } of tables) database.rows(`DELETE FROM ${name} WHERE dirty = 0 OR NOT ?`, Number(keepsUnsent));
      database.rows(`DELETE FROM device WHERE name LIKE 'last_sync %' OR name LIKE 'text %'`);
      if (!keepsUnsent) database.rows(`DELETE FROM device WHERE name NOT LIKE 'layout %' AND name NOT LIKE 'model_version %'`);
    });
  }

  /** For upgrades, the log and imports. */
  runSql(sql: string, ...values: Value[]) {
    return this.database.rows(sql, ...values);
  }
  rollBack() {
    this.database.rollBack();
  }

  export() {
    return this.database.export();
  }
}
