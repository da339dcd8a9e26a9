/*
 * Lists the console's tabs, from which the navigation is drawn and the address is matched to a
 * screen; each screen's code is loaded by dynamic import.
 */
import { enderecoDoConsole } from '@/shell/casca/enderecosDoConsole'
import { type Tela, tela } from '@/shell/inicio/salas'

export interface TelaDoConsole {
  chave: string
  caminho: string
  rotulo: string
  /** No celular. */
  curto: string
  Conteudo: Tela
}

/**
 * The path is derived from the key, and Omit keeps callers from passing one that disagrees with
 * it.
 */
const telaDoConsole = (chave: string, dados: Omit<TelaDoConsole, 'chave' | 'caminho'>): TelaDoConsole => ({
  chave,
  caminho: enderecoDoConsole(chave),
  ...dados,
})

/** As abas do console, na ordem. A primeira mora no próprio "/console". */
export const TELAS_DO_CONSOLE: readonly TelaDoConsole[] = [
  telaDoConsole('saas-clientes', {
    rotulo: 'Painel do Dono',
    curto: 'Painel',
    Conteudo: tela(() => import('./SaasClientesPage'), 'SaasClientesPage'),
  }),
  telaDoConsole('fluxo-de-dados', {
    rotulo: 'Fluxo de dados',
    curto: 'Dados',
    Conteudo: tela(() => import('../uso/FluxoDeDadosPage'), 'FluxoDeDadosPage'),
  }),
]
