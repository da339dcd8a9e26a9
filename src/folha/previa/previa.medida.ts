/*
 * Measures what the payroll preview costs as ratios between two pieces of work, so that the limits
 * do not depend on how fast the machine is. Two invented companies, of 5,000 and 500 people, feed
 * the measures: growth with size, calculation against plain reading, one new punch against a whole
 * month, and reading with many closed months against one. The first three go through comparar, and
 * the last divides two text sizes.
 */
import { DIA_DAS_MEDIDAS, empresaGrande } from '@ferramentas/medidas/empresaGrande'
import { comparar, type Medir } from '@ferramentas/medidas/medida'
import { caminhoDaColecao } from '@nuvem/comum/caminhos'
import { passaNosFiltros } from '@nuvem/comum/consulta'
import { Lote } from '@nuvem/servidor/banco'
import { mesAnterior } from '@/data/calendario/dias'
import type { Acervo } from '@/data/demonstracao/partes'
import { criarMemoriaPorPessoa } from '@/escalas/batidas/memoriaPorPessoa'
import { abrirServidor } from '@/servidor'
import { calcularMes, type LinhaDoMes } from '../calculo/calcularMes'
import type { ContextoDaFolha } from '../calculo/contexto'
import { contextoDoAcervo } from '../calculo/contextoDoAcervo'
import { buscasDaFolha } from '../calculo/registrosDaFolha'
import { lerMesDaFolha } from '../calculo/servidor/mesDaFolha'
import { checkupDoMes } from './checkupDoMes'

/**
 * The first seven characters of the date are its year and month, as in "2026-11" for "2026-11-30".
 */
const MES = DIA_DAS_MEDIDAS.slice(0, 7)
const PEDIDO = { competencia: MES, empresaId: '', hoje: DIA_DAS_MEDIDAS }
const LINHAS = 'folhas_fechadas_linhas'

/**
 * Returns a function so that comparar can repeat the work. The context is ready before that
 * function runs, so building it stays outside what is repeated.
 */
const abrir = (contexto: ContextoDaFolha) => async () => checkupDoMes(contexto, await calcularMes(contexto))

/**
 * Applies each search's own filters to the records in memory, giving one list per search. A record
 * that two searches match appears in both lists and weighs twice.
 */
const registrosLidos = (acervo: Acervo) =>
  Object.values(buscasDaFolha(MES)).map(({ colecao, filtros }) =>
    acervo(colecao).filter(dados => passaNosFiltros(filtros, { id: dados.id, dados })),
  )

const AMBIENTE = 'medida'
const DOCUMENTOS_POR_COMMIT = 500

/** Do armazém até o checkup, contra o que nenhuma prévia evita: ler os mesmos registros. */
async function contraLer(acervo: Acervo): Promise<number> {
  const servidor = await abrirServidor({ porta: 0, memoria: true, registro: 'calado' })
  const lidas = Object.values(buscasDaFolha(MES)).map(({ colecao }) => colecao)
  // The Set writes a collection once even when several searches share it or when one of the four
  // added names is already among them.
  for (const colecao of new Set([...lidas, 'pontos', 'ocorrencias', 'frequencia_ajustes', 'ferias'])) {
    const documentos = acervo(colecao)
    // With 1,200 documents this makes three commits, of 500, 500 and 200; an empty collection
    // makes none.
    for (let i = 0; i < documentos.length; i += DOCUMENTOS_POR_COMMIT) {
      const lote = new Lote()
      // The id leaves the data because it becomes the last part of the document's path.
      for (const { id, ...dados } of documentos.slice(i, i + DOCUMENTOS_POR_COMMIT))
        lote.mesclar(`${caminhoDaColecao(AMBIENTE, colecao)}/${id}`, dados)
      await servidor.banco.semGatilhos().escrever(lote)
    }
  }
  const ler = () => lerMesDaFolha(servidor.banco, AMBIENTE, PEDIDO)
  /** As batidas vêm fechadas, e só se abrem as de quem se pede: a prévia pede as de todos. */
  const lerEAbrir = async () => {
    const { pontos } = (await ler()).ponto
    for (const id of pontos.keys()) pontos.get(id)
  }
  // Both sides read the month again on every run, so the ratio is the whole preview over its own
  // reading. The server is closed even when the comparison fails.
  return comparar(5, async () => abrir(await ler())(), lerEAbrir).finally(() => servidor.fechar())
}

