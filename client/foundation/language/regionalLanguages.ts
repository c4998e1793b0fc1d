/** Those of the `languages` that are told apart by region. Their names load with the first list to choose from. */
export const regionalLanguages = [
  'bas-CM',
  'be-BY',
  'de-AT',
  'de-IN',
  'hi-IN',
  'ka-GE',
  'ms-MY',
  'pt-BR',
  'sk-SK',
  'sl-SI',
  'ta-IN',
  'th-TH',
  'vi-VN',
  'zh-HK',
  'zh-TW',
]
