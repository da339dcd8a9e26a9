/*
 * Takes the settings of the monthly inspection from config to form text, through the checks, and
 * back to the shape that is saved. Its whole-number range check also serves the form of the
 * notices.
 */
import type { ConfigDaFrota, PessoaDaFrota } from '../tipos'

export interface FormularioDaMensal {
  /** Enquanto se digitam, são texto. */
  intervaloDias: string
  avisoAntesDias: string
  responsaveis: PessoaDaFrota[]
}

/**
 * responsaveisUids has the last word: a person whose uid is not in it is left out of the form.
 */
export const formularioDaMensal = ({ mensal }: Pick<ConfigDaFrota, 'mensal'>): FormularioDaMensal => ({
  intervaloDias: `${mensal.intervaloDias}`,
  avisoAntesDias: `${mensal.avisoAntesDias}`,
  responsaveis: mensal.responsaveis.filter(({ uid }) => mensal.responsaveisUids.includes(uid)),
})

/**
 * Digits only, so '', '-1' and '30,5' are refused. Outer spaces do no harm, as Number ignores them
 * too.
 */
export const inteiroNaFaixa = (texto: string, de: number, ate: number): boolean =>
  /^\d+$/.test(texto.trim()) && Number(texto) >= de && Number(texto) <= ate

export const errosDaMensal = ({ intervaloDias, avisoAntesDias }: FormularioDaMensal) => ({
  intervaloDias: !inteiroNaFaixa(intervaloDias, 7, 120) && 'O prazo vai de 7 a 120 dias.',
  avisoAntesDias:
    !(inteiroNaFaixa(avisoAntesDias, 0, 15) && Number(avisoAntesDias) < Number(intervaloDias)) &&
    'O aviso antes vai de 0 a 15 dias (e menor que o prazo).',
})

/**
 * The uids are taken again from the people, which keeps the two lists in step.
 */
export const mensalAGravar = ({ intervaloDias, avisoAntesDias, responsaveis }: FormularioDaMensal) => ({
  mensal: {
    intervaloDias: Number(intervaloDias),
    avisoAntesDias: Number(avisoAntesDias),
    responsaveisUids: responsaveis.map(({ uid }) => uid),
    responsaveis,
  },
})
