/*
 * Gathers the records from which diasQueFaltou works out the days a person missed. A generator
 * holds the plan: it yields lists of queries and gets the results back, without knowing how they
 * are fetched. The two exported functions drive it, one awaiting the reads in parallel and the
 * other calling a synchronous lookup, so both follow the same queries and rules.
 */
import { CAMPO_ID, type Filtro } from '@nuvem/comum/consulta'
import type { Cabecalho, LinhaGuardada } from '@nuvem/comum/linhas'
import type { Dia } from '@/data/calendario/dias'
import type { Ler } from '@/data/leituras/colecoes'
import type { FeriadosDoAmbiente } from '@/escalas/agenda/feriadosDosPostos'
import type { Busca } from '@/escalas/batidas/batidasReunidas'
import { lotacoesVividas } from '@/escalas/jornada/lotacoesVividas'
import type { Lotacao, Posto } from '@/escalas/tipos'
import { comAsLinhasLidas } from '@/folha/calculo/registrosDaFolha'
import { type CabecalhoDaFolha, FOLHA_COM_LINHAS, type LinhaDaFolhaFechada } from '@/folha/folhaFechada'
import type { AjusteDeFrequencia, BatidasReunidas } from '@/ponto/tipos'
import { diasQueFaltou } from './diasQueFaltou'
import type { Ferias, Ocorrencia } from './tipos'

type Linha = LinhaGuardada<LinhaDaFolhaFechada> & { id: string }
type Folha = CabecalhoDaFolha & Cabecalho

/**
 * Sorted so that the same set of ids gives the same query, whatever order the rows came in.
 */
const semRepetir = (ids: readonly string[]) => [...new Set(ids)].sort()
const porId = (colecao: string, ids: readonly string[]): Busca => ({ colecao, filtros: [[CAMPO_ID, 'in', ids]] })

/** Em duas levas: dos postos e dos meses de ponto, só se leem os que a primeira mostra que interessam. */
function* contaDaPessoa(funcionarioId: string): Generator<readonly Busca[], Dia[], unknown[]> {
  const dela: Filtro = ['funcionarioId', '==', funcionarioId]
  // Results are matched by position: the names, the queries and the types in the cast must keep
  // the same order, and the cast hides a mismatch from the compiler.
  const [ausencias, ajustes, ferias, lotacoes, linhas, configs] = (yield [
    { colecao: 'ocorrencias_do_ponto', filtros: [dela] },
    { colecao: 'frequencia_ajustes', filtros: [dela] },
    { colecao: 'ferias', filtros: [dela] },
    { colecao: 'escalas', filtros: [dela] },
    { colecao: FOLHA_COM_LINHAS.linhas, filtros: [dela] },
    porId('config', ['dp']),
  ]) as [Ocorrencia[], AjusteDeFrequencia[], Ferias[], Lotacao[], Linha[], FeriadosDoAmbiente[]]

  // Cuts each discounted day to its month, as 2025-03-14 to 2025-03; a row without diasDeFalta
  // adds nothing.
  const meses = linhas.flatMap(({ linha: { diasDeFalta = [] } }) => diasDeFalta.map(dia => dia.slice(0, 7)))
  // These lists can be empty, as when the person has no closed payroll rows, and the query then
  // goes out with an empty 'in' filter.
  const [folhas, postos, reunidas] = (yield [
    porId(FOLHA_COM_LINHAS.colecao, semRepetir(linhas.map(({ registroId }) => registroId))),
    porId('postos', semRepetir(lotacoesVividas(lotacoes).flatMap(({ postoId }) => postoId || []))),
    { colecao: 'pontos_do_mes', filtros: [dela, ['competencia', 'in', semRepetir(meses)]] },
  ]) as [Folha[], Posto[], BatidasReunidas[]]

  // A reaberta é o que se pagou, até outra pagar o mês.
  const fechadas = folhas.flatMap(({ competencia, reabertaEm }) => (reabertaEm ? [] : competencia))
  // With one March sheet reopened and another closed, only the closed one counts; while no closed
  // March exists, the reopened one still does.
  const valem = folhas.filter(({ competencia, reabertaEm }) => !reabertaEm || !fechadas.includes(competencia))
  return diasQueFaltou({
    ausencias,
    ajustes,
    ferias,
    lotacoes,
    postos,
    config: configs[0] ?? null,
    descontados: comAsLinhasLidas(valem, linhas).flatMap(folha =>
      folha.linhas.flatMap(({ diasDeFalta = [] }) => diasDeFalta),
    ),
    batidas: reunidas.flatMap(({ batidas }) => batidas.map(batida => ({ ...batida, funcionarioId }))),
  })
}

export async function lerDiasQueFaltou(ler: Ler, funcionarioId: string): Promise<Dia[]> {
  const conta = contaDaPessoa(funcionarioId)
  let passo = conta.next()
  // The first next() runs to the first yield, and each later one hands over a round of results.
  // Promise.all keeps the order of the queries, which the generator relies on.
  while (!passo.done)
    passo = conta.next(await Promise.all(passo.value.map(({ colecao, filtros }) => ler(colecao, ...filtros))))
  return passo.value
}

/** O mesmo, para as regras de gravação, que perguntam sem esperar. */
export function procurarDiasQueFaltou(procurar: (busca: Busca) => unknown[], funcionarioId: string): Dia[] {
  const conta = contaDaPessoa(funcionarioId)
  let passo = conta.next()
  while (!passo.done) passo = conta.next(passo.value.map(busca => procurar(busca)))
  return passo.value
}
