import { nuvemAtual } from '@nuvem/cliente/nuvem'

/** Nenhum, de quem acabou de sair. */
export const nucleoDeQuemEntrou = () => (nuvemAtual().autenticacao.usuario ? nuvemAtual().nucleo : null)
