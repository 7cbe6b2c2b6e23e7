/**
 * Serial numbers of the hardware. Desktop clients send them to the servers, but web pages can't read
 * them.
 */
export const hardwareIds = {
  boardId: '',
  biosId: '',
  processorId: '',
  diskId: '',
  systemId: '',
} as const;
