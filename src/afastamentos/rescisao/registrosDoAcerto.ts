/*
 * Reads and joins the records needed to settle accounts with one person. The person's allocations
 * are read first, because the posts found there narrow the remaining queries; those then run in
 * parallel, and their results become one object keyed by the name of the query. Closings are
 * stored as headers apart from their lines, so the small functions at the end put the two back
 * together for the person. Whoever adds a field to the history must give it a query under the same
 * name.
 */
import { CAMPO_ID, type Filtro } from '@nuvem/comum/consulta'
import type { Cabecalho, LinhaGuardada } from '@nuvem/comum/linhas'
import { PEDIDOS } from '@/beneficios/pedidos/blocos'
import type { Dia, Mes } from '@/data/calendario/dias'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { alvoDaTrava, type LiberacaoDeTrava } from '@/data/gravacao/travas'
import type { Ler } from '@/data/leituras/colecoes'
import type { Busca } from '@/escalas/batidas/batidasReunidas'
import type { Ausencia } from '@/escalas/jornada/ausenciasPorDia'
import { lotacoesVividas } from '@/escalas/jornada/lotacoesVividas'
import type { EscalaZerada, Lotacao } from '@/escalas/tipos'
import { primeiroDiaDoAdiantamento } from '@/folha/adiantamento/adiantamentosPagos'
import { buscasDaFolha, comAsLinhas, type RegistroDe, type RegistrosDaFolha } from '@/folha/calculo/registrosDaFolha'
import { DECIMO_COM_LINHAS, type DecimoFechado, type LinhaDoDecimoFechado } from '@/folha/decimo/decimoFechado'
import type { FolhaComplementar, RecadoDoMesFechado } from '@/folha/diferencas/tipos'
import type { FolhaFechada } from '@/folha/folhaFechada'
import type { LancamentoDaPrevia } from '@/folha/lancamentos/tipos'
import { type AfastamentoInss, COLECAO_AFASTAMENTOS_INSS } from '../inss/acompanhamento'
import type { DetalheDaOcorrencia, Ferias, Ocorrencia } from '../tipos'

/** O contrato inteiro de uma pessoa, além do mês da saída. */
interface Historico {
  todasAsAusencias: Ocorrencia[]
  todosOsMotivos: DetalheDaOcorrencia[]
  todasAsZeradas: EscalaZerada[]
  todasAsFerias: Ferias[]
  todasAsLinhas: RegistroDe['linhasDoMes'][]
  todasAsComplementares: RegistroDe['complementares'][]
  linhasDeTodasAsComplementares: RegistroDe['linhasDasComplementares'][]
  adiantamentosSeguintes: RegistroDe['adiantamentos'][]
  linhasDosAdiantamentosSeguintes: RegistroDe['linhasDosAdiantamentos'][]
  todosOsDecimos: Omit<DecimoFechado, 'linhas'>[]
  todasAsLinhasDoDecimo: (LinhaGuardada<LinhaDoDecimoFechado> & { id: string })[]
  acompanhamentos: AfastamentoInss[]
  recadosDosMesesPagos: RecadoDoMesFechado[]
  todosOsLancamentos: LancamentoDaPrevia[]
  travasLiberadas: LiberacaoDeTrava[]
}

/**
 * The keys are the query names: what `buscasDaFolha` returns plus the fields of `Historico`.
 */
export type RegistrosDoAcerto = Omit<RegistrosDaFolha, 'biblioteca'> & Historico

/**
 * Collections that can be filtered by `funcionarioId`, among them the ones ending in `_linhas`. A
 * payroll collection that matches neither this nor the special cases in `estreitar` keeps its
 * payroll filters alone and is read for everybody, so a new one with an owner belongs in this
 * list.
 */
const DE_UMA_PESSOA =
  /^(escalas|escalas_zeradas|ocorrencias_detalhe|rescisoes|turnos|diarias_do_mes|lancamentos_previa|.+_linhas)$/
/**
 * Anchored at both ends: `postos` and `postos_risco` match, other names that begin alike do not.
 */
const DE_UM_POSTO = /^postos(_risco)?$/

export const buscaDasLotacoes = (funcionarioId: string): Busca<'escalas'> => ({
  colecao: 'escalas',
  filtros: [['funcionarioId', '==', funcionarioId]],
})

