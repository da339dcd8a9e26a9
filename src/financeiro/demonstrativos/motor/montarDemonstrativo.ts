import type { Dia } from '@/data/calendario/dias'
import { type PostoDaEmpresa, passaNaEmpresa } from '@/data/empresa/escopo'
import type { ContratoDaEmpresa } from '@/data/empresa/faturas'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import type { Despesa } from '@/data/lancamentos/despesa'
import { naData } from '@/data/passado/passado'
import { pluralizar } from '@/data/texto/basico'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { avisoDasProvisoes } from '../../custoDaFolha/avisoDasProvisoes'
import { postosNoMes } from '../../margens/movimentoDoPeriodo'
import type { Orcamento } from '../../orcamento/orcamento'
import { diasDoPeriodo } from '../../periodo/buscasDoPeriodo'
import { SEM_CATEGORIA } from '../../plano/planoDeContas'
import type { ItemDeTributoEstimado } from '../../projecao/tributos/tributosEstimados'
import { saidasDaDespesa } from '../dinheiroDosTitulos'
import { avisoDasBaixasFuturas, avisoDosPagamentosSemCategoria } from '../resumos/montarDfc'
import { avisoDosSemCategoria, avisoDosSemCentro } from '../resumos/montarDre'
import type { DadosDosSaldos } from '../saldos/saldosDasContas'
import { aplicarAvEAh, aplicarOrcamento } from './analises'
import { cabeNoPeriodo, distribuirPelasColunas, type NomeNoEixo } from './colunas'
import {
  type ContextoDosFatos,
  catalogoDeCategorias,
  DESCONTO_OBTIDO,
  entraNaConta,
  fatosDaFatura,
  fatosDaTransferencia,
  fatosDosEmprestimos,
} from './fatos'
import { fatoDoTributo, fatosDasDespesas } from './fatosDosRegistros'
import { montarLinhas } from './linhas'
import { linhasDeSaldo } from './linhasDeSaldo'
import { planoDaDre, planoDoDfc } from './planos'
import type {
  Demonstrativo,
  Escopo,
  FatoDoDemonstrativo as Fato,
  RecorteDoDemonstrativo,
  TipoDeDemonstrativo,
} from './tipos'

export interface DadosDoDemonstrativo extends DadosDosSaldos {
  contratos: readonly ContratoDaEmpresa[]
  postos?: readonly PostoDaEmpresa[]
  /** As duas estimativas só entram na DRE por competência. */
  tributos?: readonly ItemDeTributoEstimado[]
  depreciacao?: readonly Despesa[]
  atrasos?: ContextoDosFatos['atrasos']
  nomeDe?: NomeNoEixo
}

type Recorte = RecorteDoDemonstrativo & { empresaId?: string }

/**
 * Decides whether a fact belongs to the chosen scope. Client, post and sector compare a single id,
 * while estrutura takes what is tied to neither a post nor the events team, and even then only
 * category spending, interest paid and discounts obtained.
 */
const NO_ESCOPO: Record<Escopo, (fato: Fato, id: string) => boolean> = {
  todos: () => true,
  estrutura: ({ postoId, linhaId, daEquipeDosEventos }) =>
    !postoId &&
    !daEquipeDosEventos &&
    (linhaId.startsWith('cat:') || linhaId === 'fin:paga' || linhaId === DESCONTO_OBTIDO),
  cliente: (fato, id) => fato.clienteId === id,
  posto: (fato, id) => fato.postoId === id,
  setor: (fato, id) => fato.centroCustoId === id,
}

/**
 * Gathers facts from each source, then fills in missing clients. The expenses' provisions and
 * notices travel along in the result, since the caller needs them after the facts are merged.
 */
function todosOsFatos(tipo: TipoDeDemonstrativo, dados: DadosDoDemonstrativo, contexto: ContextoDosFatos) {
  const contasPorId = mapaPorId(dados.contas)
  // Kept as a function so that estimates are computed only for the competence regime. Depreciation
  // goes through the same path as expenses and is relabelled afterwards, so that it does not count
  // as spending in the notices that filter by origin despesa.
  const estimados = (): Fato[] => [
    ...fatosDasDespesas(dados.depreciacao ?? [], contexto).fatos.map(fato => ({
      ...fato,
      origem: 'estimativa' as const,
    })),
    ...(dados.tributos ?? []).map(fatoDoTributo),
  ]
  // Used by the DFC only. Loans between companies are dropped in previsto mode and, in other
  // modes, when dated after hoje.
  const doGrupo = (): Fato[] => [
    ...dados.transferencias.flatMap(uma => fatosDaTransferencia(uma, contasPorId)),
    ...(contexto.modo === 'previsto' ? [] : fatosDosEmprestimos(dados).filter(({ data }) => data <= contexto.hoje)),
  ]
  const dasDespesas = fatosDasDespesas(dados.despesas, contexto)
  const fatos = dados.faturas
    .flatMap(fatura => fatosDaFatura(fatura, contexto))
    .concat(dasDespesas.fatos, tipo === 'dfc' ? doGrupo() : [], contexto.regime === 'competencia' ? estimados() : [])
  // O gasto de um posto é do cliente que ele tinha então.
  const noMes = postosNoMes(dados.postos ?? [])
  for (const fato of fatos) {
    // The month of the spending wins over the competence month, because the post may have changed
    // client between the two.
    const mes = fato.mesDoGasto ?? fato.competencia
    // A fact that already has a client keeps it; the lookup only fills gaps.
    const posto = !fato.clienteId && noMes(fato.postoId, mes)
    if (!posto) continue
    const contrato = contexto.contratosPorId?.get(posto.contratoId ?? '')
    // The post's own client comes first, then the contract's client as it stood on the first day
    // of the month. For spending in 2024-03 the contract is read at 2024-03-01, so a later change
    // of client does not move old costs. An empty result ends as undefined.
    fato.clienteId = posto.clienteId || (contrato && naData(contrato, `${mes}-01`).clienteId) || undefined
  }
  return { ...dasDespesas, fatos }
}

