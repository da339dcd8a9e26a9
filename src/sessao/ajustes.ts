/** Ajustes de construção da página. */

export const AMBIENTE_PADRAO: string = import.meta.env.VITE_AMBIENTE_PADRAO || 'principal'
/** Onde fica o contador que ainda não escolheu um cliente: um ambiente sem dados de ninguém. */
export const AMBIENTE_DO_CONTADOR: string = import.meta.env.VITE_AMBIENTE_DO_CONTADOR || 'contadores'
/** De quem entra no portal com o CPF. Não é caixa de correio: por padrão, carta nenhuma chega a sair para ele. */
export const DOMINIO_DO_PORTAL: string = import.meta.env.VITE_DOMINIO_DO_PORTAL || 'portal.invalid'
/**
 * "campo": o aplicativo da rua; "eventos": o de quem coordena a noite; "portaria": o tablet da porta de eventos;
 * vazio: o sistema inteiro.
 */
export const APLICATIVO: string = import.meta.env.VITE_APLICATIVO || ''

/**
 * O endereço com que o sistema se abre de fora, sem barra no fim. Dentro do aplicativo instalado, o da própria página
 * não serve a mais ninguém.
 */
export const enderecoPublicoDoSistema = (): string =>
  (import.meta.env.VITE_ENDERECO_PUBLICO || location.origin).replace(/\/+$/, '')

const SO_DAQUI = /^(.+\.)?localhost$|^127\.|^\[::1\]$/

/** O que se diz ao lado de um endereço que se mostra ou copia para outras pessoas; vazio, se elas o conseguem abrir. */
export const avisoDoEnderecoLocal = (): string =>
  SO_DAQUI.test(new URL(enderecoPublicoDoSistema()).hostname)
    ? 'Este endereço só abre neste computador. Para os outros, defina ENDERECO_PUBLICO (README).'
    : ''

/** Letra ou número, e mais 1 a 40 letras minúsculas, números e hifens. */
export const ehIdDeAmbiente = (valor: unknown): valor is string =>
  typeof valor === 'string' && /^[a-z0-9][a-z0-9-]{1,40}$/.test(valor)

/** Por onde se entra no App de Campo, com o código da empresa já preenchido. */
export const caminhoDoAppDeCampo = (org: string): string => `/login?app=campo&empresa=${org}`

/** O endereço do portal de uma empresa, e o de um convite, que traz o token. */
export const caminhoDoPortal = (org: string, token?: string): string =>
  token ? `/portal/${org}/acesso/${token}` : `/portal/${org}`
