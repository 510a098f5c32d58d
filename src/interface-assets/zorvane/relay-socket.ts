import { io } from 'socket.io-client';

export interface RelaySocket {
  emit(event: string, payload: unknown): void;
  /** No handler hears of it. */
  close(): void;
}

/** It connects again by itself, unless the server has ended the connection on purpose. */
export function openRelaySocket(
  address: string,
  handlers: Record<string, (payload: unknown) => void>,
): RelaySocket {
  const socket = io(address, {
    transports: ['websocket', 'polling'],
    // Without it, the second transport is never tried.
    tryAllTransports: true,
    secure: true,
    // Each asset is a device of its own to the relay.
    forceNew: true,
  });
  for (const [event, handler] of Object.entries(handlers)) {
    socket.on(event, handler);
  }
  return {
    emit: (event, payload) => {
      socket.emit(event, payload);
    },
    close: () => {
      socket.off().disconnect();
    },
  };
}