/**
 * Separates the facts that enter the statement from cash movements dated after today. The order of
 * the tests matters: company comes first, then the future date, and only then result, account and
 * scope. Future facts are therefore collected for the company without regard to the chosen account
 * or scope.
 */
function aceitar(fatos: readonly Fato[], tipo: TipoDeDemonstrativo, recorte: Recorte, hoje: Dia) {
  const { regime, empresaId, conta, escopo, escopoId } = recorte
  const [aceitos, futuros]: [Fato[], Fato[]] = [[], []]
  // Pelo caixa a provisão não conta: o custo das férias e do 13º é o que se paga deles.
  const foraDoResultado = ({ grupo, usoDaProvisao }: Fato) =>
    grupo === 'investimento' || grupo === 'financiamento' || (regime === 'competencia' && usoDaProvisao)
  // The account filter holds only under the cash regime; with competence a chosen account changes
  // nothing here.
  const foraDaConta = (fato: Fato) => regime === 'caixa' && conta && fato.contaBancariaId !== conta
  for (const fato of fatos) {
    if (!passaNaEmpresa(fato.empresaId, empresaId)) continue
    // A fact marked previsto is allowed to lie in the future, so it goes on to the remaining
    // tests.
    if (regime === 'caixa' && !fato.previsto && fato.data > hoje) futuros.push(fato)
    else if (!(tipo === 'dre' && foraDoResultado(fato)) && !foraDaConta(fato) && NO_ESCOPO[escopo](fato, escopoId))
      fato.n = aceitos.push(fato)
  }
  return { aceitos, futuros }
}

/**
 * Builds the notices that count facts within the period. Each entry pairs a list with the function
 * that words its count, and an empty list produces no notice.
 */
function avisosDosFatos(
  tipo: TipoDeDemonstrativo,
  recorte: Recorte,
  aceitos: readonly Fato[],
  futuros: readonly Fato[],
) {
  const noPeriodo = cabeNoPeriodo(recorte)
  const doPeriodo = aceitos.filter(noPeriodo)
  // Financial charges are left out because they would otherwise be counted as spending without
  // category or sector.
  const gastos = doPeriodo.filter(({ origem, grupo }) => origem === 'despesa' && grupo !== 'financeira')
  // A missing cost centre is reported only for structure spending in an unscoped DRE; costs tied
  // to a post or to the events team are not expected to have one here.
  const daEstrutura =
    recorte.escopo === 'todos' && tipo === 'dre'
      ? gastos.filter(({ postoId, daEquipeDosEventos }) => !postoId && !daEquipeDosEventos)
      : []
  const previstos =
    recorte.regime === 'competencia' ? doPeriodo.filter(fato => fato.previsto && fato.grupo !== 'informativo') : []
  const contagens: [readonly Fato[], (n: number) => string][] = [
    [
      gastos.filter(({ categoriaId }) => categoriaId === SEM_CATEGORIA.id),
      tipo === 'dre' ? avisoDosSemCategoria : avisoDosPagamentosSemCategoria,
    ],
    [daEstrutura.filter(({ centroCustoId }) => !centroCustoId), avisoDosSemCentro],
    [futuros.filter(noPeriodo), avisoDasBaixasFuturas],
    [
      previstos,
      n =>
        `${pluralizar(n, 'fatura ainda prevista entra', 'faturas ainda previstas entram')} na receita: esta DRE é projetada, sem os tributos do que ainda é previsto.`,
    ],
  ]
  return contagens.flatMap(([quais, aviso]) => (quais.length ? aviso(quais.length) : []))
}

