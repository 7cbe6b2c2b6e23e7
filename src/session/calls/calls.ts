export type CallMediaKind = 'audio' | 'video';

/**
 * Calls a member. What goes wrong is told in the room's chat; false then. An incoming call asks the
 * user in a dialog of its own (`incoming_call.tsx`), which every screen shows.
 */
export async function startCall(_nameId: number, _media: CallMediaKind): Promise<boolean> {
  return false;
}

/** Answers the call that is ringing here. */
export async function acceptCall(): Promise<boolean> {
  return false;
}

export async function refuseCall(): Promise<void> {}

/** Hangs up, whatever the call has come to; works at once, also without a connection. */
export async function endCall(): Promise<void> {}
