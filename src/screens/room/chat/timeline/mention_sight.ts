import { autorun, observable, runInAction } from 'mobx';
import { type RefCallback, useCallback } from 'react';
import { PUBLIC_ROOM } from '../../../../model/conversations';
import type { PrivateMessage, PublicMessage } from '../../../../model/lines';
import { isUnseenMention, noteSeenMention } from '../../../../session/chat/mentions';
import { conversationInFront, hasNewestLines } from '../../../../session/in_sight';
import { Scope } from '../../../../session/scope';

/** What only glides past is not seen. */
const GLANCE_MS = 500;

/** For the element of a message: one that calls the user by name is seen once they have had it before their eyes. */
export function useMentionSight(line: PublicMessage | PrivateMessage): RefCallback<HTMLElement> {
  return useCallback(
    (element: HTMLElement) => {
      if ('conversationId' in line || !isUnseenMention(line)) return;
      const scope = new Scope();
      const noteSight = scope.whenLasting(() => noteSeenMention(line));
      const isOnScreen = observable.box(false);
      const sight = new IntersectionObserver(
        (changes) => runInAction(() => isOnScreen.set(changes.at(-1)!.intersectionRatio >= 0.5)),
        { threshold: 0.5 },
      );
      sight.observe(element);
      scope.own(() => sight.disconnect());
      const isSeen = () =>
        isOnScreen.get() && hasNewestLines() && conversationInFront() === PUBLIC_ROOM;
      scope.own(autorun(() => noteSight(isSeen(), GLANCE_MS)));
      return () => scope.end();
    },
    [line],
  );
}
