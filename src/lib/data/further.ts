import type { Row } from '../entity';
import { classOf } from './classes';
import type { AnyList } from './list';
import type { AnyPagedList } from './paged-list';
import { rowsOf } from './refused';

/** Brings the records that follow the last one of a list from the server onto the device. */
export async function fetchFurther({ entity, query, queryParams, models }: AnyPagedList, limit: number) {
  const { sort, direction = 'ASC', where, params } = query;
  const isDate = sort && (entity.fields[sort]?.kind ?? 'datetime').startsWith('date');
  const batch: AnyList = Object.assign(new (classOf(entity.name, 'Collection'))(), { remote: true, queryParams });
  return batch.fetch({
    ...query,
    where: { ...where, ...(sort && { [sort]: models.at(-1)?.attributes[sort] }) },
    params: { ...params, limit, date_flag: isDate ? { ASC: 'greater', DESC: 'less' }[direction] : undefined },
  });
}

/** So many records are asked for at once where several pages are read together. Some servers refuse more. */
const mostAtOnce = 100;

/** All pages up to this one as one answer. A server that gives fewer records at a time than it is asked for is asked for the others. */
export async function pagesUpTo(lastPage: number, pageSize: number, ask: (page: number, size: number) => Promise<Row>): Promise<Row> {
  const wanted = lastPage * pageSize;
  const items: Row[] = [];
  let size = Math.min(wanted, mostAtOnce);
  for (let page = 1; ; page++) {
    const answer = await ask(page, size);
    const rows = rowsOf(answer.items ?? answer);
    items.push(...rows);
    const total = rows.length ? Number(answer.state?.total ?? items.length) : items.length;
    if (items.length >= Math.min(wanted, total)) return { state: { total, page: Math.ceil(items.length / pageSize) }, items };
    if (page === 1) size = rows.length;
  }
}
