import type { SalesEventKind } from '../sales-events.ts';
import type { MemberReader } from './member-readers.ts';

/** One operation on the shop's working database. */
export interface RouteAction<Body, Answer> {
  run: (body: Body) => Answer;
  /** Published after a successful run, wherever it was asked for. */
  event?: SalesEventKind;
  /** How the Main / Host checks and converts the members of a routed body, in this order. */
  reads?: { [Member in keyof Body]?: MemberReader };
  /** Stands in for `run` when another computer asks. */
  runRouted?: (body: Body) => Answer;
  /** What the Main / Host starts after a routed run. After a local run that is the caller's business. */
  afterRouted?: 'BUSINESS_SYNC' | 'LOGIN_EXCHANGE';
}

export type NoBody = Record<string, never>;

export interface ById {
  id: string;
}

export function action<Answer, Body = NoBody>(
  run: (body: Body) => Answer,
  rules: NoInfer<Omit<RouteAction<Body, Answer>, 'run'>> = {},
): RouteAction<Body, Answer> {
  return { run, ...rules };
}

/** An operation whose one argument travels as the member `value`. */
export function valueAction<Value, Answer>(run: (value: Value) => Answer): RouteAction<{ value: Value }, Answer> {
  return { run: ({ value }) => run(value) };
}
