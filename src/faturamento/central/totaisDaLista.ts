/*
 * Reckons what each invoice contributes to the list in cents, then sums it for the totals or turns
 * it into CSV rows. Both exported consumers go through dinheiroNaLista, so the screen totals and
 * the spreadsheet rest on the same figures for the same day. That function keeps its last answer
 * per invoice object in a module-level map, and falls back to contarDinheiro when the day changes.
 * Amounts stay whole cents until centavosParaCsv formats them.
 */
import type { Dia } from '@/data/calendario/dias'
import { centavosParaCsv, type LinhaDeCsv } from '@/data/csv/csv'
import { faturaCancelada, faturaEmAberto, faturaPrevista } from '@/data/empresa/faturas'
import { principalRecebido, resumoDoDinheiroDaFatura } from '../fatura/dinheiroDaFatura'
import { competenciaDaFatura } from '../fatura/faturaNoTempo'
import { lerVencimento } from '../fatura/vencimento'
import { saldoEmAbertoDaFatura } from '../retencoes/retencoesNaBaixa'
import type { Fatura } from '../tipos'
import { ROTULOS_DO_TIPO_DE_ORIGEM, tipoDeOrigem } from './origemDaFatura'

/**
 * The summary's own balance is taken out under the name pelaNota so that the spread cannot put it
 * back as saldoCentavos, which here comes from saldoEmAbertoDaFatura. With 10500 received and
 * 10000 of it principal, encargosCentavos is 500. For an open invoice with pelaNota 9500 and a
 * balance of 10000, naoRetidoCentavos is 500.
 */
function contarDinheiro(fatura: Fatura, dia: Dia) {
  const { saldoCentavos: pelaNota, ...dinheiro } = resumoDoDinheiroDaFatura(fatura)
  const saldoCentavos = saldoEmAbertoDaFatura(fatura, dia)
  return {
    ...dinheiro,
    encargosCentavos: dinheiro.recebidoCentavos - principalRecebido(fatura),
    porEmitirCentavos: faturaPrevista(fatura) ? pelaNota : 0,
    naoRetidoCentavos: faturaEmAberto(fatura) ? saldoCentavos - pelaNota : 0,
    saldoCentavos,
  }
}

/**
 * Keyed by the object itself, not by its id: a reread invoice that arrives as a new object is
 * counted again, while one changed in place would keep its old figures.
 */
const lembrados = new WeakMap<Fatura, { dia: Dia; dinheiro: ReturnType<typeof contarDinheiro> }>()

/** Com o saldo que se cobra: a prevista não tem. Fica lembrado nesse dia, porque a lista soma e ordena tudo a cada filtro. */
export function dinheiroNaLista(fatura: Fatura, dia: Dia) {
  const lembrado = lembrados.get(fatura)
  if (lembrado?.dia === dia) return lembrado.dinheiro
  const dinheiro = contarDinheiro(fatura, dia)
  // One day per invoice: asking for another day overwrites the entry.
  lembrados.set(fatura, { dia, dinheiro })
  return dinheiro
}

export function totaisDaLista(faturas: readonly Fatura[], hoje: Dia) {
  const totais = {
    quantidade: faturas.length,
    canceladas: 0,
    brutoCentavos: 0,
    retidoCentavos: 0,
    liquidoCentavos: 0,
    recebidoCentavos: 0,
    encargosCentavos: 0,
    porEmitirCentavos: 0,
    naoRetidoCentavos: 0,
    saldoCentavos: 0,
  }
  for (const fatura of faturas) {
    // A cancelled invoice stays in quantidade but adds no money: three invoices with one cancelled
    // give quantidade 3, canceladas 1 and the sums of the other two.
    if (faturaCancelada(fatura)) {
      totais.canceladas++
      continue
    }
    const dinheiro = dinheiroNaLista(fatura, hoje)
    totais.brutoCentavos += dinheiro.brutoCentavos
    totais.retidoCentavos += dinheiro.retidoCentavos
    totais.liquidoCentavos += dinheiro.liquidoCentavos
    totais.recebidoCentavos += dinheiro.recebidoCentavos
    totais.encargosCentavos += dinheiro.encargosCentavos
    totais.porEmitirCentavos += dinheiro.porEmitirCentavos
    totais.naoRetidoCentavos += dinheiro.naoRetidoCentavos
    totais.saldoCentavos += dinheiro.saldoCentavos
  }
  return totais
}

interface ContextoDaPlanilha {
  hoje: Dia
  cliente: (id: string) => string | undefined
  empresa: (id: string | undefined) => string | undefined
  situacao: (fatura: Fatura) => string
}

/**
 * Cancelled invoices get a row here too, so a column's sum can differ from totaisDaLista.
 */
export const linhasParaExportar = (faturas: readonly Fatura[], { hoje, ...nomes }: ContextoDaPlanilha): LinhaDeCsv[] =>
  faturas.map(fatura => {
    const dinheiro = dinheiroNaLista(fatura, hoje)
    return {
      Numero: fatura.numero ?? '',
      Cliente: nomes.cliente(fatura.clienteId) ?? '',
      Empresa: nomes.empresa(fatura.empresaId) ?? '',
      Competencia: competenciaDaFatura(fatura),
      Emissao: fatura.dataEmissao ?? '',
      Vencimento: lerVencimento(fatura).bruto,
      Situacao: nomes.situacao(fatura),
      Origem: ROTULOS_DO_TIPO_DE_ORIGEM[tipoDeOrigem(fatura)],
      Descricao: fatura.descricao ?? '',
      Bruto: centavosParaCsv(dinheiro.brutoCentavos),
      Retido: centavosParaCsv(dinheiro.retidoCentavos),
      Creditos: centavosParaCsv(dinheiro.creditoCentavos),
      Liquido: centavosParaCsv(dinheiro.liquidoCentavos),
      Recebido: centavosParaCsv(dinheiro.recebidoCentavos),
      Saldo: centavosParaCsv(dinheiro.saldoCentavos),
    }
  })
