/** How far the connection has come. */
export enum NetState {
  stClosed = 0,
  stProxyConnecting = 1,
  stConnecting = 2,
  stAuthoriting = 3,
  stLogged = 4,
  stReconnect = 5,
}

/** Why a connection closed; `eDisconnected` carries it as its object id. */
export const CONNECT_NO_ERR = 0;
export const CONNECT_ERR_HOST_NOT_FOUND = 1;
export const CONNECT_ERR_CLOSED = 2;
export const CONNECT_ERR_CONNECT = 3;
export const CONNECT_ERR_DISCONNECT = 4;
export const CONNECT_ERR_INVALID_CRC = 5;
