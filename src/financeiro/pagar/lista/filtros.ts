/*
 * Defines the filters of the expenses list and all that derives from them: reading them from the
 * address, the period to load, the test each line must pass and their description in words.
 * `filtrosDoEndereco` gives the starting state, `periodoALer` says which past to fetch, and
 * `passaNosFiltros` then narrows the lines. The situation is tested apart, through
 * `testesDaSituacao`, so totals per situation can share the same filtered lines. Days are ISO
 * strings, which is why plain string comparison puts them in order.
 */
import { type Dia, ehDiaIso, ehMes, type Mes, type Periodo, ultimoDiaDoMes } from '@/data/calendario/dias'
import { diaBr, mesBr } from '@/data/calendario/textos'
import { passaNaEmpresa } from '@/data/empresa/escopo'
import { competenciaDaDespesa, type Despesa, estaEmRemessa, vencimentoDaDespesa } from '@/data/lancamentos/despesa'
import { textoCasa } from '@/data/ui/listas/busca'
import { PENDENCIAS, type PendenciaDaDespesa, primeiroMesEmRevisao } from '../../checkup/pendenciasDaDespesa'
import { SEM_CATEGORIA } from '../../plano/planoDeContas'
import { pagamentosDaDespesa } from '../../saldoDaDespesa'
import { ESTRUTURA_GERAL, valorDoDestino } from '../destinos'
import { aindaSePaga } from '../recusaDaBaixa'
import type { NomesDasDespesas } from '../useCadastrosDasDespesas'

export const SITUACOES = {
  todas: 'Todas as situações',
  aberto: 'Em aberto',
  vencidas: 'Vencidas',
  pagas: 'Pagas',
  aprovacao: 'Aguardando aprovação',
  remessa: 'Em remessa',
}

export type Situacao = keyof typeof SITUACOES

/**
 * An empty string, or null in `doRelatorio`, means "do not filter by this". The casts widen the
 * literals because `FiltrosDasDespesas` takes its type from this object.
 */
export const SEM_FILTROS = {
  situacao: 'aberto' as Situacao,
  pendencia: '' as PendenciaDaDespesa | '',
  busca: '',
  fornecedor: '',
  categoriaId: '',
  destino: '',
  competencia: '' as Mes,
  de: '' as Dia,
  ate: '' as Dia,
  /** Os meses do relatório cujo aviso trouxe a pessoa até aqui. */
  doRelatorio: null as Periodo | null,
}

export type FiltrosDasDespesas = typeof SEM_FILTROS & { empresaId?: string }

function periodoDoRelatorio(parametros: URLSearchParams): Periodo | null {
  const de = parametros.get('de')
  const ate = parametros.get('ate')
  // Both months must be valid or the period is dropped. From '2026-02' to '2026-03' becomes
  // 2026-02-01 to 2026-03-31.
  return ehMes(de) && ehMes(ate) ? { de: `${de}-01`, ate: ultimoDiaDoMes(ate) } : null
}

/** Um endereço escrito à mão pode dizer qualquer coisa. */
export const situacaoDoEndereco = (escrita: string | null): Situacao =>
  escrita !== null && Object.hasOwn(SITUACOES, escrita) ? (escrita as Situacao) : SEM_FILTROS.situacao

/** Outras telas abrem a lista já num problema, ou numa situação. */
export function filtrosDoEndereco(parametros: URLSearchParams): typeof SEM_FILTROS {
  // `sem=centro-custo` is another spelling of one pending issue and wins over `pend`.
  const pendencia = parametros.get('sem') === 'centro-custo' ? 'sem-centro-de-custo' : (parametros.get('pend') ?? '')
  // `Object.hasOwn` rejects inherited names such as 'toString', which `in` would accept. A known
  // issue opens with 'todas' and ignores `f`.
  if (Object.hasOwn(PENDENCIAS, pendencia))
    return {
      ...SEM_FILTROS,
      situacao: 'todas',
      pendencia: pendencia as PendenciaDaDespesa,
      doRelatorio: periodoDoRelatorio(parametros),
    }
  return { ...SEM_FILTROS, situacao: situacaoDoEndereco(parametros.get('f')) }
}

export const temPeriodo = ({ competencia, de, ate, doRelatorio }: FiltrosDasDespesas): boolean =>
  !!(competencia || de || ate || doRelatorio)

