/** How far the connection has come. */
export enum NetState {
  stClosed = 0,
  stProxyConnecting = 1,
  stConnecting = 2,
  stAuthoriting = 3,
  stLogged = 4,
  stReconnect = 5,
}

/** The parts of the initial load, as bits of `recv_state`. */
export enum Load {
  valutas = 1,
  currencies = 2,
  positions = 4,
  totals = 8,
  categories = 16,
  categoryLinks = 32,
  complete = 63,
}

/** The object id of `eDisconnected`: the socket has closed, whoever closed it. */
export const CONNECT_ERR_CLOSED = 2;
