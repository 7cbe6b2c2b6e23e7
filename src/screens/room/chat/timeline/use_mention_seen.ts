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
 * The visible fractions of the message's height at which the observer is notified. The small
 * fractions are for messages taller than the view: a small part of them already fills half the view.
 */
const VISIBLE_FRACTIONS = [1 / 16, 1 / 8, 1 / 4, 1 / 2];

/**
 * A ref for a message's element. If the message mentions the user, it is marked as seen once it has
 * been on screen for long enough.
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
 * Whether half of the message is in view, or enough of it to fill half of the view. A long message
 * can be taller than the chat on a small phone.
 */
function isInView(line: IntersectionObserverEntry): boolean {
  const { isIntersecting, intersectionRect: inView, boundingClientRect: whole, rootBounds } = line;
  const visibleAtMost = Math.min(whole.height, rootBounds?.height ?? whole.height);
  return isIntersecting && inView.height >= visibleAtMost / 2;
}
