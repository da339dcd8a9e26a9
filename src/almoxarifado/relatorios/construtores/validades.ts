/*
 * Builds the expiry report in two forms: the CA of each EPI item, or the lots received through
 * stock entries. Both forms take the same path: days left are worked out against dados.hoje, rows
 * outside the chosen window are dropped, the search is applied, and the rest is sorted with the
 * most overdue first. That single day count, negative once the date has passed and null without a
 * date, then drives the wording, the tone of the row and the summary. The summary and the table
 * are fed from the same filtered rows, so they agree.
 */
import { diasEntre } from '@/data/calendario/dias'
import { compararTexto, pluralizar } from '@/data/texto/basico'
import { type EpiComCa, itensDeEpiComCa } from '../../dados/quemTemOQue'
import { formatarQuantidade } from '../../saldos/quantidades'
import { saldoDoItem } from '../../saldos/saldo'
import { colunaDeData, colunaDeQuantidade, colunaDoItem, noTom } from '../colunas'
import type {
  ColunaDoRelatorio,
  DadosDosRelatorios,
  JanelaDeValidade,
  NumeroDoResumo,
  RecorteDoRelatorio,
  ResultadoDoRelatorio,
  TomDaLinha,
} from '../modelo'
import { juntos, linhasDoRecorte, procurar } from './comum'

export const JANELAS: Readonly<Record<JanelaDeValidade, string>> = {
  vencidos: 'Vencidos',
  30: 'Até 30 dias',
  60: 'Até 60 dias',
  90: 'Até 90 dias',
  todos: 'Todos',
}

/** O que já venceu cabe em todas as janelas. */
export function cabeNaJanela(dias: number | null, janela: JanelaDeValidade): boolean {
  if (janela === 'todos') return true
  if (dias === null) return false
  // The 'vencidos' case is split off because it is not numeric; the other keys convert straight to
  // a limit. With '30', -5, 0 and 30 fit and 31 does not; with 'vencidos' only -5 does, since a
  // date falling today has not expired yet.
  return janela === 'vencidos' ? dias < 0 : dias <= Number(janela)
}

const DIAS_DE_AVISO = 30
/**
 * Both limits of the warning belong to 'atencao': 0 and 30 days give 'atencao', 31 gives 'neutro'
 * and -1 gives 'grave'. A missing date is neutral, not an alarm.
 */
const tomDosDias = (dias: number | null): TomDaLinha => {
  if (dias === null || dias > DIAS_DE_AVISO) return 'neutro'
  return dias < 0 ? 'grave' : 'atencao'
}

function prazoPorExtenso(dias: number | null, semData: string): string {
  if (dias === null) return semData
  if (dias === 0) return 'Vence hoje'
  return dias < 0 ? `Venceu há ${pluralizar(-dias, 'dia', 'dias')}` : `Vence em ${pluralizar(dias, 'dia', 'dias')}`
}

/**
 * A missing date counts as the largest safe integer, so it sorts after real dates. Two missing
 * dates give 0, which lets the || in the callers fall through to the name.
 */
const semDataPorUltimo = (a: number | null, b: number | null): number =>
  (a ?? Number.MAX_SAFE_INTEGER) - (b ?? Number.MAX_SAFE_INTEGER)

/**
 * Works for both row types because it asks only for dias; each caller supplies the words for a
 * missing date. The screen cell reuses the exported text and adds only the tone.
 */
const colunaDoPrazo = <L extends { dias: number | null }>(semData: (linha: L) => string): ColunaDoRelatorio<L> => ({
  id: 'situacao',
  titulo: 'Situação',
  texto: linha => prazoPorExtenso(linha.dias, semData(linha)),
  celula: linha => noTom(prazoPorExtenso(linha.dias, semData(linha)), tomDosDias(linha.dias)),
})

/**
 * Counts just the rows it receives, already cut by window and search. Under 'vencidos' the 30-day
 * figure is therefore 0, even if other items are about to expire.
 */
const resumoDosPrazos = (rotulo: string, linhas: readonly { dias: number | null }[]): NumeroDoResumo[] => {
  const vencidos = linhas.filter(({ dias }) => dias !== null && dias < 0).length
  const perto = linhas.filter(({ dias }) => tomDosDias(dias) === 'atencao').length
  return [
    { rotulo, valor: formatarQuantidade(linhas.length) },
    { rotulo: 'Vencidos', valor: formatarQuantidade(vencidos), tom: vencidos ? 'grave' : 'neutro' },
    { rotulo: 'Vencem em 30 dias', valor: formatarQuantidade(perto), tom: perto ? 'atencao' : 'neutro' },
  ]
}

