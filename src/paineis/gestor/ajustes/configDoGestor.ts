/*
 * Turns whatever the two settings documents contain into complete, typed settings. Each field is
 * checked on its own, and a missing or malformed one gets a default instead of an error, so one
 * bad value does not lose the rest. The settings screen uses the same two normalizers for reading
 * and for saving, which keeps both sides in one shape.
 */
import { comoMapa } from '@nuvem/comum/valores'
import { ehHoraDigitada } from '@/data/ui/formulario/dataDigitada'
import { reguasPorId } from '../reguas'
import { porSetor, type SetorDoGestor } from '../setores'

/** Os documentos de `config`, só do Admin; o segundo diz quem lê e a quem se cobra. */
export const DOCUMENTO_DO_GESTOR = 'gestor'
export const DOCUMENTO_PRIVADO_DO_GESTOR = 'gestor_privado'

/**
 * The keys are what gets stored and the values are what people read. Renaming a key makes settings
 * saved with the old one read as gerente.
 */
export const NIVEIS = {
  assistente: 'Assistente',
  supervisor: 'Supervisor',
  gerente: 'Gerente',
  diretor: 'Diretor',
} as const
export type NivelDoCargo = keyof typeof NIVEIS

export const TONS = {
  direto: 'Direto',
  cordial: 'Cordial',
  didatico: 'Didático',
} as const
export type TomDoRelatorio = keyof typeof TONS

export interface ConfigDoSetorDoGestor {
  ligado: boolean
  horario: string
  /** Domingo é 0. */
  dias: number[]
  /** O nível de quem vai ler o relatório. */
  cargo: NivelDoCargo
  tom: TomDoRelatorio
  /**
   * Lists what is off, so a rule that is not mentioned counts as on.
   */
  regrasDesligadas: string[]
}

export interface ConfigPrivadaDoGestor {
  /** Quem lê o relatório de cada setor. */
  leitores: Record<SetorDoGestor, string[]>
  /** A quem se cobra cada régua; a que não está aqui vai a todos do papel do setor. */
  responsaveis: Record<string, string[]>
  orientacoes: Record<SetorDoGestor, string>
}

export const LIMITE_DAS_ORIENTACOES = 1_500

const HORARIO = '07:00'
const DIAS_UTEIS = [1, 2, 3, 4, 5]

const textosDe = (valor: unknown): string[] =>
  Array.isArray(valor) ? [...new Set(valor.filter(um => um && typeof um === 'string'))] : []
const chaveDe = <T extends object>(opcoes: T, valor: unknown, padrao: keyof T): keyof T =>
  typeof valor === 'string' && Object.hasOwn(opcoes, valor) ? (valor as keyof T) : padrao

/**
 * Returns valid days once each in week order: [5, 1, 1, 9] becomes [1, 5]. An empty list is kept
 * as a choice of no days, while a list with nothing usable, such as [9], falls back to Monday to
 * Friday.
 */
function lerDias(valor: unknown): number[] {
  if (!Array.isArray(valor)) return DIAS_UTEIS
  const dias = [0, 1, 2, 3, 4, 5, 6].filter(dia => valor.includes(dia))
  return valor.length && !dias.length ? DIAS_UTEIS : dias
}

export function normalizarConfigDoSetor(valor: unknown, setor: SetorDoGestor): ConfigDoSetorDoGestor {
  const { ligado, horario, dias, cargo, tom, regrasDesligadas } = comoMapa(valor)
  return {
    ligado: ligado === true,
    horario: typeof horario === 'string' && ehHoraDigitada(horario) ? horario : HORARIO,
    dias: lerDias(dias),
    cargo: chaveDe(NIVEIS, cargo, 'gerente'),
    tom: chaveDe(TONS, tom, 'direto'),
    regrasDesligadas: textosDe(regrasDesligadas).filter(id => reguasPorId.get(id)?.setor === setor),
  }
}

export function normalizarConfigPrivada(valor: unknown): ConfigPrivadaDoGestor {
  const cru = comoMapa(valor)
  const leitores = comoMapa(cru.leitores)
  const orientacoes = comoMapa(cru.orientacoes)
  // Unknown rules and empty lists are dropped. An entry left with no one would hide that the rule
  // goes to everyone in the sector's role.
  const responsaveis = Object.entries(comoMapa(cru.responsaveis))
    .map(([regua, uids]) => [regua, textosDe(uids)] as const)
    .filter(([regua, uids]) => reguasPorId.has(regua) && uids.length)
  return {
    leitores: porSetor(setor => textosDe(leitores[setor])),
    responsaveis: Object.fromEntries(responsaveis),
    orientacoes: porSetor(setor => {
      const texto = orientacoes[setor]
      return typeof texto === 'string' ? texto.slice(0, LIMITE_DAS_ORIENTACOES) : ''
    }),
  }
}
