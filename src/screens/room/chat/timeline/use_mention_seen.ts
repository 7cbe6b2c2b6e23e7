import { autorun, observable, runInAction } from 'mobx';
import { type RefCallback, useCallback } from 'react';
import { PUBLIC_ROOM } from '../../../../model/conversations';
import type { PrivateMessage, PublicMessage } from '../../../../model/lines';
import { isUnseenMention, markMentionSeen } from '../../../../session/chat/mentions';
import { Scope } from '../../../../session/scope';
import { conversationOnScreen, hasNewestLines } from '../../../../session/visible_conversation';

/** A message that only scrolls past doesn't count as seen. */
const MIN_VISIBLE_MS = 500;

/**
 * Fractions of the message's height at which the observer reports. The small ones are for messages
 * taller than the view, of which a small part already fills half of it.
 */
const VISIBLE_FRACTIONS = [1 / 16, 1 / 8, 1 / 4, 1 / 2];

/**
 * A ref for the element of a message. If the message mentions the user, it is marked as seen once it
 * has been on screen.
 */
export function useMentionSeen(line: PublicMessage | PrivateMessage): RefCallback<HTMLElement> {
  return useCallback(
    (element: HTMLElement) => {
      if ('conversationId' in line || !isUnseenMention(line)) return;
      const scope = new Scope();
      const trackVisibility = scope.createHoldTimer(() => markMentionSeen(line));
      const isOnScreen = observable.box(false);
      const visibilityObserver = new IntersectionObserver(
        (changes) => runInAction(() => isOnScreen.set(isInView(changes.at(-1)!))),
        { root: element.closest('[role=log]'), threshold: VISIBLE_FRACTIONS },
      );
      visibilityObserver.observe(element);
      scope.addCleanup(() => visibilityObserver.disconnect());
      const isSeen = () =>
        isOnScreen.get() && hasNewestLines() && conversationOnScreen() === PUBLIC_ROOM;
      scope.addCleanup(autorun(() => trackVisibility(isSeen(), MIN_VISIBLE_MS)));
      return () => scope.end();
    },
    [line],
  );
}

/**
 * Whether half of the message is in view, or enough of it to fill half of the view: on a small phone,
 * a long message is taller than the chat.
 */
function isInView(line: IntersectionObserverEntry): boolean {
  const { isIntersecting, intersectionRect: inView, boundingClientRect: whole, rootBounds } = line;
  const visibleAtMost = Math.min(whole.height, rootBounds?.height ?? whole.height);
  return isIntersecting && inView.height >= visibleAtMost / 2;
}
