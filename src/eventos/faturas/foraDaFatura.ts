import { compararValores } from '@nuvem/comum/consulta'
import { diaEMes } from '@/data/calendario/textos'
import { somaDe } from '@/data/empresa/somaDe'
import { comInicialMaiuscula, emLista } from '@/data/texto/basico'
import { formatarCentavos } from '@/data/texto/dinheiro'
import type { NumerosDoEvento } from '../noite/contasDaNoite'
import type { Evento } from '../tipos'
import type { FaturaDeEvento } from '../tiposDaNoite'
import { jaPagoNoDesconto, noiteSeCobra } from './fatura'

interface PorAcertar {
  evento: Evento
  fatura: FaturaDeEvento
  cobrado: number
  receita: number
  falta: number
}

/** Mais somas do que estas já não dizem que noites foram. */
const MAIOR_PROCURA = 5_000

/** As que juntas fazem este valor: uma só, se alguma o faz; senão, as mais antigas. Nenhuma, se nada o soma. */
function asQueSomam(porAcertar: readonly PorAcertar[], valorCentavos: number): readonly PorAcertar[] {
  if (!valorCentavos) return []
  const uma = porAcertar.find(({ falta }) => falta === valorCentavos)
  if (uma) return [uma]
  const somas = new Map<number, PorAcertar[]>([[0, []]])
  for (const noite of porAcertar)
    for (const [soma, juntas] of [...somas]) {
      const nova = soma + noite.falta
      const todas = [...juntas, noite]
      if (nova === valorCentavos) return todas
      if (!somas.has(nova) && somas.size < MAIOR_PROCURA) somas.set(nova, todas)
    }
  return []
}

/**
 * As noites que somam outro valor do que a fatura cobra, e o que fazer: um check-in sem rede pode chegar depois de ela sair. O
 * acréscimo, ou o desconto, de uma fatura seguinte acerta as noites que o somam: quem a emite junta as diferenças que vê.
 */
export function noitesForaDaFatura(
  eventos: readonly Evento[],
  numerosDe: (evento: Evento) => Pick<NumerosDoEvento, 'receita'>,
  faturas: readonly FaturaDeEvento[],
): Map<string, string> {
  const validas = faturas.filter(({ status }) => status !== 'cancelada')
  const faturaDe = new Map(validas.flatMap(fatura => fatura.eventoIds.map(id => [id, fatura] as const)))
  const porAcertar = new Set(
    eventos
      .toSorted((a, b) => compararValores(a.data, b.data))
      .flatMap((evento): PorAcertar[] => {
        const fatura = faturaDe.get(evento.id)
        if (!fatura || !noiteSeCobra(evento)) return []
        const daNoite = fatura.itens.filter(({ eventoId }) => eventoId === evento.id)
        const cobrado = somaDe(daNoite, ({ totalCentavos }) => totalCentavos)
        const { receita } = numerosDe(evento)
        return receita === cobrado ? [] : [{ evento, fatura, cobrado, receita, falta: receita - cobrado }]
      }),
  )
  const veioAntes = (fatura: FaturaDeEvento, seguinte: FaturaDeEvento) =>
    fatura.clienteId === seguinte.clienteId && fatura.numero < seguinte.numero
  const semNoites: { seguinte: FaturaDeEvento; texto: string }[] = []
  // O que a casa já tinha pago pelas noites de uma fatura não acerta as de outra.
  for (const seguinte of validas.toSorted((a, b) => compararValores(a.numero, b.numero)))
    for (const valorCentavos of [
      seguinte.acrescimoCentavos,
      jaPagoNoDesconto(seguinte, faturas) - seguinte.descontoCentavos,
    ]) {
      const deAntes = [...porAcertar].filter(({ fatura }) => veioAntes(fatura, seguinte))
      const acertadas = asQueSomam(deAntes, valorCentavos)
      for (const noite of acertadas) porAcertar.delete(noite)
      const oQue = `${valorCentavos > 0 ? 'um acréscimo' : 'um desconto'} de ${formatarCentavos(Math.abs(valorCentavos))}`
      if (valorCentavos && !acertadas.length) semNoites.push({ seguinte, texto: `${oQue} na ${seguinte.numero}` })
    }
  return new Map(
    [...porAcertar].map(({ evento, fatura, cobrado, receita, falta }) => {
      const { numero, eventoIds, status } = fatura
      const daNoite = eventoIds.length > 1 ? ` pela noite de ${diaEMes(evento.data)}` : ''
      const acertar = `ponha a diferença como ${falta > 0 ? 'acréscimo' : 'desconto'} na próxima.`
      // A paga já não se cancela.
      const oQueFazer = status === 'paga' ? comInicialMaiuscula(acertar) : `Cancele-a e emita outra, ou ${acertar}`
      const frase = `A fatura ${numero} cobra ${formatarCentavos(cobrado)}${daNoite}, e a noite soma ${formatarCentavos(receita)}. ${oQueFazer}`
      // A noite que muda depois de acertada já não o soma, e a diferença inteira cobrar-se-ia outra vez.
      const jaVai = semNoites.flatMap(({ seguinte, texto }) => (veioAntes(fatura, seguinte) ? texto : []))
      const soOResto = jaVai.length ? ` Já vai ${emLista(jaVai)}: se foi por isto, ponha só o que falta.` : ''
      return [evento.id, frase + soOResto] as const
    }),
  )
}