/** As consultas da folha, estreitadas a uma pessoa e aos postos em que esteve: nenhuma cresce com o tamanho da empresa. */
export function buscasDoAcerto(funcionarioId: string, competencia: Mes, lotacoes: readonly Lotacao[]) {
  const daPessoa: Filtro = ['funcionarioId', '==', funcionarioId]
  // Repeated posts collapse into one, and sorting gives the same filter for the same posts in
  // whatever order the allocations came. An allocation without a post counts as '-'.
  const postos = [...new Set(lotacoesVividas(lotacoes).map(({ postoId }) => postoId || '-'))].sort()
  // The order of the cases matters, since the first match decides. The person's own record and the
  // posts are sought by document id and drop the payroll filters; orders and per-person
  // collections add the person to the filters they already had.
  const estreitar = ({ colecao, filtros }: Busca): Busca => {
    if (colecao === 'funcionarios') return { colecao, filtros: [[CAMPO_ID, '==', funcionarioId]] }
    if (colecao.startsWith(PEDIDOS))
      return { colecao, filtros: [['pessoasIds', 'array-contains', funcionarioId], ...filtros] }
    // With no allocations the list would be empty, so '-' stands in and the `in` filter still has
    // a value to compare.
    if (DE_UM_POSTO.test(colecao)) return { colecao, filtros: [[CAMPO_ID, 'in', postos.length ? postos : ['-']]] }
    return { colecao, filtros: DE_UMA_PESSOA.test(colecao) ? [daPessoa, ...filtros] : filtros }
  }
  const dela = (colecao: string): Busca => ({ colecao, filtros: [daPessoa] })
  const depois: Filtro = ['competencia', '>', competencia]
  // The `Record` type makes the compiler demand a query for each field of `Historico`. Headers of
  // complementary payrolls and of the 13th salary have no owner to filter by, so they are read
  // whole, while their lines come for this person alone. The advances are strictly after the month
  // of leaving.
  const doHistorico: Record<keyof Historico, Busca> = {
    todasAsAusencias: dela('ocorrencias_do_ponto'),
    todosOsMotivos: dela('ocorrencias_detalhe'),
    todasAsZeradas: dela('escalas_zeradas'),
    todasAsFerias: dela('ferias'),
    todasAsLinhas: dela('folhas_fechadas_linhas'),
    todasAsComplementares: { colecao: 'folhas_complementares', filtros: [] },
    linhasDeTodasAsComplementares: dela('folhas_complementares_linhas'),
    adiantamentosSeguintes: { colecao: 'adiantamentos_fechados', filtros: [depois] },
    linhasDosAdiantamentosSeguintes: { colecao: 'adiantamentos_fechados_linhas', filtros: [daPessoa, depois] },
    todosOsDecimos: { colecao: DECIMO_COM_LINHAS.colecao, filtros: [] },
    todasAsLinhasDoDecimo: dela(DECIMO_COM_LINHAS.linhas),
    acompanhamentos: dela(COLECAO_AFASTAMENTOS_INSS),
    recadosDosMesesPagos: dela('recados_do_mes_fechado'),
    todosOsLancamentos: dela('lancamentos_previa'),
    travasLiberadas: {
      colecao: 'liberacoes_de_trava',
      filtros: [['alvo', '==', alvoDaTrava('funcionarios', funcionarioId)]],
    },
  }
  // Names must not repeat between the two groups: the results become the keys of one object, where
  // a later entry would replace an earlier one.
  return [
    ...Object.entries(buscasDaFolha(competencia)).map(([nome, busca]) => ({ nome, ...estreitar(busca) })),
    ...Object.entries(doHistorico).map(([nome, busca]) => ({ nome, ...busca })),
  ]
}

/**
 * One loose shape for headers and lines alike, since both go through the same recount.
 */
type Lido = { id: string } & Partial<Cabecalho> & Partial<LinhaGuardada>

