import { autorun, observable, runInAction } from 'mobx';
import { type RefCallback, useCallback } from 'react';
import { PUBLIC_ROOM } from '../../../../model/conversations';
import type { PrivateMessage, PublicMessage } from '../../../../model/lines';
import { isUnseenMention, noteSeenMention } from '../../../../session/chat/mentions';
import { Scope } from '../../../../session/scope';
import { conversationOnScreen, hasNewestLines } from '../../../../session/visible_conversation';

/** What only glides past is not seen. */
const MIN_VISIBLE_MS = 500;

/** Of a line's height: on its way into sight, one that is higher than the view passes one of them when it half fills it. */
const VISIBLE_FRACTIONS = [1 / 16, 1 / 8, 1 / 4, 1 / 2];

/** For the element of a message: one that calls the user by name is seen once they have had it before their eyes. */
export function useMentionSeen(line: PublicMessage | PrivateMessage): RefCallback<HTMLElement> {
  return useCallback(
    (element: HTMLElement) => {
      if ('conversationId' in line || !isUnseenMention(line)) return;
      const scope = new Scope();
      const trackVisibility = scope.whenLasting(() => noteSeenMention(line));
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

/** Half of it, or as much as fills half of the view: on a small phone a long text is higher than the chat. */
function isInView(line: IntersectionObserverEntry): boolean {
  const { isIntersecting, intersectionRect: inView, boundingClientRect: whole, rootBounds } = line;
  const visibleAtMost = Math.min(whole.height, rootBounds?.height ?? whole.height);
  return isIntersecting && inView.height >= visibleAtMost / 2;
}
