/*
 * Checks the eSocial block of a ficha as typed and, when it passes, returns it ready to store.
 * conferirBlocoEsocial lays the draft over the saved block, runs REGRAS over the result until one
 * of them objects, and only then turns the weekly hours into a number. Rules return a message or
 * false, and nothing here writes or throws: the outcome travels in the tagged BlocoConferido,
 * whose campo tells the caller which field to point at.
 */
import type { Dia } from '@/data/calendario/dias'
import { cnpjValido } from '@/data/texto/documento'
import type { EsocialDaFicha } from '../tipos'

/** Os números como o formulário os tem enquanto se digita. */
export type RascunhoDoEsocial = Omit<EsocialDaFicha, 'jornada'> & {
  /**
   * The hours may still be text such as "42,5"; null stays allowed and means something other than
   * a missing jornada when the block is rebuilt.
   */
  jornada?: (Omit<NonNullable<EsocialDaFicha['jornada']>, 'qtdHrsSem'> & { qtdHrsSem?: number | string }) | null
}

export interface BlocoAConferir {
  /** A pessoa pode mudar o bloco. */
  pode: boolean
  mudou: boolean
  salvo: EsocialDaFicha | undefined
  rascunho: RascunhoDoEsocial
  admissao: Dia | undefined
}

export type BlocoConferido =
  | { tipo: 'nada' }
  | { tipo: 'erro'; motivo: string; campo: keyof EsocialDaFicha }
  | { tipo: 'ok'; esocial: EsocialDaFicha }

/**
 * Zero is not empty, so 0 hours still reaches the range check and is refused.
 */
const vazio = (valor: unknown): boolean => valor === undefined || valor === null || valor === ''
const temDigitos = (valor: unknown, quantos: number): boolean => new RegExp(`^\\d{${quantos}}$`).test(String(valor))
/** "42,5" é como se digita. */
export const lerNumero = (valor: unknown): number => Number(String(valor).replace(',', '.'))
/**
 * Text that gives no number becomes NaN, which fails both comparisons and so counts as out of
 * range.
 */
const entre = (valor: unknown, de: number, ate: number): boolean => lerNumero(valor) >= de && lerNumero(valor) <= ate

/**
 * Days are compared as ISO text, with the admission cut to its first ten characters. A transfer on
 * the admission day itself is refused: 2026-05-02 fails against 2026-05-02, 2026-05-03 passes.
 * Without an admission, the order is not checked.
 */
function faltaNaTransferencia({ transferencia }: RascunhoDoEsocial, admissao: Dia | undefined): string | false {
  if (!transferencia) return false
  const { cnpjAnterior, dtTransf } = transferencia
  if (!cnpjValido(cnpjAnterior)) return 'Transferência: o CNPJ da empresa de onde a pessoa veio não é válido.'
  if (!dtTransf) return 'Transferência: diga o dia em que a pessoa passou para esta empresa.'
  return (
    !!admissao &&
    dtTransf <= admissao.slice(0, 10) &&
    'Transferência: o dia da transferência tem de ser depois da admissão original (a da ficha).'
  )
}

export const erroDasHorasPorSemana = (horas: unknown): string | false =>
  !entre(horas, 1, 70) && 'As horas por semana precisam ser um número entre 1 e 70.'

type Regra = (bloco: RascunhoDoEsocial, admissao: Dia | undefined) => string | false

/** Na ordem em que a pessoa corrige: a primeira que falha é a que ela lê. */
const REGRAS: readonly (readonly [campo: keyof EsocialDaFicha, regra: Regra])[] = [
  ['jornada', ({ jornada }) => !vazio(jornada?.qtdHrsSem) && erroDasHorasPorSemana(jornada?.qtdHrsSem)],
  [
    'codMunicNascto',
    ({ codMunicNascto: codigo }) =>
      !vazio(codigo) && !temDigitos(codigo, 7) && 'O município de nascimento é o código IBGE de 7 números.',
  ],
  [
    'codMunicEndereco',
    ({ codMunicEndereco: codigo }) =>
      !vazio(codigo) &&
      !temDigitos(codigo, 7) &&
      'O município do endereço é o código IBGE de 7 números (use "Pelo CEP").',
  ],
  [
    'cnpjSindCategProf',
    ({ cnpjSindCategProf: cnpj }) => !vazio(cnpj) && !temDigitos(cnpj, 14) && 'O CNPJ do sindicato tem 14 números.',
  ],
  [
    'dtBase',
    ({ dtBase }) =>
      !vazio(dtBase) && !(entre(dtBase, 1, 12) && Number.isInteger(dtBase)) && 'A data-base é um mês (1 a 12).',
  ],
  [
    'aprendiz',
    ({ aprendiz }) =>
      !!aprendiz &&
      !['1', '2'].includes(aprendiz.indAprend ?? '') &&
      'Diga se a aprendizagem é contratação direta ou indireta.',
  ],
  ['transferencia', faltaNaTransferencia],
]

/** Confere o que foi mudado sobre o que está guardado: os campos que o formulário não mostra ficam. */
export function conferirBlocoEsocial({ pode, mudou, salvo, rascunho, admissao }: BlocoAConferir): BlocoConferido {
  if (!pode || !mudou) return { tipo: 'nada' }
  // The merge is shallow: a key in the draft wins even when null, and a draft jornada replaces the
  // saved one whole.
  const bloco = { ...salvo, ...rascunho }
  for (const [campo, regra] of REGRAS) {
    const motivo = regra(bloco, admissao)
    if (motivo) return { tipo: 'erro', motivo, campo }
  }
  const { jornada, ...outros } = bloco
  // A null jornada is kept as null, while an undefined one leaves no key at all.
  if (!jornada) return { tipo: 'ok', esocial: { ...outros, ...(jornada === null && { jornada }) } }
  const { qtdHrsSem, ...horario } = jornada
  // Empty hours drop the key instead of storing 0, which is what lerNumero('') would give.
  const horas = vazio(qtdHrsSem) ? {} : { qtdHrsSem: lerNumero(qtdHrsSem) }
  return { tipo: 'ok', esocial: { ...outros, jornada: { ...horario, ...horas } } }
}
