import { nuvemAtual } from './nuvem'
import type { Autenticacao } from './sessao'

/** Quem está nesta página: entrar, sair, trocar a senha, confirmar o e-mail. */
export const autenticacao = (): Autenticacao => nuvemAtual().autenticacao