/** O pedaço do passado que os filtros pedem; sem datas, o mês de hoje, ou os meses em que se procuram pendências. */
export function periodoALer({ competencia, de, ate, pendencia, doRelatorio }: FiltrosDasDespesas, hoje: Dia): Periodo {
  // The order of these steps is the precedence: report period, then due dates when no valid
  // competence month is set, then a month.
  if (doRelatorio) return doRelatorio
  // One end is enough; the missing one gets a far limit. With just `de` = 2026-03-10 the period
  // runs from that day to 2099-12-31.
  if (!ehMes(competencia) && (ehDiaIso(de) || ehDiaIso(ate)))
    return { de: de || '2000-01-01', ate: ate || '2099-12-31' }
  const mes = ehMes(competencia) ? competencia : hoje.slice(0, 7)
  // With today at 2026-04-15 and no filters this gives 2026-04-01 to 2026-04-30. A pending issue
  // without a competence month moves the start back to `primeiroMesEmRevisao` and keeps the end.
  return { de: `${pendencia && !competencia ? primeiroMesEmRevisao(hoje) : mes}-01`, ate: ultimoDiaDoMes(mes) }
}

type Classificada = Pick<Despesa, 'categoriaId' | 'postoId' | 'centroCustoId'>

/**
 * Lines without category or destination are compared under the ids of "no category" and "general
 * structure", so those two can be chosen like any other option.
 */
export const passaNaClassificacao = (conta: Classificada, { categoriaId, destino }: FiltrosDasDespesas): boolean =>
  (!categoriaId || (conta.categoriaId || SEM_CATEGORIA.id) === categoriaId) &&
  (!destino || (valorDoDestino(conta) || ESTRUTURA_GERAL) === destino)

/** Um relatório conta pela competência; outro, pelo dia em que se pagou. */
const entraNoRelatorio = (linha: Despesa, { de, ate }: Periodo) =>
  [competenciaDaDespesa(linha) ?? '', ...pagamentosDaDespesa(linha).map(({ em }) => em)].some(
    dia => dia >= de && dia <= ate,
  )

/** Tudo menos a situação: os totais de cada uma saem das mesmas linhas. */
export function passaNosFiltros(linha: Despesa, filtros: FiltrosDasDespesas): boolean {
  const { busca, fornecedor, competencia, de, ate, empresaId, doRelatorio } = filtros
  // A line without a due date becomes '': it fails any `de`, since '' sorts before every day, but
  // passes `ate`. The pending issue is not tested in this function.
  const vencimento = vencimentoDaDespesa(linha) ?? ''
  return (
    !linha.exclusao &&
    passaNaEmpresa(linha.empresaId, empresaId) &&
    passaNaClassificacao(linha, filtros) &&
    (!fornecedor || linha.fornecedorNome?.trim() === fornecedor) &&
    (!ehMes(competencia) || !!competenciaDaDespesa(linha)?.startsWith(competencia)) &&
    (!doRelatorio || entraNoRelatorio(linha, doRelatorio)) &&
    (!de || vencimento >= de) &&
    (!ate || vencimento <= ate) &&
    (!busca || textoCasa(busca, linha.descricao, linha.fornecedorNome, linha.referencia))
  )
}

export const testesDaSituacao = (
  hoje: Dia,
  naFila: (linha: Despesa) => boolean,
): Record<Situacao, (linha: Despesa) => boolean> => ({
  todas: () => true,
  aberto: aindaSePaga,
  // A missing due date is taken as today and so is not overdue; neither is an account due today.
  vencidas: linha => aindaSePaga(linha) && (vencimentoDaDespesa(linha) ?? hoje) < hoje,
  pagas: ({ status }) => status === 'Pago',
  aprovacao: naFila,
  // 'vencidas' and 'remessa' are subsets of 'aberto', so one line can count in several situations
  // and their totals must not be added up.
  remessa: linha => aindaSePaga(linha) && estaEmRemessa(linha),
})

/**
 * Leaves out supplier, search and due dates; `recorteDe` adds those for the printed report.
 */
export function descreverFiltros(filtros: FiltrosDasDespesas, nomes: NomesDasDespesas): string {
  const { situacao, categoriaId, destino, competencia, empresaId, doRelatorio } = filtros
  // "No category" is a filter value of its own, so its name comes from the constant instead of the
  // lookup.
  const categoria = categoriaId === SEM_CATEGORIA.id ? SEM_CATEGORIA.nome : nomes.categoriaDe({ categoriaId })
  return [
    SITUACOES[situacao],
    filtros.pendencia && PENDENCIAS[filtros.pendencia],
    doRelatorio && `De ${diaBr(doRelatorio.de)} a ${diaBr(doRelatorio.ate)}`,
    categoriaId && `Categoria: ${categoria}`,
    destino &&
      `Centro de custo: ${destino === ESTRUTURA_GERAL ? 'Estrutura geral' : (nomes.nomeDoDestino(destino) ?? '—')}`,
    ehMes(competencia) && `Competência: ${mesBr(competencia)}`,
    empresaId && `Empresa: ${nomes.nomeDaEmpresa(empresaId) ?? '—'}`,
  ]
    .filter(Boolean)
    .join(' · ')
}
