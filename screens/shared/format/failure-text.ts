import { messageOf, withoutTransportPrefix } from '#common/failure-text';
import { CHANGED_ELSEWHERE, DELETED_ELSEWHERE, isConflict, isGone } from '../state/record-conflict';

/** The sentence to show for a caught failure: the core's own, or the fallback when it has none. */
export function failureText(failure: unknown, fallback: string): string {
  if (isConflict(failure)) {
    return CHANGED_ELSEWHERE;
  }
  if (isGone(failure)) {
    return DELETED_ELSEWHERE;
  }
  const hasText = failure instanceof Error || typeof failure === 'string';
  return (hasText && withoutTransportPrefix(messageOf(failure))) || fallback;
}
