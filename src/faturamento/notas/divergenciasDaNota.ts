/*
 * Compares an authorised note with its invoice as it stands now and lists what no longer agrees.
 * `divergenciasDaNota` checks cancellation, gross value and later credit, then `nasRetencoes`
 * recalculates the withholdings and compares them tax by tax. The checks are independent, so one
 * invoice can yield several entries.
 */
import type { BaseParaCalculo } from '@/data/base/linhas'
import type { TributoRetido } from '@/data/base/tributosRetidos'
import { faturaCancelada } from '@/data/empresa/faturas'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { brutoDaFatura, creditoDepoisDe } from '../fatura/dinheiroDaFatura'
import type { Fatura, NotaFiscalServico } from '../tipos'
import { retencoesDaNota } from './retencoesDaNota'
import { notaAutorizada } from './situacaoDaNota'
import type { ValoresDaNota } from './tipos'

/**
 * The two amounts are absent when the divergence is not about money, as with a cancelled invoice.
 */
export interface DivergenciaDaNota {
  texto: string
  faturaCentavos?: number
  notaCentavos?: number
}

function nasRetencoes(fatura: Fatura, nota: ValoresDaNota, baseLegal?: BaseParaCalculo): DivergenciaDaNota[] {
  const { inss, irrf, pis, cofins, csll, iss, problema } = retencoesDaNota(fatura, baseLegal)
  // PIS, COFINS and CSLL are compared as one sum: 650 + 3000 + 1000 against 4650 is no divergence.
  // ISS counts on the note's side only when withheld, otherwise as 0.
  const pares: Record<TributoRetido, [rotulo: string, naFatura: number, naNota: number]> = {
    inss: ['INSS', inss, nota.inssCentavos],
    irrf: ['IRRF', irrf, nota.irrfCentavos],
    pcc: ['PIS/COFINS/CSLL', pis + cofins + csll, nota.pisCentavos + nota.cofinsCentavos + nota.csllCentavos],
    iss: ['ISS retido', iss?.valorCentavos ?? 0, nota.issRetido ? nota.issCentavos : 0],
  }
  // If the withholdings could not be worked out, `problema` silences the whole list, since the
  // figures would not be worth comparing.
  return Object.values(pares)
    .filter(([, naFatura, naNota]) => !problema && naFatura !== naNota)
    .map(([tributo, faturaCentavos, notaCentavos]) => ({
      texto: `${tributo}: a fatura retém ${formatarCentavos(faturaCentavos)} e a nota diz ${formatarCentavos(notaCentavos)}.`,
      faturaCentavos,
      notaCentavos,
    }))
}

export function divergenciasDaNota(
  fatura: Fatura,
  nota: NotaFiscalServico | null,
  baseLegal?: BaseParaCalculo,
): DivergenciaDaNota[] {
  // A note that is missing or not authorised has nothing to diverge from.
  if (!nota || !notaAutorizada(nota)) return []
  const bruto = brutoDaFatura(fatura)
  // A substituta leva o valor cheio de novo: cobrá-la pelo crédito de antes dela não teria fim.
  const credito = creditoDepoisDe(fatura, nota.criadaEm)
  const daNota = nota.valores.servicoCentavos
  return [
    faturaCancelada(fatura) && {
      texto: 'A fatura foi cancelada e a nota fiscal continua valendo — cancele (ou substitua) a nota.',
    },
    bruto !== daNota && {
      texto: `O valor da fatura (${formatarCentavos(bruto)}) é diferente do valor da nota (${formatarCentavos(daNota)}).`,
      faturaCentavos: bruto,
      notaCentavos: daNota,
    },
    credito > 0 && {
      texto: `A fatura recebeu ${formatarCentavos(credito)} em nota(s) de crédito que a nota fiscal não reflete — avalie substituir a nota.`,
      faturaCentavos: credito,
      notaCentavos: 0,
    },
    ...nasRetencoes(fatura, nota.valores, baseLegal),
  ].filter(divergencia => !!divergencia)
}