function doCa(recorte: RecorteDoRelatorio, dados: DadosDosRelatorios): ResultadoDoRelatorio<EpiComCa> {
  const linhas = procurar(
    itensDeEpiComCa(dados.itens, dados.hoje).filter(({ dias }) => cabeNaJanela(dias, recorte.janelaValidade)),
    recorte.busca,
    ({ item }) => item.nome,
    ({ item }) => juntos(item.codigo, item.epi?.ca),
  ).toSorted((a, b) => semDataPorUltimo(a.dias, b.dias) || compararTexto(a.item.nome, b.item.nome))
  return {
    linhas,
    colunas: [
      colunaDoItem(({ item }) => ({ item, nome: item.nome })),
      { id: 'ca', titulo: 'CA', texto: ({ item }) => item.epi?.ca || '—' },
      colunaDeData('validade', 'Validade do CA', ({ item }) => item.epi?.caValidade),
      colunaDeData('consulta', 'Consultado em', ({ item }) => item.epi?.caConsultadoEm, 'nunca'),
      colunaDoPrazo(({ situacao }) => (situacao === 'sem_ca' ? 'Sem CA no cadastro' : 'Sem a data de validade')),
      colunaDeQuantidade('saldo', 'Saldo', {
        // An empty localId means no location filter, so it is turned into undefined before the
        // balance is asked for.
        valor: ({ item }) => saldoDoItem(dados.saldos.get(item.id), recorte.localId || undefined).saldo,
        unidade: ({ item }) => item.unidade || 'un',
      }),
    ],
    chave: ({ item }) => item.id,
    tomDaLinha: ({ dias }) => tomDosDias(dias),
    resumo: resumoDosPrazos('EPI', linhas),
    notas: [
      'O EPI comprado com o CA dentro da validade pode continuar a ser entregue, respeitada a validade do próprio equipamento. Confira a data na consulta oficial e atualize o cadastro do item.',
    ],
    vazio: 'Nenhum EPI com o CA nesta janela.',
  }
}

/**
 * One row per entry line, not per lot number: the same lot received twice gives two rows, each
 * with its own quantity.
 */
interface Lote {
  chave: string
  itemId: string
  nome: string
  lote: string
  validade: string
  fornecedor: string
  /**
   * What came in on that entry, which says nothing of how much is left.
   */
  entrou: number
  unidade: string
  dias: number | null
}

function dosLotes(recorte: RecorteDoRelatorio, dados: DadosDosRelatorios): ResultadoDoRelatorio<Lote> {
  // The year's lines are handed over under the name linhasDoPeriodo, so lots come from the whole
  // year and not from the period in the filters. An entry qualifies with either a lot or an expiry
  // date.
  const entradas = linhasDoRecorte({ linhasDoPeriodo: dados.linhasDoAno }, recorte).filter(
    ({ tipo, lote, validadeLote }) => tipo === 'entrada' && (lote || validadeLote),
  )
  // The index keeps keys distinct when one document has several lines. It is taken before the
  // window filter and the sort, so neither of them changes a row's key.
  const lotes = entradas.map(
    (linha, i): Lote => ({
      chave: `${linha.documentoId}|${i}`,
      itemId: linha.itemId,
      nome: linha.tamanho ? `${linha.itemNome} (${linha.tamanho})` : linha.itemNome,
      lote: linha.lote,
      validade: linha.validadeLote,
      fornecedor: linha.fornecedorNome,
      entrou: linha.quantidade,
      unidade: linha.unidade,
      dias: diasEntre(dados.hoje, linha.validadeLote),
    }),
  )
  const linhas = procurar(
    lotes.filter(({ dias }) => cabeNaJanela(dias, recorte.janelaValidade)),
    recorte.busca,
    ({ nome }) => nome,
    ({ lote, fornecedor }) => juntos(lote, fornecedor),
  ).toSorted((a, b) => semDataPorUltimo(a.dias, b.dias) || compararTexto(a.nome, b.nome))
  return {
    linhas,
    colunas: [
      colunaDoItem(({ itemId, nome }) => ({ nome, item: dados.itensPorId.get(itemId) })),
      { id: 'lote', titulo: 'Lote', texto: ({ lote }) => lote || '—' },
      colunaDeData('validade', 'Validade', ({ validade }) => validade),
      colunaDoPrazo(() => 'Sem a data de validade'),
      { id: 'fornecedor', titulo: 'Fornecedor', texto: ({ fornecedor }) => fornecedor || '—' },
      colunaDeQuantidade('entrou', 'Entrou', { valor: ({ entrou }) => entrou, unidade: ({ unidade }) => unidade }),
      colunaDeQuantidade('saldo', 'Saldo do item', {
        // The balance belongs to the item, so two lots of one item repeat the same figure; adding
        // this column up would count it twice.
        valor: ({ itemId }) => saldoDoItem(dados.saldos.get(itemId), recorte.localId || undefined).saldo,
      }),
    ],
    chave: ({ chave }) => chave,
    tomDaLinha: ({ dias }) => tomDosDias(dias),
    resumo: resumoDosPrazos('Lotes', linhas),
    notas: [
      'Os lotes vêm das entradas dos últimos 365 dias. O estoque não separa de que lote saiu cada unidade: confira na prateleira o que ainda resta de cada um.',
    ],
    vazio: 'Nenhum lote com a validade nesta janela.',
  }
}

export function validades(recorte: RecorteDoRelatorio, dados: DadosDosRelatorios): ResultadoDoRelatorio {
  // The cast drops the row type. That holds as long as rows travel with the columns, chave and
  // tomDaLinha built beside them.
  return (recorte.validadeDe === 'ca' ? doCa(recorte, dados) : dosLotes(recorte, dados)) as ResultadoDoRelatorio
}
