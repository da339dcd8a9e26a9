/*
 * Compares what each night adds up to now with what its invoice charged, and returns a sentence
 * per night that differs, keyed by event id. A difference is considered settled when a later
 * invoice of the same client carries it exactly as a surcharge or discount. Nights are walked by
 * date, and each adjustment is used up by the first night it matches.
 */
import { compararValores } from '@nuvem/comum/consulta'
import { diaEMes } from '@/data/calendario/textos'
import { somaDe } from '@/data/empresa/somaDe'
import { comInicialMaiuscula } from '@/data/texto/basico'
import { formatarCentavos } from '@/data/texto/dinheiro'
import type { NumerosDoEvento } from '@/eventos/noite/contasDaNoite'
import type { Evento } from '@/eventos/tipos'
import type { FaturaDeEvento } from '../tipos'
import { noiteSeCobra } from './fatura'

/**
 * As noites que somam outro valor do que a fatura cobra, e o que fazer: um check-in sem rede pode chegar depois de ela sair. Cada
 * acréscimo de uma fatura seguinte, no valor exato, acerta uma delas.
 */
export function noitesForaDaFatura(
  eventos: readonly Evento[],
  numerosDe: (evento: Evento) => Pick<NumerosDoEvento, 'receita'>,
  faturas: readonly FaturaDeEvento[],
): Map<string, string> {
  const validas = faturas.filter(({ status }) => status !== 'cancelada')
  // Cancelled invoices are already out, so a night billed again points to the invoice in force. If
  // two remain for one night, the later in the list wins.
  const faturaDe = new Map(validas.flatMap(fatura => fatura.eventoIds.map(id => [id, fatura] as const)))
  const acertos = new Set(validas.filter(f => f.acrescimoCentavos || f.descontoCentavos))
  const frases = new Map<string, string>()
  for (const evento of eventos.toSorted((a, b) => compararValores(a.data, b.data))) {
    const fatura = faturaDe.get(evento.id)
    if (!fatura || !noiteSeCobra(evento)) continue
    const { numero, clienteId, eventoIds, itens, status } = fatura
    const cobrado = somaDe(
      itens.filter(({ eventoId }) => eventoId === evento.id),
      ({ totalCentavos }) => totalCentavos,
    )
    const { receita } = numerosDe(evento)
    // Positive when the night is worth more than was charged: 120000 against 100000 leaves 20000,
    // which needs a surcharge of exactly 20000. With 95000 it is -5000, matched by a discount of
    // 5000, hence the changed sign below.
    const falta = receita - cobrado
    if (!falta) continue
    const acerto = [...acertos].find(
      f =>
        f.clienteId === clienteId &&
        f.numero > numero &&
        (falta > 0 ? f.acrescimoCentavos : -f.descontoCentavos) === falta,
    )
    if (acerto) {
      // Removed so that one surcharge of 20000 cannot settle two nights that are each 20000 short.
      acertos.delete(acerto)
      continue
    }
    // The date is only needed when the invoice covers more than one night.
    const daNoite = eventoIds.length > 1 ? ` pela noite de ${diaEMes(evento.data)}` : ''
    const acertar = `ponha a diferença como ${falta > 0 ? 'acréscimo' : 'desconto'} na próxima.`
    // A paga já não se cancela.
    const oQueFazer = status === 'paga' ? comInicialMaiuscula(acertar) : `Cancele-a e emita outra, ou ${acertar}`
    frases.set(
      evento.id,
      `A fatura ${numero} cobra ${formatarCentavos(cobrado)}${daNoite}, e a noite soma ${formatarCentavos(receita)}. ${oQueFazer}`,
    )
  }
  return frases
}