function avisoDasProvisoesDoPeriodo(provisoes: readonly Despesa[], recorte: Recorte): string | null {
  const { de, ate } = diasDoPeriodo(recorte)
  // A missing day becomes an empty string, which sorts before any date and so falls outside the
  // period.
  const noPeriodo = (dia = '') => dia >= de && dia <= ate
  const daEmpresa = provisoes.filter(({ empresaId }) => passaNaEmpresa(empresaId, recorte.empresaId))
  // One outflow inside the period is enough, so a provision paid in instalments counts once.
  const pagas = daEmpresa.filter(provisao => saidasDaDespesa(provisao).some(({ dia }) => noPeriodo(dia)))
  const pendentes = daEmpresa.filter(
    ({ status, dataCompetencia }) => status === 'Pendente' && noPeriodo(dataCompetencia),
  )
  // The set merges provisions found in both lists: one with a payment in the period that is still
  // Pendente counts once, not twice. The realizado mode leaves pending ones out of the total.
  return avisoDasProvisoes(new Set(recorte.modo === 'realizado' ? pagas : [...pagas, ...pendentes]).size, pagas.length)
}

/** No grupo inteiro as duas pontas se anulam; numa empresa ou numa conta, não. */
function avisoDasTransferencias(aceitos: readonly Fato[], recorte: Recorte): string | null {
  // Incoming facts add and outgoing ones subtract. Two ends of 5000 give 0 and no notice; a filter
  // that keeps only the outgoing end gives −5000 and the wording for money that left.
  const saldo = aceitos
    .filter(({ origem }) => origem === 'transferencia')
    .filter(cabeNoPeriodo(recorte))
    .reduce((soma, fato) => soma + (entraNaConta(fato) ? 1 : -1) * fato.valorCentavos, 0)
  return saldo
    ? `A variação de caixa inclui ${formatarCentavos(Math.abs(saldo))} ${saldo > 0 ? 'que entraram' : 'que saíram'} por transferência ou empréstimo do grupo. O resumo, o painel e o pacote do contador não somam esse valor.`
    : null
}

const avisoDosTributos = ({ regime, eixo, escopo }: Recorte, { tributos = [] }: DadosDoDemonstrativo): string | null =>
  regime === 'competencia' && tributos.length && (escopo !== 'todos' || (eixo !== 'tempo' && eixo !== 'empresa'))
    ? 'Os tributos estimados são da empresa inteira: não se repartem por cliente, posto nem setor, e o resultado "depois dos tributos" de cada um sai sem eles.'
    : null

/**
 * Runs the stages in their required order: facts must be accepted and numbered before
 * distribution, and distributed before the plan is chosen.
 */
export function montarDemonstrativo(
  tipo: TipoDeDemonstrativo,
  recorte: Recorte,
  orcamentos: readonly Orcamento[],
  hoje: Dia,
  dados: DadosDoDemonstrativo,
): Demonstrativo {
  const { regime, modo, previstas } = recorte
  const catalogo = catalogoDeCategorias(dados.categorias)
  // Delays reach the facts only when the view asks for them, even if the data brings them.
  const atrasos = recorte.atraso ? dados.atrasos : undefined
  const contexto = { regime, modo, previstas, hoje, catalogo, atrasos, contratosPorId: mapaPorId(dados.contratos) }
  const { fatos, provisoes, avisos } = todosOsFatos(tipo, dados, contexto)
  const { aceitos, futuros } = aceitar(fatos, tipo, recorte, hoje)

  const distribuicao = distribuirPelasColunas(aceitos, recorte, hoje, dados.nomeDe)
  const { colunas } = distribuicao
  // Ids are collected from distributed facts, so an archived category or optional line appears
  // only when some column has a fact for it.
  const usadas = new Set<string>()
  for (const daColuna of distribuicao.fatos) for (const { linhaId } of daColuna) usadas.add(linhaId)
  const linhas = montarLinhas((tipo === 'dre' ? planoDaDre : planoDoDfc)(catalogo, usadas), distribuicao)
  // Analyses and budget are written into the finished lines before balances are appended, so the
  // balance lines do not take part in them.
  aplicarAvEAh(linhas, colunas)
  if (regime === 'competencia') aplicarOrcamento(linhas, colunas, orcamentos)

  // The id variacao exists only in the DFC plan; a DRE finds nothing here and gets no balance
  // lines.
  const variacao = linhas.find(({ id }) => id === 'variacao')
  const saldos = variacao && linhasDeSaldo(dados, recorte, colunas, variacao)
  // Notices that came out null are replaced by empty arrays, which the final flat removes.
  return {
    colunas,
    linhas: [...linhas, ...(saldos?.linhas ?? [])],
    avisos: [
      ...(saldos?.avisos ?? []),
      ...avisosDosFatos(tipo, recorte, aceitos, futuros),
      avisoDasProvisoesDoPeriodo(provisoes, recorte) ?? [],
      avisoDasTransferencias(aceitos, recorte) ?? [],
      avisoDosTributos(recorte, dados) ?? [],
      ...avisos,
    ].flat(),
  }
}
