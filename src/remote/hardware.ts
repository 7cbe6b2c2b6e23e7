/** Serial numbers of the hardware, which servers know from desktop clients. Web pages can't read them. */
export const hardwareIds = {
  boardId: '',
  biosId: '',
  processorId: '',
  diskId: '',
  systemId: '',
} as const;
