/*
 * Lists the daily fees of a period with the amount that leaves the cash and the payment situation,
 * totals them by situation, and writes the same lines as a semicolon-separated sheet.
 * razaoDoPeriodo comes first, and csvDoRazao needs only its lines, plus the events to look up
 * house names.
 */
import { BOM_UTF8, celulaCsv, centavosParaCsv } from '@/data/csv/csv'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { type SituacaoDoPagamento, situacaoDoPagamentoDaPresenca } from '../pagamentoDaPresenca'
import { type RemessasPorId, saidaDaDiaria } from '../remessas/estadoDasDiarias'
import type { Evento } from '../tipos'
import type { PresencaDeEvento } from '../tiposDaNoite'

export interface LinhaDoRazao {
  presenca: PresencaDeEvento
  valor: number
  situacao: SituacaoDoPagamento
}

export interface RazaoDoPeriodo {
  linhas: LinhaDoRazao[]
  pendente: number
  retido: number
  emRemessa: number
  pago: number
  total: number
}

export function razaoDoPeriodo(presencas: readonly PresencaDeEvento[], remessas: RemessasPorId): RazaoDoPeriodo {
  // Sorted by night, oldest first; returning 0 for equal dates keeps the order in which the
  // presences came.
  const linhas = presencas
    .map(presenca => ({
      presenca,
      valor: saidaDaDiaria(presenca, remessas).valorCentavos,
      situacao: situacaoDoPagamentoDaPresenca(presenca),
    }))
    .sort((a, b) => (a.presenca.data < b.presenca.data ? -1 : a.presenca.data > b.presenca.data ? 1 : 0))
  // Without a situation it adds up every line, which is how the total is made.
  const somar = (situacao?: SituacaoDoPagamento) =>
    linhas.reduce((soma, linha) => soma + (!situacao || linha.situacao === situacao ? linha.valor : 0), 0)
  return {
    linhas,
    pendente: somar('pendente'),
    retido: somar('retido'),
    emRemessa: somar('em_remessa'),
    pago: somar('pago'),
    total: somar(),
  }
}

const CABECALHO = 'Data;Evento;Prestador;CPF;Funcao;Valor;Situacao'

export function csvDoRazao({ linhas }: Pick<RazaoDoPeriodo, 'linhas'>, eventos: readonly Evento[]): string {
  const porId = mapaPorId(eventos)
  const texto = linhas.map(({ presenca, valor, situacao }) => {
    const { data, eventoId, prestadorNome, cpf, funcao } = presenca
    // A presence whose event is not in the list still gets its row, only without a house name.
    const casa = porId.get(eventoId)?.localNome
    return [data, casa, prestadorNome, cpf, funcao, centavosParaCsv(valor), situacao].map(celulaCsv).join(';')
  })
  // The byte order mark goes first so that spreadsheet programs read the accents as UTF-8. The
  // header's column order must match the array built for each row.
  return BOM_UTF8 + [CABECALHO, ...texto].join('\n')
}
