import { classOf } from './classes';
import type { AnyList } from './list';
import type { AnyPagedList } from './paged-list';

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
