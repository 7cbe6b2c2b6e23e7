import { createContext, useContext } from 'react';
import type { RoomChatCtrl } from './room_chat_ctrl';

export const RoomContext = createContext<RoomChatCtrl | null>(null);

/** The controller of the room whose screen the component is on. */
export function useRoom(): RoomChatCtrl {
  const ctrl = useContext(RoomContext);
  if (!ctrl) throw new Error('There is no room around this component.');
  return ctrl;
}
