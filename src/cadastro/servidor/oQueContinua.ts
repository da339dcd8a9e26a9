/*
 * Builds the sentence that says what goes on in a company's name, from counts that each area
 * supplies. The people are counted here; the other counts come from the `continuam` that other
 * folders export, found by path. All receive the same context and company, and their answers are
 * merged before being put into words.
 */
import type { Contexto } from '@nuvem/servidor/funcoes/funcao'
import { hoje } from '@/data/calendario/fuso'
import { quantidadeComNome } from '@/data/calendario/textos'
import { emLista } from '@/data/texto/basico'
import { estaAtivaEm } from '../situacaoDaPessoa'
import type { Funcionario } from '../tipos'

type Parte = 'pessoas' | 'contratos' | 'contasFixas' | 'faturas'

/**
 * The order of these keys is the order in the sentence.
 */
const NA_FRASE: Record<Parte, (n: number) => string> = {
  pessoas: n => quantidadeComNome(n, 'pessoa', 'pessoas'),
  contratos: n => quantidadeComNome(n, 'contrato em vigor', 'contratos em vigor'),
  contasFixas: n => quantidadeComNome(n, 'conta fixa por mês', 'contas fixas por mês'),
  faturas: n => `a cobrança de ${quantidadeComNome(n, 'fatura aberta', 'faturas abertas')}`,
}

/** O que uma sala continua a fazer em nome de uma empresa, ainda que ela se desative. */
export type ContinuamNaEmpresa = (contexto: Contexto, empresaId: string) => Promise<Partial<Record<Parte, number>>>

/**
 * A folder joins in just by having this file with an export named `continuam`; there is no list to
 * update.
 */
const dasSalas = Object.values(
  import.meta.glob<ContinuamNaEmpresa>('/src/*/servidor/continuam.ts', { eager: true, import: 'continuam' }),
)

const pessoasDela: ContinuamNaEmpresa = async ({ ator, banco }, empresaId) => {
  const pessoas = await banco.buscar<Funcionario>(`orgs/${ator.orgId}/funcionarios_quadro`, {
    filtros: [['empresaId', '==', empresaId]],
  })
  // Whether someone is active depends on the day, so it is decided here and not in the query.
  return { pessoas: pessoas.filter(pessoa => estaAtivaEm(pessoa, hoje())).length }
}

/** "" quando nada continua. */
export async function oQueContinua(contexto: Contexto, empresaId: string): Promise<string> {
  const contagens = await Promise.all([pessoasDela, ...dasSalas].map(contar => contar(contexto, empresaId)))
  // The merge doesn't add up: {contratos: 2} followed by {contratos: 3} gives 3, so each part
  // should come from one count only.
  const quantos: Partial<Record<Parte, number>> = Object.assign({}, ...contagens)
  // Zero and absent are both left out: {pessoas: 3, faturas: 0} mentions only the people.
  const partes = (Object.keys(NA_FRASE) as Parte[]).flatMap(parte =>
    quantos[parte] ? NA_FRASE[parte](quantos[parte]) : [],
  )
  return partes.length ? `Continuam em nome dela: ${emLista(partes)}.` : ''
}
