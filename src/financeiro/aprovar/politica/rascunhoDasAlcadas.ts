/*
 * Turns stored limits into a draft, checks it, and turns it back into what is stored, with a
 * history entry. It also simulates an account against a draft. The functions here return new
 * values and touch neither screen nor database, so page, simulator and saving can share them.
 */
import type { Dia } from '@/data/calendario/dias'
import type { Ator } from '@/sessao/permissoes/ator'
import { alcancaEmpresa } from '@/sessao/permissoes/limites'
import {
  type AlcadasDePagamento,
  alcadasQueValem,
  aprovacaoPelaAlcada,
  type CriteriosDaAlcada,
  faixasLegiveis,
  type MudancaDasAlcadas,
  ordenarFaixas,
  type PoliticaDeAprovacao,
  politicaDeAprovacao,
  quantosCriterios,
  type RegraDeAlcada,
  resumoDasAlcadas,
  validarFaixas,
} from '../alcadas'
import {
  type Aprovador,
  comoAprovador,
  decidirAprovacaoDaCompra,
  decidirAprovacaoDoPagamento,
} from '../decidirAprovacao'

export type RascunhoDasAlcadas = PoliticaDeAprovacao &
  Required<Pick<AlcadasDePagamento, 'pagamentoDoBeneficio' | 'adminPreparaEAprovaBeneficio'>>

/**
 * The 31st change pushes out the oldest.
 */
const MUDANCAS_GUARDADAS = 30

/**
 * Accepts undefined, for when nothing has been stored yet. The benefit options then take the
 * stricter side: payment goes through the bands, and the Admin can't approve what they prepared.
 */
export const rascunhoDasAlcadas = (compras: AlcadasDePagamento | undefined): RascunhoDasAlcadas => ({
  ...politicaDeAprovacao(compras),
  pagamentoDoBeneficio: compras?.pagamentoDoBeneficio ?? 'pela-alcada',
  adminPreparaEAprovaBeneficio: compras?.adminPreparaEAprovaBeneficio === true,
})

/**
 * Returns every message at once, in screen order; an empty list means the rule can be stored.
 */
export const validarRegra = (regra: RegraDeAlcada): string[] =>
  [
    !regra.nome.trim() && 'Dê um nome à regra (é ele que aparece na explicação de cada conta).',
    !quantosCriterios(regra) &&
      'Escolha pelo menos um critério (tipo, empresa ou centro de custo) — sem critério ela seria uma segunda regra geral.',
    !regra.alcadas.length && 'Acrescente pelo menos uma faixa.',
    ...validarFaixas(regra.alcadas).map(({ texto }) => texto),
  ].filter(texto => texto !== false)

export const temProblema = ({ alcadas, especificas }: RascunhoDasAlcadas): boolean =>
  validarFaixas(alcadas).length > 0 || especificas.some(regra => validarRegra(regra).length)

/** O rascunho como se guarda, sem o histórico. */
export function alcadasEmOrdem(rascunho: RascunhoDasAlcadas): RascunhoDasAlcadas {
  // Bands go through `faixasLegiveis` before being sorted, for the general list and for each rule
  // alike.
  const emOrdem = ({ alcadas }: Pick<RegraDeAlcada, 'alcadas'>) => ordenarFaixas(faixasLegiveis(alcadas))
  const especificas = rascunho.especificas.map(regra => ({
    ...regra,
    nome: regra.nome.trim(),
    alcadas: emOrdem(regra),
  }))
  return { ...rascunho, alcadas: emOrdem(rascunho), especificas }
}

export function alcadasAGravar(
  guardadas: AlcadasDePagamento | undefined,
  rascunho: RascunhoDasAlcadas,
  autoria: Omit<MudancaDasAlcadas, 'resumo'>,
): AlcadasDePagamento {
  const novas = alcadasEmOrdem(rascunho)
  const nomes = novas.especificas.map(({ nome }) => nome)
  // Example: two rules named Obras and Frota add " · 2 regra(s) específica(s): Obras, Frota". With
  // no rules nothing is added.
  const regras = nomes.length ? ` · ${nomes.length} regra(s) específica(s): ${nomes.join(', ')}` : ''
  const mudanca = { ...autoria, resumo: resumoDasAlcadas(novas) + regras }
  const historico = [mudanca, ...(guardadas?.historico ?? [])].slice(0, MUDANCAS_GUARDADAS)
  // The order of the spreads matters: stored fields the draft doesn't know survive, the draft wins
  // where both have a key, and the new history replaces the old one.
  return { ...guardadas, ...novas, historico }
}

export interface ContaSimulada extends CriteriosDaAlcada {
  valorCentavos: number
}

/** Quem só cuida de outras empresas pode ter a alçada, e nem assim vê a conta. */
export const quemVeAConta = ({ empresaId }: Pick<ContaSimulada, 'empresaId'>, equipe: readonly Ator[]): Aprovador[] =>
  equipe.filter(pessoa => !pessoa.soOlha && (!empresaId || alcancaEmpresa(pessoa, empresaId))).map(comoAprovador)

/** Numa faixa de dois níveis, `pessoas` são as que dão o primeiro. */
export function simular(conta: ContaSimulada, politica: PoliticaDeAprovacao, todos: readonly Aprovador[], hoje: Dia) {
  // From here on `alcadas` are the bands that apply to this account, and `regra` tells whether
  // they came from a specific rule.
  const { alcadas, regra } = alcadasQueValem(politica.alcadas, politica.especificas, conta)
  const faixa = aprovacaoPelaAlcada(conta.valorCentavos, alcadas)
  const { valorCentavos } = conta
  const de = { empresaId: conta.empresaId ?? '', centroCustoId: conta.centroCustoId ?? '' }
  // One unit at the full amount, so the purchase total equals the simulated value.
  const itens = [{ quantidade: 1, precoUnitarioCentavos: valorCentavos }]
  // The account is made up in the state that awaits a decision and names no creator, so the rule
  // that who creates doesn't approve excludes nobody here.
  const decidir = (quem: Aprovador) =>
    conta.tipo === 'compra'
      ? decidirAprovacaoDaCompra({ ...quem, politica, hoje, compra: { ...de, estado: 'aguardando-aprovacao', itens } })
      : decidirAprovacaoDoPagamento({
          ...quem,
          politica,
          hoje,
          despesa: { ...de, id: '', status: 'Pendente', valorCentavos },
        })
  // With no approval needed nobody is asked, and the empty list doesn't mean that approvers are
  // lacking.
  return { regra, ...faixa, pessoas: faixa.precisaAprovar ? todos.filter(quem => decidir(quem).ok) : [] }
}
