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

/** Why a connection closed; `eDisconnected` carries it as its object id. */
export const CONNECT_NO_ERR = 0;
export const CONNECT_ERR_HOST_NOT_FOUND = 1;
export const CONNECT_ERR_CLOSED = 2;
export const CONNECT_ERR_CONNECT = 3;
export const CONNECT_ERR_DISCONNECT = 4;
export const CONNECT_ERR_INVALID_CRC = 5;
