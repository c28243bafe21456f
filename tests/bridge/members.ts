import type { DesktopBridge } from '#common/bridge/desktop-bridge';

export interface Member {
  /** As the screens write it: "pos.createBill". */
  name: string;
  call(...args: unknown[]): Promise<unknown>;
}

const NOT_REQUESTS = ['database.onRestoreProgress', 'pos.onSalesEvent', 'logs.write'];

/** Every member of the page object that sends a request, stripped of its types. */
export function requestMembers(bridge: DesktopBridge): Member[] {
  return Object.entries(bridge)
    .flatMap(([group, members]) =>
      Object.entries<Member['call']>(Object(members)).map(([member, call]) => ({ name: `${group}.${member}`, call })),
    )
    .filter(({ name }) => !NOT_REQUESTS.includes(name));
}
