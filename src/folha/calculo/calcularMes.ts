import { dataDaSaida, estaAtiva } from '@/cadastro/situacaoDaPessoa'
import type { Funcionario } from '@/cadastro/tipos'
import { ehEmpregado } from '@/cadastro/vinculo'
import { type Acompanhamento, emFatias } from '@/data/trabalho/emFatias'
import type { MemoriaPorPessoa } from '@/escalas/batidas/memoriaPorPessoa'
import { motivoDoErro } from '@/sessao/erros/frases'
import { constaNaFolha } from './constaNaFolha'
import type { ContextoDaFolha } from './contexto'
import { calcularPessoaDaPrevia, entradasDaPessoa, type PessoaDaPrevia } from './pessoaDaPrevia'

export interface PessoaSemConta {
  func: Funcionario
  motivo: string
}

export interface MesCalculado {
  /** Quem esta folha paga. */
  pessoas: PessoaDaPrevia[]
  /** Quem sai no mês recebe pelo termo de rescisão. */
  saidas: PessoaDaPrevia[]
  /** Quem está no quadro e não é pago por aqui. */
  deFora: PessoaSemConta[]
  /** A conta quebrou: o mês não fecha sem eles. */
  falhas: PessoaSemConta[]
}

export type LinhaDoMes =
  | { lista: 'pessoas' | 'saidas'; pessoa: PessoaDaPrevia }
  | { lista: 'deFora' | 'falhas'; pessoa: PessoaSemConta }
  | null

export const DESLIGADO_SEM_DATA = 'desligado sem data de saída'

export function linhaDoMes(contexto: ContextoDaFolha, func: Funcionario): LinhaDoMes {
  if (!constaNaFolha(contexto, func)) return null
  if (!ehEmpregado(func)) return { lista: 'deFora', pessoa: { func, motivo: func.vinculo ?? '' } }
  if (!estaAtiva(func) && !dataDaSaida(func)) return { lista: 'deFora', pessoa: { func, motivo: DESLIGADO_SEM_DATA } }
  try {
    const pessoa = calcularPessoaDaPrevia(contexto, func)
    return { lista: pessoa.diaDaSaida ? 'saidas' : 'pessoas', pessoa }
  } catch (erro) {
    return { lista: 'falhas', pessoa: { func, motivo: motivoDoErro(erro) } }
  }
}

export function separar(linhas: readonly LinhaDoMes[]): MesCalculado {
  const mes: MesCalculado = { pessoas: [], saidas: [], deFora: [], falhas: [] }
  for (const linha of linhas) if (linha) (mes[linha.lista] as unknown[]).push(linha.pessoa)
  return mes
}

interface OpcoesDoMes extends Acompanhamento {
  /** De quem calcula de novo a cada mudança: só se refaz a conta de quem mudou. */
  memoria?: MemoriaPorPessoa<LinhaDoMes>
  /** De quem mostra milhares: o mês só com as primeiras pessoas, enquanto se faz a conta das outras. */
  aoTerAsPrimeiras?: (mes: MesCalculado) => void
}

/** Com menos, a conta acaba antes de alguém ler a primeira linha. */
const MUITA_GENTE = 500
const ENCHEM_A_TELA = 25

/** A folha de todos, sem prender a página nem o servidor. */
export async function calcularMes(contexto: ContextoDaFolha, opcoes: OpcoesDoMes = {}) {
  const { memoria, aoTerAsPrimeiras, ...acompanhamento } = opcoes
  const entradas = entradasDaPessoa(contexto)
  let feitas = 0
  function fazer(func: Funcionario) {
    const linha = linhaDoMes(contexto, func)
    // Quem não recebe por aqui não demora nada.
    if (linha && linha.lista !== 'deFora') feitas++
    return linha
  }
  const linhaDe = (func: Funcionario) => (memoria ? memoria(func.id, entradas(func), () => fazer(func)) : fazer(func))
  const linhas: LinhaDoMes[] = []
  let aMostrar = contexto.funcionarios.length < MUITA_GENTE ? Number.POSITIVE_INFINITY : ENCHEM_A_TELA
  function calcular(func: Funcionario) {
    const linha = linhaDe(func)
    linhas.push(linha)
    // As que já estavam feitas chegam todas num instante.
    if (feitas >= aMostrar) {
      // Redesenhar a lista a cada fatia custaria mais do que a conta.
      aMostrar *= 4
      aoTerAsPrimeiras?.(separar(linhas))
    }
    return linha
  }
  return separar(await emFatias(contexto.funcionarios, calcular, acompanhamento))
}

export const calcularMesDeUmaVez = (contexto: ContextoDaFolha): MesCalculado =>
  separar(contexto.funcionarios.map(func => linhaDoMes(contexto, func)))
