import { ehAplicativoNativo } from '@nuvem/cliente/aparelho'
import { enderecoPublicoDoSistema } from '@/sessao/ajustes'

/** O endereço completo de um caminho do site, para o que sai dele: mensagens, e-mails e códigos QR. */
export const enderecoNoSite = (caminho: string): string => new URL(caminho, enderecoPublicoDoSistema()).href

/** O que a própria página lê. Noutro endereço, o mesmo servidor não lhe responderia; a do aplicativo instalado não vem dele. */
export const enderecoParaAPagina = (caminho: string): string =>
  ehAplicativoNativo() ? enderecoNoSite(caminho) : caminho