/** De cada fechamento só se leu a linha da pessoa: os cabeçalhos passam a contar só essa. */
export function juntarRegistrosDoAcerto(
  leituras: readonly { nome: string; colecao: string; data: readonly Lido[] }[],
): RegistrosDoAcerto {
  const listas = leituras.map(({ nome, colecao, data }) => {
    // Header and lines find each other by name: the lines of `x` are in `x_linhas`. They are
    // gathered from whichever queries read that collection, not from a single one.
    const suasLinhas = leituras.filter(outra => outra.colecao === `${colecao}_linhas`).flatMap(outra => outra.data)
    // Two queries may bring the same line, one for the month and one for the history. Keyed by id
    // it counts once; otherwise one line would give a total of 2.
    const linhas = [...mapaPorId(suasLinhas).values()]
    const recontar = (lido: Lido): Lido => {
      if (!lido.linhasGuardadas) return lido
      // A header that announced 300 lines, one of them this person's, leaves here with a total of
      // 1, or 0 if the person is not in it. The rest of `linhasGuardadas` is kept, and the record
      // read is copied, not changed.
      const total = linhas.filter(({ registroId }) => registroId === lido.id).length
      return { ...lido, linhasGuardadas: { ...lido.linhasGuardadas, total } }
    }
    return [nome, data.map(recontar)]
  })
  return Object.fromEntries(listas)
}

/**
 * The first read cannot join the parallel ones, because its posts shape their filters. If one read
 * fails, the whole promise rejects and no partial settlement comes out.
 */
export async function lerRegistrosDoAcerto(ler: Ler, funcionarioId: string, competencia: Mes) {
  const lotacoes = await ler('escalas', ...buscaDasLotacoes(funcionarioId).filtros)
  const buscas = buscasDoAcerto(funcionarioId, competencia, lotacoes)
  return juntarRegistrosDoAcerto(
    await Promise.all(buscas.map(async busca => ({ ...busca, data: await ler(busca.colecao, ...busca.filtros) }))),
  )
}

export const folhasDaPessoa = ({ fechadas, todasAsLinhas }: RegistrosDoAcerto): FolhaFechada[] =>
  comAsLinhas(fechadas, todasAsLinhas)

export const complementaresDaPessoa = ({
  todasAsComplementares,
  linhasDeTodasAsComplementares,
}: RegistrosDoAcerto): FolhaComplementar[] => comAsLinhas(todasAsComplementares, linhasDeTodasAsComplementares)

/** O que se adiantou à pessoa nos meses depois do da saída. */
export const adiantadoNosSeguintes = (registros: RegistrosDoAcerto, hoje: Dia) =>
  comAsLinhas(registros.adiantamentosSeguintes, registros.linhasDosAdiantamentosSeguintes)
    .filter(adiantamento => !adiantamento.reabertoEm && primeiroDiaDoAdiantamento(adiantamento) <= hoje)
    .flatMap(({ competencia, linhas }) => linhas.map(({ centavos }) => ({ competencia, centavos })))

export const decimosDaPessoa = ({ todosOsDecimos, todasAsLinhasDoDecimo }: RegistrosDoAcerto): DecimoFechado[] =>
  comAsLinhas(todosOsDecimos, todasAsLinhasDoDecimo)

export function ausenciasComMotivo({
  todasAsAusencias,
  todosOsMotivos,
}: Pick<RegistrosDoAcerto, 'todasAsAusencias' | 'todosOsMotivos'>): Ausencia[] {
  const detalhes = mapaPorId(todosOsMotivos)
  // The absence is spread last, so it wins where both have a field. An absence without details
  // stays as it was, and details without an absence are left out.
  return todasAsAusencias.map(ausencia => ({ ...detalhes.get(ausencia.id), ...ausencia }))
}

/**
 * Presumes records of a single person: `contagens` is looked up by the `funcionarioId` of the
 * first entry in `todasAsZeradas`.
 */
type RegistrosDosAfastamentos = Pick<
  RegistrosDoAcerto,
  'todasAsAusencias' | 'todosOsMotivos' | 'todasAsZeradas' | 'todasAsFerias' | 'contagens'
>

/** O que diz quem pagou cada dia em que a pessoa esteve afastada. */
export const afastamentosNoContrato = (registros: RegistrosDosAfastamentos) => ({
  periodos: registros.todasAsZeradas,
  ausencias: ausenciasComMotivo(registros),
  ferias: registros.todasAsFerias,
  contagens: registros.contagens?.[registros.todasAsZeradas[0]?.funcionarioId ?? ''],
})
