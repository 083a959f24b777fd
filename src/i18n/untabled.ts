/**
 * Plain data, looked up first by language tag and then by key; the tags are those of the tables,
 * with English added. The English part is the widest and the others translate only some of it, so
 * a reader of this data has to fall back to English by key and not by language. IDS_SHOW_ASK_LINE
 * is the exception: it is absent here in English and Russian, whose tables hold it. The mark %1$s
 * takes a value by its number, so a translation may move it, as Turkish does to the start, but
 * must keep it.
 */
type Texts = Readonly<Record<string, string>>;

/** Texts that the app asks for and that the tables do not hold, by language. What a language lacks stands in English. */
export const untabled: Readonly<Record<string, Texts>> = {
  en: {
    IDS_ACCOUNT_HISTORY_REQUEST: "Account history request",
    IDS_BROKER_PRICE_ORDERS_CANCELLED: "The orders were canceled because the price has changed.",
    IDS_CLOSE_SUM_POSITION_REQUEST_FORMAT: "Close all %1$s positions",
    IDS_DELETE_ORDER_REQUEST: "Order deletion request",
    IDS_EMPTY: "Empty",
    IDS_EXECUTE_ORDER_SUCCESS: "Order #%1$s executed.",
    IDS_FEMALE: "Female",
    IDS_IBCODE_DEMO: "IB code",
    IDS_IBCODE_REAL: "IB code",
    IDS_MALE: "Male",
    IDS_MARKET: "Market",
    IDS_MARRIED: "Married",
    IDS_NEW_ACCOUNT_EXISTS: "Existing account",
    IDS_NO_ACTIVE_ADDRESS: "No server address is active. Switch one on in the server settings.",
    IDS_SINGLE: "Single",
    IDS_WAIT: "Waiting",
  },
  ru: {
    IDS_EXECUTE_ORDER_SUCCESS: "Ордер #%1$s исполнен.",
    IDS_MARKET: "Рыночный",
    IDS_NO_ACTIVE_ADDRESS: "Нет активных адресов серверов. Включите хотя бы один в настройках серверов.",
    IDS_WAIT: "Ожидает",
  },
  es: {
    IDS_EXECUTE_ORDER_SUCCESS: "Orden #%1$s ejecutada.",
    IDS_MARKET: "A mercado",
    IDS_NO_ACTIVE_ADDRESS:
      "No hay ninguna dirección de servidor activa. Active una en los ajustes de servidores.",
    IDS_SHOW_ASK_LINE: "Mostrar línea Ask",
    IDS_WAIT: "En espera",
  },
  ja: {
    IDS_EXECUTE_ORDER_SUCCESS: "注文 #%1$s が約定しました。",
    IDS_MARKET: "成行",
    IDS_NO_ACTIVE_ADDRESS: "有効なサーバーアドレスがありません。サーバー設定で有効にしてください。",
    IDS_SHOW_ASK_LINE: "Askラインを表示",
    IDS_WAIT: "待機中",
  },
  vi: {
    IDS_EXECUTE_ORDER_SUCCESS: "Lệnh #%1$s đã khớp.",
    IDS_MARKET: "Thị trường",
    IDS_NO_ACTIVE_ADDRESS:
      "Không có địa chỉ máy chủ nào đang bật. Hãy bật một địa chỉ trong cài đặt máy chủ.",
    IDS_SHOW_ASK_LINE: "Hiện đường Ask",
    IDS_WAIT: "Đang chờ",
  },
  tr: {
    IDS_EXECUTE_ORDER_SUCCESS: "#%1$s numaralı emir gerçekleşti.",
    IDS_MARKET: "Piyasa",
    IDS_NO_ACTIVE_ADDRESS: "Etkin sunucu adresi yok. Sunucu ayarlarından birini etkinleştirin.",
    IDS_SHOW_ASK_LINE: "Ask çizgisini göster",
    IDS_WAIT: "Bekliyor",
  },
  pt: {
    IDS_EXECUTE_ORDER_SUCCESS: "Ordem #%1$s executada.",
    IDS_MARKET: "A mercado",
    IDS_NO_ACTIVE_ADDRESS:
      "Nenhum endereço de servidor está ativo. Ative um nas configurações de servidores.",
    IDS_SHOW_ASK_LINE: "Mostrar linha Ask",
    IDS_WAIT: "Aguardando",
  },
  fr: {
    IDS_EXECUTE_ORDER_SUCCESS: "Ordre #%1$s exécuté.",
    IDS_MARKET: "Au marché",
    IDS_NO_ACTIVE_ADDRESS:
      "Aucune adresse de serveur n’est active. Activez-en une dans les réglages des serveurs.",
    IDS_SHOW_ASK_LINE: "Afficher la ligne Ask",
    IDS_WAIT: "En attente",
  },
  fa: {
    IDS_EXECUTE_ORDER_SUCCESS: "سفارش #%1$s اجرا شد.",
    IDS_MARKET: "بازار",
    IDS_NO_ACTIVE_ADDRESS: "هیچ نشانی سروری فعال نیست. یکی را در تنظیمات سرور فعال کنید.",
    IDS_SHOW_ASK_LINE: "نمایش خط Ask",
    IDS_WAIT: "در انتظار",
  },
  ar: {
    IDS_EXECUTE_ORDER_SUCCESS: "تم تنفيذ الأمر #%1$s.",
    IDS_MARKET: "سعر السوق",
    IDS_NO_ACTIVE_ADDRESS: "لا يوجد عنوان خادم نشط. فعّل عنوانًا في إعدادات الخوادم.",
    IDS_SHOW_ASK_LINE: "إظهار خط Ask",
    IDS_WAIT: "قيد الانتظار",
  },
  "zh-rTW": {
    IDS_EXECUTE_ORDER_SUCCESS: "訂單 #%1$s 已執行。",
    IDS_MARKET: "市價",
    IDS_NO_ACTIVE_ADDRESS: "沒有啟用的伺服器位址。請在伺服器設定中啟用一個。",
    IDS_SHOW_ASK_LINE: "顯示賣價線",
    IDS_WAIT: "等待中",
  },
  "zh-rCN": {
    IDS_EXECUTE_ORDER_SUCCESS: "订单 #%1$s 已执行。",
    IDS_MARKET: "市价",
    IDS_NO_ACTIVE_ADDRESS: "没有启用的服务器地址。请在服务器设置中启用一个。",
    IDS_SHOW_ASK_LINE: "显示卖价线",
    IDS_WAIT: "等待中",
  },
};
