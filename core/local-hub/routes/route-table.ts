import type { AnswerInParts } from '#common/bridge/answer-in-parts';
import {
  MASTER_ROUTES,
  PRODUCT_ROUTES,
  PURCHASE_ROUTES,
  SHOP_PROFILE_ROUTES,
  SUPPLIER_ROUTES,
} from './catalogue-routes.ts';
import { EMPLOYEE_ROUTES } from './employee-routes.ts';
import { EXPENSE_ROUTES } from './expense-routes.ts';
import { INVENTORY_ROUTES } from './inventory-routes.ts';
import { LABEL_ROUTES } from './label-routes.ts';
import type { MemberReader } from './member-readers.ts';
import type { RouteAction } from './route-action.ts';
import { POS_ROUTES, SALES_ROUTES } from './till-routes.ts';

/**
 * Every operation on the shop's working database, by area and action. A computer that holds the database runs an
 * entry itself. An Additional System posts its body to "/local/<area>/<action>", where the Main / Host runs it.
 */
const ROUTES = {
  pos: POS_ROUTES,
  sales: SALES_ROUTES,
  products: PRODUCT_ROUTES,
  masters: MASTER_ROUTES,
  suppliers: SUPPLIER_ROUTES,
  purchases: PURCHASE_ROUTES,
  employees: EMPLOYEE_ROUTES,
  expenses: EXPENSE_ROUTES,
  inventory: INVENTORY_ROUTES,
  barcode: LABEL_ROUTES,
  'shop-profile': SHOP_PROFILE_ROUTES,
};

type Routes = typeof ROUTES;

export type RouteArea = keyof Routes;
export type ActionOf<Area extends RouteArea> = keyof Routes[Area] & string;

export type BodyOf<Area extends RouteArea, Action extends ActionOf<Area>> = Routes[Area][Action] extends {
  run: (body: infer Body) => unknown;
}
  ? Body
  : never;

export type AnswerOf<Area extends RouteArea, Action extends ActionOf<Area>> = Routes[Area][Action] extends {
  run: (body: never) => infer Answer;
}
  ? OrWhole<Awaited<Answer>>
  : never;

/** A Main / Host of an older build sends whole what this one sends in parts. */
type OrWhole<Answer> = Answer extends AnswerInParts<infer Value> ? Answer | Value : Answer;

/** An entry that was looked up by name, so that its body and answer are not known. */
export type AnyAction = Omit<RouteAction<never, unknown>, 'reads'> & { reads?: Partial<Record<string, MemberReader>> };

const ACTIONS_BY_PATH = new Map(
  Object.entries(ROUTES).flatMap(([area, actions]) =>
    Object.entries<AnyAction>(actions).map(([name, action]) => [routePath(area, name), action] as const),
  ),
);

export function routePath(area: string, action: string): string {
  return `/local/${area}/${action}`;
}

export function findAction(path: string): AnyAction | undefined {
  return ACTIONS_BY_PATH.get(path);
}
