import { enderecoPublicoDoSistema } from '@/sessao/ajustes'

/** O endereço completo de um caminho do site, para o que sai dele: mensagens, e-mails e códigos QR. */
export const enderecoNoSite = (caminho: string): string => new URL(caminho, enderecoPublicoDoSistema()).href
