/*
 * Holds the terms two companies agreed for their loan and decides which warnings a pair deserves.
 * `errosDoContratoDeMutuo` checks the form field by field, `conferirContratoDeMutuo` reduces that
 * to a list of messages, and `montarContratoDeMutuo` normalises the terms for saving without
 * checking them itself. `avisosDoPar` compares the balance with the saved terms and the date of
 * the last movement. Interest and tax are recorded and pointed out, not calculated.
 */
import { type Dia, diasEntre, ehDiaIso } from '@/data/calendario/dias'
import { diaBr } from '@/data/calendario/textos'
import type { ParEntreEmpresas } from './contaCorrente'

export const JUROS_DO_MUTUO = { 'a-definir': 'A definir', 'sem-juros': 'Sem juros', combinados: 'Combinados' } as const

export const IOF_DO_MUTUO = {
  'a-definir-contador': 'A definir pelo contador',
  'contador-recolhe': 'O contador calcula e recolhe',
  'nao-incide': 'Não incide, segundo o contador',
} as const

/**
 * The fields are optional, so half-filled terms are accepted; `montarContratoDeMutuo` fills the
 * gaps with the undecided options or null.
 */
export interface TermosDoMutuo {
  juros?: keyof typeof JUROS_DO_MUTUO
  taxaTexto?: string | null
  prazo?: Dia | null
  limiteCentavos?: number | null
  iof?: keyof typeof IOF_DO_MUTUO
  contratoAssinado?: boolean
  contratoEm?: Dia | null
  observacao?: string | null
}

/** Coleção `mutuos_contratos`: o que duas empresas combinaram. Juros e IOF quem calcula é o contador. */
export interface ContratoDeMutuo extends TermosDoMutuo {
  id: string
  a: string
  b: string
  atualizadoPor?: string | null
}

type Par = Pick<ParEntreEmpresas, 'a' | 'b'>

const DIAS_ATE_O_SALDO_PARAR = 90

/**
 * `a` and `b` must come in the order given by `paresEntreEmpresas`; swapped, they would point to a
 * different contract.
 */
export const idDoContratoDeMutuo = ({ a, b }: Par): string => `${a}__${b}`

/**
 * A field that passes gives `false`, so the result can feed the form directly. Empty dates pass,
 * because a deadline and a contract date are optional.
 */
export function errosDoContratoDeMutuo({ juros, taxaTexto, prazo, contratoEm, limiteCentavos }: TermosDoMutuo) {
  const limite = limiteCentavos ?? 0
  return {
    taxaTexto:
      juros === 'combinados' && !taxaTexto?.trim() && 'Juros combinados: escreva a taxa combinada (ex.: "1% ao mês").',
    prazo: !!prazo && !ehDiaIso(prazo) && 'O prazo não é uma data válida.',
    contratoEm: !!contratoEm && !ehDiaIso(contratoEm) && 'A data do contrato não é uma data válida.',
    limiteCentavos: !(Number.isFinite(limite) && limite >= 0) && 'O limite tem de ser um valor (zero = sem limite).',
  }
}

/**
 * `flatMap` drops the `false` entries and keeps the messages.
 */
export const conferirContratoDeMutuo = (termos: TermosDoMutuo): string[] =>
  Object.values(errosDoContratoDeMutuo(termos)).flatMap(erro => erro || [])

/**
 * Fields that depend on another are cleared when that other is off: the rate survives just with
 * combined interest, and the contract date just with a signed contract. A limit of zero is stored
 * as null, meaning no limit.
 */
export const montarContratoDeMutuo = (
  { a, b }: Par,
  termos: TermosDoMutuo,
  por: string | null,
): Omit<ContratoDeMutuo, 'id'> => ({
  a,
  b,
  juros: termos.juros ?? 'a-definir',
  taxaTexto: (termos.juros === 'combinados' && termos.taxaTexto?.trim()) || null,
  prazo: termos.prazo || null,
  limiteCentavos: Math.round(termos.limiteCentavos ?? 0) || null,
  iof: termos.iof ?? 'a-definir-contador',
  contratoAssinado: !!termos.contratoAssinado,
  contratoEm: (termos.contratoAssinado && termos.contratoEm) || null,
  observacao: termos.observacao?.trim() || null,
  atualizadoPor: por,
})

interface Situacao {
  par: ParEntreEmpresas
  contrato: TermosDoMutuo | null | undefined
  /** Falso para quem só vê uma das duas: do que elas combinaram não se sabe nada. */
  veOCombinado?: boolean
  brl: (centavos: number) => string
  hoje: Dia
  ultimoMovimento?: Dia
}

/**
 * `vale` is judged by truthiness; `avisosDoPar` discards the entry when it is falsy.
 */
type AvisoDoPar = [tom: 'atencao' | 'info', vale: unknown, texto: string]

export function avisosDoPar({ par, contrato, veOCombinado = true, brl, hoje, ultimoMovimento }: Situacao) {
  const saldo = Math.abs(par.saldoCentavos)
  // A settled pair gets no warnings, not even about a missing contract.
  if (!saldo) return []
  // A pair without a contract falls back to the undecided options, so it is warned about
  // signature, interest and tax.
  const {
    limiteCentavos,
    prazo,
    contratoAssinado,
    juros = 'a-definir',
    taxaTexto,
    iof = 'a-definir-contador',
  } = contrato ?? {}
  // When the day count is unknown, zero keeps the pair from being reported as idle.
  const parado = diasEntre(ultimoMovimento, hoje) ?? 0
  // The texts are built even for warnings that do not apply, hence the fallback for a missing
  // limit. Both limits are strict: a balance equal to the agreed limit passes, and the deadline
  // counts as overdue from the following day.
  const doCombinado: AvisoDoPar[] = [
    [
      'atencao',
      limiteCentavos && saldo > limiteCentavos,
      `O saldo de ${brl(saldo)} passou do limite combinado de ${brl(limiteCentavos ?? 0)}.`,
    ],
    [
      'atencao',
      ehDiaIso(prazo) && prazo < hoje,
      `O prazo combinado para devolver venceu em ${diaBr(prazo)} e ainda há ${brl(saldo)} em aberto.`,
    ],
    [
      'atencao',
      !contratoAssinado,
      'Sem contrato assinado entre as duas empresas. O contador costuma pedir o contrato do empréstimo — quando estiver assinado, marque aqui.',
    ],
    [
      'atencao',
      juros === 'a-definir',
      'Juros não definidos. O sistema não calcula juros: combine com o contador se haverá juros e como.',
    ],
    [
      'info',
      juros === 'combinados',
      `Juros combinados: ${taxaTexto || 'sem a taxa escrita'}. O sistema registra o combinado, não calcula — o lançamento dos juros é do contador.`,
    ],
    [
      'atencao',
      iof === 'a-definir-contador',
      'IOF a definir pelo contador. O sistema não calcula nem recolhe IOF sobre o empréstimo entre as empresas.',
    ],
  ]
  // From 2026-03-02 to 2026-06-01 is 91 days, which passes 90 and warns; one day earlier it would
  // not.
  const doSaldo: AvisoDoPar = [
    'info',
    parado > DIAS_ATE_O_SALDO_PARAR,
    `Saldo parado há ${parado} dias (último movimento em ${diaBr(ultimoMovimento)}).`,
  ]
  // Someone who cannot see the agreement gets just the idle warning, since an absent contract
  // could otherwise be mistaken for one that was not made.
  return [...(veOCombinado ? doCombinado : []), doSaldo].flatMap(([tom, vale, texto]) => (vale ? { tom, texto } : []))
}
