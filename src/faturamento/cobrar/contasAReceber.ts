/*
 * Converts invoice data at two edges of accounts receivable: the external tax note someone typed
 * becomes a patch or a refusal, and a stored invoice becomes a CSV row.
 */
import { type Dia, ehDiaIso } from '@/data/calendario/dias'
import { centavosParaCsv, type LinhaDeCsv } from '@/data/csv/csv'
import { ehNumero, paraCentavos } from '../fatura/leitura'
import { lerSituacaoDaFatura } from '../fatura/situacaoDaFatura'
import type { Fatura } from '../tipos'

/** Sem o número, a série e o dia também se apagam. */
export function notaFiscalExterna(digitada: {
  numero: string
  serie: string
  dia: string
}): { recusa: string } | { patch: Partial<Fatura> } {
  const [numero, serie, dia] = [
    digitada.numero.trim().slice(0, 40),
    digitada.serie.trim().slice(0, 5),
    digitada.dia.trim(),
  ]
  // The date is required only when there is a number; with the number blank, whatever was typed as
  // date is not even checked.
  if (numero && !ehDiaIso(dia))
    return { recusa: 'Informe a data de emissão da nota — é ela que diz em que mês a nota entra na EFD-Reinf.' }
  // With an empty numero, && yields the empty string, so series "1" typed alone is saved as three
  // empty fields.
  return { patch: { numeroNotaFiscal: numero, serieNotaFiscal: numero && serie, dataNotaFiscal: numero && dia } }
}

const emReais = (centavos: unknown): string => (ehNumero(centavos) ? centavosParaCsv(paraCentavos(centavos)) : '')

/**
 * The month wins over the description: competencia "2025-03" gives "Ref. 2025-03". An empty
 * description falls through to "Avulsa" because the test is || and not ??.
 */
export const linhaCsvDeContaAReceber = (fatura: Fatura, nomeDoCliente: string, hoje: Dia): LinhaDeCsv => ({
  Cliente: nomeDoCliente,
  Referencia: fatura.competencia ? `Ref. ${fatura.competencia}` : fatura.descricao || 'Avulsa',
  Emissao: fatura.dataEmissao ?? '',
  Vencimento: fatura.dataVencimento ?? '',
  Pagamento: fatura.dataPagamento ?? '',
  Valor_R$: emReais(fatura.valorCentavos),
  Recebido_R$: emReais(fatura.valorPagoCentavos),
  Status: lerSituacaoDaFatura(fatura, hoje).rotulo,
  Numero: fatura.numero ?? '',
})
