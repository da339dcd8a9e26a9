/*
 * Reads, compares and words the three dated terms of a contract: salary, job title and working
 * hours. Values arrive as unknown, so each goes through the normaliser of its own field before it
 * is compared, returned as the current term or turned into display text. A salary or working-hours
 * value that cannot be read becomes null, while the job title stays a string.
 */
import { ehMapa } from '@nuvem/comum/valores'
import { aparado } from '@/data/texto/basico'
import { formatarCentavos } from '@/data/texto/dinheiro'
import type { Funcionario } from '../tipos'
import type { JornadaDoContrato, TermosDoContrato } from './tipos'

/**
 * This order is also the output order of camposDe, so a change that touches salary and job title
 * lists the salary first whatever the key order of the stored object.
 */
export const CAMPOS_DO_CONTRATO = ['salarioCentavos', 'cargo', 'jornada'] as const

export type CampoDoContrato = (typeof CAMPOS_DO_CONTRATO)[number]
/**
 * Required removes only the undefined of the optional keys: salary and working hours may still be
 * null, the job title may not.
 */
export type ValorDoContrato<C extends CampoDoContrato = CampoDoContrato> = Required<TermosDoContrato>[C]

export type FichaDoContrato = Pick<
  Funcionario,
  'salarioCentavos' | 'cargo' | 'esocial' | 'vigenciasContratuais' | 'admissao' | 'desligamentoEm'
>

export const ROTULOS_DO_CONTRATO: Readonly<Record<CampoDoContrato, string>> = {
  salarioCentavos: 'salário',
  cargo: 'cargo',
  jornada: 'jornada',
}

/** Só o que a lei ou a convenção impõem pode ser devido desde antes do dia em que se registra. */
export const MOTIVOS_DA_MUDANCA = {
  promocao: { rotulo: 'Promoção', aceitaDtEf: false },
  aumento: { rotulo: 'Aumento por mérito ou acordo', aceitaDtEf: false },
  dissidio: { rotulo: 'Dissídio / convenção coletiva', aceitaDtEf: true },
  lei: { rotulo: 'Reajuste por lei', aceitaDtEf: true },
  funcao: { rotulo: 'Mudança de função', aceitaDtEf: false },
  jornada: { rotulo: 'Mudança de jornada', aceitaDtEf: false },
  outro: { rotulo: 'Outro motivo', aceitaDtEf: false },
} as const

export type MotivoDaMudanca = keyof typeof MOTIVOS_DA_MUDANCA

/**
 * Object.hasOwn keeps inherited names such as 'toString' from passing as a reason, which the in
 * operator would let through.
 */
export const ehMotivoDaMudanca = (motivo: unknown): motivo is MotivoDaMudanca =>
  typeof motivo === 'string' && Object.hasOwn(MOTIVOS_DA_MUDANCA, motivo)

function numeroDe(valor: unknown): number | null {
  // Text is converted only when something is left after trimming, because Number('') is 0 and a
  // blank field would otherwise read as zero. '36.5' gives 36.5, while '36,5' gives NaN and then
  // null.
  const numero = aparado(valor) ? Number(valor) : valor
  return typeof numero === 'number' && Number.isFinite(numero) ? numero : null
}

export function normalizarJornada(valor: unknown): JornadaDoContrato | null {
  if (!ehMapa(valor)) return null
  const jornada: JornadaDoContrato = {}
  // The fixed insertion order is what lets mesmoTermo compare two values through JSON.stringify.
  for (const campo of ['tpJornada', 'tmpParc', 'dscJorn'] as const)
    if (aparado(valor[campo])) jornada[campo] = aparado(valor[campo])
  const horas = numeroDe(valor.qtdHrsSem)
  // Compared with null rather than by truthiness, so 0 hours is kept.
  if (horas !== null) jornada.qtdHrsSem = horas
  if (typeof valor.horNoturno === 'boolean') jornada.horNoturno = valor.horNoturno
  return Object.keys(jornada).length ? jornada : null
}

function normalizarSalario(valor: unknown): number | null {
  const centavos = numeroDe(valor)
  // Zero, negative and fractional amounts all become null: '300000' reads as 300000, but 0 and
  // 1500.5 mean no salary.
  return centavos !== null && Number.isInteger(centavos) && centavos > 0 ? centavos : null
}

const NORMALIZAR: { [C in CampoDoContrato]: (valor: unknown) => ValorDoContrato<C> } = {
  salarioCentavos: normalizarSalario,
  cargo: aparado,
  jornada: normalizarJornada,
}

export const normalizarTermo = <C extends CampoDoContrato>(campo: C, valor: unknown): ValorDoContrato<C> =>
  NORMALIZAR[campo](valor)

/** A jornada normalizada tem sempre os campos na mesma ordem. */
export const mesmoTermo = (campo: CampoDoContrato, a: unknown, b: unknown): boolean =>
  JSON.stringify(normalizarTermo(campo, a)) === JSON.stringify(normalizarTermo(campo, b))

/**
 * A null term still counts as changed, since null is how a change removes the salary or the hours;
 * only undefined means untouched.
 */
export const camposDe = (termos: TermosDoContrato): CampoDoContrato[] =>
  CAMPOS_DO_CONTRATO.filter(campo => termos[campo] !== undefined)

/**
 * The working hours sit under esocial and the other two terms at the top level of the record. The
 * cast is needed because the comparison does not narrow the generic C.
 */
export const termoAtual = <C extends CampoDoContrato>(ficha: FichaDoContrato, campo: C): ValorDoContrato<C> =>
  normalizarTermo(campo, campo === 'jornada' ? ficha.esocial?.jornada : ficha[campo as 'cargo' | 'salarioCentavos'])

function textoDaJornada(jornada: JornadaDoContrato | null): string {
  if (!jornada) return 'sem jornada'
  const { dscJorn, tpJornada, qtdHrsSem, horNoturno } = jornada
  // The description wins over the type code, and absent parts are filtered out below. A jornada
  // with dscJorn '12x36', 36 hours and horNoturno true reads '12x36, 36 h/semana, com noturno'.
  const partes = [
    dscJorn ?? (tpJornada && `tipo ${tpJornada}`),
    qtdHrsSem !== undefined && `${qtdHrsSem.toLocaleString('pt-BR')} h/semana`,
    horNoturno !== undefined && (horNoturno ? 'com noturno' : 'sem noturno'),
  ]
  // tmpParc is not among the parts, so a jornada holding nothing else gets the fallback text.
  return partes.filter(Boolean).join(', ') || 'jornada sem descrição'
}

export function rotuloDoValorDoContrato(campo: CampoDoContrato, valor: unknown): string {
  if (campo === 'jornada') return textoDaJornada(normalizarJornada(valor))
  if (campo === 'cargo') return aparado(valor) || 'sem cargo'
  const centavos = normalizarSalario(valor)
  return centavos ? formatarCentavos(centavos) : 'sem salário'
}
