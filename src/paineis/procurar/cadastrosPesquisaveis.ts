/*
 * Decides which registers a person can search, from the role and the permission checks passed in.
 * The result names, for each allowed type, the collection to read and the screen to open, and a
 * type that is absent is not searched. The same result also feeds the hint text of the search
 * field.
 */
import type { CadastroPesquisavel, TipoDeCadastro } from './tipos'

export interface QuemProcura {
  role: string | null
  podeAbrir: (tela: string) => boolean
  leColecao: (colecao: string) => boolean
  /** Com salário e documentos. */
  leFichaCompleta: boolean
  leDadosDaTela: (tela: string) => boolean
}

export type CadastrosPesquisaveis = Partial<Record<TipoDeCadastro, CadastroPesquisavel>>

const UM_DE_CADA: Record<TipoDeCadastro, string> = {
  pessoas: 'pessoa',
  clientes: 'cliente',
  postos: 'posto',
  contratos: 'contrato',
  faturas: 'fatura',
}
const CABEM_NO_CAMPO = 2

/** "Tela, tarefa, pessoa, cliente…": só o que esta pessoa pode achar. */
export function oQueSeProcura(cadastros: CadastrosPesquisaveis): string {
  // Follows the key order of UM_DE_CADA, whatever order the registers were added in. With people,
  // sites and invoices allowed, the text is "Tela, tarefa, pessoa, posto…".
  const tipos = (Object.keys(UM_DE_CADA) as TipoDeCadastro[]).filter(tipo => cadastros[tipo])
  return `${['Tela', 'tarefa', ...tipos.slice(0, CABEM_NO_CAMPO).map(tipo => UM_DE_CADA[tipo])].join(', ')}…`
}

const SEM_CADASTROS: readonly (string | null)[] = [null, 'Cliente', 'Dispositivo']

/** Em que registros esta pessoa procura: só nos que lê, e que sabe abrir. */
export function cadastrosPesquisaveis(quem: QuemProcura): CadastrosPesquisaveis {
  const { role, podeAbrir, leColecao, leFichaCompleta, leDadosDaTela } = quem
  if (SEM_CADASTROS.includes(role)) return {}
  const cadastros: CadastrosPesquisaveis = {}

  // The full record needs both permissions; otherwise the search falls back to
  // "funcionarios_quadro". Whichever is picked must still pass the reading check below, and the
  // screen to open is the same for both.
  const dasPessoas = leFichaCompleta && leColecao('funcionarios') ? 'funcionarios' : 'funcionarios_quadro'
  if (podeAbrir('funcionarios') && leColecao(dasPessoas))
    cadastros.pessoas = { tipo: 'pessoas', colecao: dasPessoas, destino: 'funcionarios' }

  for (const tipo of ['postos', 'clientes', 'contratos'] as const)
    if (podeAbrir(tipo) && leColecao(tipo)) cadastros[tipo] = { tipo, colecao: tipo, destino: tipo }

  // The first of the two screens that the person can open wins. The data permission is asked of
  // "faturamento-faturas" even when the destination is "faturas".
  const destino = ['faturamento-faturas', 'faturas'].find(podeAbrir)
  if (destino && leDadosDaTela('faturamento-faturas') && leColecao('faturas'))
    cadastros.faturas = { tipo: 'faturas', colecao: 'faturas', destino }
  return cadastros
}
