/** Onde a plataforma do WhatsApp entrega o que os clientes escrevem a cada empresa. */
export const CAMINHO_DO_WEBHOOK = '/api/whatsapp/:ambiente'
export const enderecoDoWebhook = (ambiente: string): string => CAMINHO_DO_WEBHOOK.replace(':ambiente', ambiente)
