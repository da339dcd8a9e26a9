/*
 * Lists what happened to invoices within a range of days: receipts on one side, credit notes and
 * cancellations on the other. Each entry becomes a flat row with its invoice's identification,
 * sorted newest first, and the totals are summed from those same rows, so list and totals agree.
 */
import type { Dia } from '@/data/calendario/dias'
import { diaNoFuso } from '@/data/calendario/fuso'
import { agruparPor } from '@/data/empresa/agruparPor'
import { faturaCancelada } from '@/data/empresa/faturas'
import { somaDoCampo } from '../emitir/totais'
import { brutoDaFatura, notasDeCreditoParaExibir } from '../fatura/dinheiroDaFatura'
import { diaDoCancelamentoDaFatura, recebimentosNoPeriodo } from '../fatura/faturaNoTempo'
import { rotuloDoMotivoDaNota } from '../fatura/notaDeCredito'
import type { Fatura } from '../tipos'

const daFatura = ({ id, clienteId, numero }: Fatura) => ({ faturaId: id, clienteId, numero: numero ?? '' })
/**
 * Rows of the same day compare as 0 and keep the order of the invoices, as the sort is stable.
 */
const maisNovoPrimeiro = (a: { em: Dia }, b: { em: Dia }) => Number(a.em < b.em) - Number(a.em > b.em)

/**
 * The key uses the receipt's position within the period, so it tells rows apart in one result but
 * may change with another range.
 */
export function recebimentosDoPeriodo(faturas: readonly Fatura[], de: Dia, ate: Dia) {
  const linhas = faturas
    .flatMap(fatura =>
      recebimentosNoPeriodo(fatura, de, ate).map(({ forma, contaBancariaId, ...recebimento }, i) => ({
        chave: `${fatura.id}:${i}`,
        ...daFatura(fatura),
        ...recebimento,
        forma: forma || 'Não informada',
        contaId: contaBancariaId ?? '',
      })),
    )
    .sort(maisNovoPrimeiro)
  // Groups the rows already filtered, largest total first. Receipts without an account share the
  // empty key.
  const por = (campo: 'forma' | 'contaId') =>
    [...agruparPor(linhas, linha => linha[campo])]
      .map(([chave, deles]) => ({
        chave,
        totalCentavos: somaDoCampo(deles, 'totalCentavos'),
        quantidade: deles.length,
      }))
      .sort((a, b) => b.totalCentavos - a.totalCentavos)
  return {
    linhas,
    quantidade: linhas.length,
    totalCentavos: somaDoCampo(linhas, 'totalCentavos'),
    principalCentavos: somaDoCampo(linhas, 'principalCentavos'),
    encargosCentavos: somaDoCampo(linhas, 'encargosCentavos'),
    porForma: por('forma'),
    porConta: por('contaId'),
  }
}

/**
 * The note's moment is reduced to a day in the time zone, so that it compares with the bounds of
 * the period.
 */
const creditosDe = (fatura: Fatura) =>
  notasDeCreditoParaExibir(fatura).map(nota => ({
    chave: `${fatura.id}:${nota.seq}`,
    tipo: 'credito' as const,
    ...daFatura(fatura),
    em: diaNoFuso(nota.em),
    por: nota.por,
    motivo: [rotuloDoMotivoDaNota(nota.motivo), nota.descricao].filter(Boolean).join(' — '),
    centavos: nota.centavos,
  }))

/**
 * Takes the author and the reason from the first place that has them, and shows the invoice's
 * gross amount, not its balance.
 */
const cancelamentoDe = (fatura: Fatura) => ({
  chave: fatura.id,
  tipo: 'cancelamento' as const,
  ...daFatura(fatura),
  em: diaDoCancelamentoDaFatura(fatura),
  por: fatura.cancelamento?.por || fatura.canceladaPor || '',
  motivo: fatura.cancelamento?.motivo || fatura.exclusao?.motivo || 'sem motivo registrado (cancelamento antigo)',
  centavos: brutoDaFatura(fatura),
})

export function creditosECancelamentos(faturas: readonly Fatura[], de: Dia, ate: Dia) {
  // An empty ate leaves the period open at the end. A row without a date is dropped, even when de
  // is empty too.
  const noPeriodo = ({ em }: { em: Dia }) => !!em && em >= de && (!ate || em <= ate)
  const creditos = faturas.flatMap(creditosDe).filter(noPeriodo)
  const cancelamentos = faturas.filter(faturaCancelada).map(cancelamentoDe).filter(noPeriodo)
  return {
    linhas: [...creditos, ...cancelamentos].sort(maisNovoPrimeiro),
    creditosCentavos: somaDoCampo(creditos, 'centavos'),
    canceladoCentavos: somaDoCampo(cancelamentos, 'centavos'),
  }
}
