/*
 * Splits one payment of a joined charge among its open invoices and returns either a refusal or
 * the patch for each invoice reached. The principal, without charges, is poured in due-date order
 * until it runs out. Before that, a single basis is picked for the whole charge, the balance by
 * the notes or the balance on the payment day, and it decides both the balances and the function
 * that records them. Nothing is saved here; the caller gets the lines and their explanation.
 */
import { faturaEmAberto } from '@/data/empresa/faturas'
import { somaDe } from '@/data/empresa/somaDe'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { saldoDaFatura } from '../../fatura/dinheiroDaFatura'
import { fecharamPelasNotas, receberPelaNota, registrarRecebimento } from '../../receber/registrarRecebimento'
import { saldoSePagoEm } from '../../retencoes/retencoesNaBaixa'
import type { Fatura, Recebimento } from '../../tipos'
import { numeroDaLinha, ordenarLinhasDaCobranca } from './situacaoDaCobranca'
import type { CobrancaAgrupada, FaturasPorId } from './tipos'

/**
 * Principal excludes the charges, so the invoice receives the sum of both. saldoAntesCentavos is
 * on the basis chosen for the payment, by the notes or by the day.
 */
interface ParteDoRecebimento {
  faturaId: string
  numero: string
  principalCentavos: number
  encargosCentavos: number
  saldoAntesCentavos: number
  saldoDepoisCentavos: number
  quitou: boolean
  patch: Partial<Fatura>
}

/**
 * Amounts are whole cents, so fractions and NaN are refused too. Charges must stay below the
 * amount: 50,00 received with 50,00 of charges would leave no principal.
 */
function recusaDosValores(valor: number, encargos: number): string | null {
  if (!Number.isInteger(valor) || valor <= 0) return 'Informe o valor recebido (maior que zero).'
  if (!Number.isInteger(encargos) || encargos < 0) return 'Juros/multa precisa ser um valor válido (zero ou mais).'
  return encargos >= valor ? 'Juros/multa não pode ser o valor inteiro — sobra nada para as faturas.' : null
}

function explicar({ numero, principalCentavos, encargosCentavos, quitou, saldoDepoisCentavos }: ParteDoRecebimento) {
  const encargos = encargosCentavos ? ` + ${formatarCentavos(encargosCentavos)} de juros/multa` : ''
  return `${numero}: ${formatarCentavos(principalCentavos)}${encargos} → ${quitou ? 'quitada' : `falta ${formatarCentavos(saldoDepoisCentavos)}`}`
}

/**
 * Callers must test recusa first: lines, shortfall and explanation exist only when it is null.
 */
export function distribuirRecebimento(
  cobranca: CobrancaAgrupada,
  faturas: FaturasPorId,
  recebimento: Recebimento,
): { recusa: string } | { recusa: null; linhas: ParteDoRecebimento[]; faltaCentavos: number; explicacao: string[] } {
  if (cobranca.status === 'desfeita') return { recusa: 'Esta cobrança foi desfeita — dê baixa em cada fatura.' }
  const encargos = recebimento.encargosCentavos ?? 0
  const recusa = recusaDosValores(recebimento.valorCentavos, encargos)
  if (recusa) return { recusa }

  const principal = recebimento.valorCentavos - encargos
  // Invoices that are gone from the map or no longer open are skipped, so a partly paid charge can
  // receive again.
  const doDia = ordenarLinhasDaCobranca(cobranca.faturas).flatMap(linha => {
    const fatura = faturas.get(linha.faturaId)
    if (!fatura || !faturaEmAberto(fatura)) return []
    const [pelaNota, noDia] = [saldoDaFatura(fatura), saldoSePagoEm(fatura, recebimento.em)]
    // Both balances are kept because the basis is not known yet; the invoice drops out only when
    // both are zero.
    return pelaNota || noDia ? { fatura, numero: numeroDaLinha(linha), pelaNota, noDia } : []
  })
  // The basis is decided from the whole principal, not invoice by invoice. Two notes worth
  // 1.907,00 each by the notes and 1.980,00 on the day close by the notes with 3.814,00, while
  // 3.500,00 goes by the day.
  const pelasNotas = fecharamPelasNotas(doDia, principal)
  const abertas = doDia.map(({ pelaNota, noDia, ...uma }) => ({ ...uma, saldo: pelasNotas ? pelaNota : noDia }))
  const total = somaDe(abertas, ({ saldo }) => saldo)
  if (!total) return { recusa: 'Nada a receber nesta cobrança — todas as faturas já estão pagas.' }
  // This refusal guarantees that the loop below can place all the principal and that the shortfall
  // is not negative.
  if (principal > total)
    return {
      recusa: `O valor recebido (sem juros/multa: ${formatarCentavos(principal)}) passa do que a cobrança ainda vale (${formatarCentavos(total)}) em ${formatarCentavos(principal - total)}. A sobra não tem fatura onde cair: se for juros ou multa, lance no campo próprio; se o cliente pagou a mais, dê baixa só do total e deixe a sobra para a conciliação lançar como recebimento avulso.`,
    }

  const linhas: ParteDoRecebimento[] = []
  let resta = principal
  for (const { fatura, numero, saldo } of abertas) {
    // Invoices after the money runs out get no line, so they are not patched with a payment of
    // zero.
    if (!resta) break
    const principalCentavos = Math.min(saldo, resta)
    // All the charges go to the first invoice paid; splitting them would need rounding.
    const encargosCentavos = linhas.length ? 0 : encargos
    // The recording function has to match the basis that gave the balance, or the invoice would
    // close at a different amount from the one distributed.
    const { patch, quitou, saldoDepois } = (pelasNotas ? receberPelaNota : registrarRecebimento)(fatura, {
      ...recebimento,
      valorCentavos: principalCentavos + encargosCentavos,
      encargosCentavos,
      agrupamentoId: cobranca.id,
    })
    linhas.push({
      faturaId: fatura.id,
      numero,
      principalCentavos,
      encargosCentavos,
      quitou,
      patch,
      saldoAntesCentavos: saldo,
      saldoDepoisCentavos: saldoDepois,
    })
    resta -= principalCentavos
  }
  const faltaCentavos = total - principal
  const explicacao = [
    `Ordem: a fatura que vence antes recebe primeiro (${linhas.length} de ${abertas.length} recebem agora).`,
    ...linhas.map(explicar),
    faltaCentavos
      ? `Faltam ${formatarCentavos(faltaCentavos)} para quitar a cobrança inteira.`
      : 'A cobrança fica quitada.',
  ]
  return { recusa: null, linhas, faltaCentavos, explicacao }
}