/**
 * The memory and the map are created once and shared by every run of the returned function. Each
 * run swaps one person's list for a new array and leaves the other people's arrays as the same
 * objects.
 */
function comUmaBatidaNova(contexto: ContextoDaFolha) {
  const memoria = criarMemoriaPorPessoa<LinhaDoMes>()
  const pontos = new Map(contexto.ponto.pontos)
  // Takes the first person of the map, so the company needs at least one person with punches.
  const [id, dela] = [...pontos][0]!
  return () => {
    // The copy starts from the original list every time, so the list is one punch longer than at
    // first and does not grow with the runs.
    pontos.set(id, [...dela, { ...dela[0]! }])
    return calcularMes({ ...contexto, ponto: { ...contexto.ponto, pontos } }, { memoria })
  }
}

/** Os bytes que a prévia lê quando os últimos meses estão todos fechados. */
function bytesComFechados(acervo: Acervo, meses: number): number {
  // The month of the last record serves as a model: its lines are copied into every month wanted,
  // so the months have equal weight and only their number changes.
  const todas = acervo<{ id: string; competencia: string }>(LINHAS)
  const deUmMes = todas.filter(({ competencia }) => competencia === todas.at(-1)?.competencia)
  const competencias = [mesAnterior(MES)]
  // Walks backwards from the month before the measured one. From 2026-11 and with three months
  // wanted, the list is 2026-10, 2026-09 and 2026-08.
  while (competencias.length < meses) competencias.push(mesAnterior(competencias.at(-1)!))
  const emCadaMes = (registros: readonly object[]) =>
    competencias.flatMap(competencia => registros.map(registro => ({ ...registro, competencia })))
  // These two collections take the place of the real ones during the filtering; the others still
  // come from the company as it is.
  const trocadas: Record<string, object[]> = {
    [LINHAS]: emCadaMes(deUmMes),
    folhas_fechadas: emCadaMes(acervo('folhas_fechadas').slice(-2)),
  }
  return JSON.stringify(registrosLidos((colecao => trocadas[colecao] ?? acervo(colecao)) as Acervo)).length
}

export const medir: Medir = async () => {
  const acervo = await empresaGrande(5_000)
  const menor = await empresaGrande(500)
  const grande = contextoDoAcervo(acervo, PEDIDO)
  const pequena = contextoDoAcervo(menor, PEDIDO)
  // Ten times more people would give 10 if the cost grew in step with them, so the limit of 12
  // leaves a fifth of slack. In the last measure, 1.05 allows 24 closed months to read at most 5%
  // more than one.
  return [
    {
      nome: 'a prévia de um mês: 5.000 pessoas ÷ 500',
      valor: await comparar(3, abrir(grande), abrir(pequena)),
      limite: 12,
    },
    {
      nome: 'a prévia de 500 pessoas ÷ ler os registros dela',
      valor: await contraLer(menor),
      limite: 7,
    },
    {
      nome: 'uma batida nova na prévia de 5.000 pessoas, em % de calcular todas',
      valor: 100 * (await comparar(3, comUmaBatidaNova(grande), () => calcularMes(grande))),
      limite: 1,
    },
    {
      nome: 'o que a prévia lê com 24 meses fechados ÷ com um',
      valor: bytesComFechados(acervo, 24) / bytesComFechados(acervo, 1),
      limite: 1.05,
    },
  ]
}
