/*
 * Turns a lot into what gets downloaded: a pipe-delimited neutral text, flat rows for CSV and
 * Excel, a base file name and a sentence about what was left out. The neutral text is also the
 * input of the lot's SHA-256, so it has to be reproducible from the stored header and entries
 * alone. The rows don't take part in that hash.
 */
import { centavosParaCsv, dataParaCsv } from '@/data/csv/csv'
import { pluralizar } from '@/data/texto/basico'
import { limparDocumento } from '@/data/texto/documento'
import {
  type CabecalhoDoLote,
  type ForaDoLote,
  type LancamentoExportado,
  type LoteDeExportacao,
  type MotivoDeFicarFora,
  ORIGENS_DO_LANCAMENTO,
} from './tipos'

// Mudar a forma de um campo faz o resumo de todo lote já guardado deixar de conferir.
const limpo = (texto: string | undefined): string => (texto ?? '').replace(/[|\p{Cc}\s]+/gu, ' ').trim()
const emData = (dia: string): string => dataParaCsv(dia).replaceAll('/', '')
/**
 * Every record opens and closes with a pipe and ends in CRLF; an empty field still takes its
 * place, as in "|N||", so positions never shift.
 */
const registro = (...campos: (string | number)[]): string => `|${campos.join('|')}|\r\n`

/**
 * Each entry becomes one I200, one I250 per posting line and a closing H001 with the origin.
 * Absent origin fields pass through limpo and come out empty.
 */
export const registrosDoLancamento = ({ num, data, valor, ind, partidas, origem, estornoDe }: LancamentoExportado) => [
  registro('I200', limpo(num), emData(data), centavosParaCsv(valor), ind, ''),
  ...partidas.map(({ conta, ccus, valor, dc, documento, historico }) =>
    registro('I250', limpo(conta), limpo(ccus), centavosParaCsv(valor), dc, limpo(documento), '', limpo(historico)),
  ),
  registro('H001', origem.tipo, ...[origem.id, origem.categoria, origem.posto, origem.contrato, estornoDe].map(limpo)),
]

export function arquivoNeutroDoLote(cabecalho: CabecalhoDoLote, lancamentos: readonly LancamentoExportado[]): string {
  const { cnpj, competencia, planoDeContas, geradoEm, numero, empresaNome } = cabecalho
  const campos = [limparDocumento(cnpj), competencia.replace('-', ''), limpo(planoDeContas), emData(geradoEm), numero]
  const linhas = [
    registro('0000', 'TARVO_NEUTRO', '1', ...campos, limpo(empresaNome)),
    ...lancamentos.flatMap(registrosDoLancamento),
  ]
  // The closing record counts itself: 15 lines before it give |9999|16|.
  return linhas.join('') + registro('9999', linhas.length + 1)
}

/**
 * One row per posting line, so an entry with three of them repeats its number, date and origin
 * three times.
 */
export const linhasDoLote = (lancamentos: readonly LancamentoExportado[]): Record<string, string>[] =>
  lancamentos.flatMap(({ num, data, partidas, origem, estornoDe }) =>
    partidas.map(({ conta, dc, valor, documento, historico }) => ({
      Lançamento: num,
      Data: dataParaCsv(data),
      Conta: conta,
      'D/C': dc,
      Valor: centavosParaCsv(valor),
      Documento: documento,
      Histórico: historico,
      Origem: ORIGENS_DO_LANCAMENTO[origem.tipo] ?? origem.tipo,
      'Id no sistema': origem.id,
      Categoria: origem.categoria ?? '',
      'Estorno de': estornoDe ?? '',
    })),
  )

/**
 * The number is padded to four digits: lot 1 of 2026-03 for sul gives lote-0001-2026-03-sul.
 */
export const nomeDosArquivos = (lote: Pick<LoteDeExportacao, 'numero' | 'competencia' | 'empresaId'>): string =>
  `lote-${String(lote.numero).padStart(4, '0')}-${lote.competencia}-${lote.empresaId}`

const MOTIVOS: [MotivoDeFicarFora, singular: string, plural: string][] = [
  ['semEmpresa', 'documento sem empresa', 'documentos sem empresa'],
  ['canceladas', 'cancelado', 'cancelados'],
  ['previstas', 'fatura prevista (ainda não emitida)', 'faturas previstas (ainda não emitidas)'],
  [
    'semCompetencia',
    'despesa sem data de competência (o financeiro preenche)',
    'despesas sem data de competência (o financeiro preenche)',
  ],
  [
    'folha',
    'lançamento da folha (o escritório lança pela folha)',
    'lançamentos da folha (o escritório lança pela folha)',
  ],
]

/**
 * Reasons with a zero or missing count are skipped and the rest follow the order of MOTIVOS; with
 * nothing left out the result is an empty string.
 */
export const resumoForaDoLote = (fora: ForaDoLote = {}): string =>
  MOTIVOS.flatMap(([motivo, um, varios]) => (fora[motivo] ? pluralizar(fora[motivo], um, varios) : [])).join(' · ')
