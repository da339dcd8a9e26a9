/*
 * Defines the bank reconciliation reminder and decides when it is due and who gets it. Stored data
 * of unknown shape goes through normalizarAlertaDeConciliacao first; the other functions rely on
 * the complete object it returns. The form, the validation and the server routine share these
 * rules, so a change here alters both what the screen announces and what is mailed.
 */
import { comoMapa } from '@nuvem/comum/valores'
import { type PartesNoFuso, partesNoFuso } from '@/data/calendario/fuso'
import { compararTexto } from '@/data/texto/basico'
import { ehHoraDigitada } from '@/data/ui/formulario/dataDigitada'
import type { Ator } from '@/sessao/permissoes/ator'
import { podeConciliar } from '@/sessao/permissoes/direitos'
import { idsDosGrupos } from '@/sessao/permissoes/perfil'

const MODOS = ['financeiro', 'grupos', 'usuarios'] as const
export const MAIOR_ESPERA_DO_DONO = 30

export interface AlertaDeConciliacao {
  ativo: boolean
  horario: string
  /** Domingo é 0. */
  dias: number[]
  canais: { tela: boolean; email: boolean; push: boolean }
  destinatarios: {
    modo: (typeof MODOS)[number]
    grupoIds: string[]
    uids: string[]
    /** Quem se soma ao modo "financeiro". */
    tambem: string[]
    incluirAdmins: boolean
  }
  /** Em dias úteis de atraso; 0 é nunca. */
  escalarParaDonoApos: number
}

const simOuNao = (valor: unknown, padrao: boolean) => (typeof valor === 'boolean' ? valor : padrao)
/**
 * Anything but an array becomes an empty list; blanks, non-strings and repeated ids are dropped.
 */
const comoIds = (valor: unknown): string[] =>
  Array.isArray(valor) ? [...new Set(valor.filter(id => id && typeof id === 'string'))] : []

/** Um documento estragado não esconde nem quebra o aviso: o que não se lê vale o padrão. */
export function normalizarAlertaDeConciliacao(valor: unknown): AlertaDeConciliacao {
  const { ativo, horario, dias, ...resto } = comoMapa(valor)
  const canais = comoMapa(resto.canais)
  const quem = comoMapa(resto.destinatarios)
  // Number(null) would give 0, which means never escalate. Turning null into NaN first makes an
  // absent value fall to the default of 3, while a stored 0 is kept; 45 is cut to 30 and -1 also
  // becomes 3.
  const espera = Number(resto.escalarParaDonoApos ?? Number.NaN)
  // Filtering the fixed week list sorts the days and removes repeats: [5, 1, 1, 7, '2'] becomes
  // [1, 5]. An empty array stays empty, so errosDoAlerta can refuse it.
  return {
    ativo: simOuNao(ativo, true),
    horario: typeof horario === 'string' && ehHoraDigitada(horario) ? horario : '09:00',
    dias: Array.isArray(dias) ? [0, 1, 2, 3, 4, 5, 6].filter(dia => dias.includes(dia)) : [1, 2, 3, 4, 5],
    canais: {
      tela: simOuNao(canais.tela, true),
      email: simOuNao(canais.email, true),
      push: simOuNao(canais.push, false),
    },
    destinatarios: {
      modo: MODOS.find(modo => modo === quem.modo) ?? 'financeiro',
      grupoIds: comoIds(quem.grupoIds),
      uids: comoIds(quem.uids),
      tambem: comoIds(quem.tambem),
      incluirAdmins: simOuNao(quem.incluirAdmins, false),
    },
    escalarParaDonoApos:
      Number.isFinite(espera) && espera >= 0 ? Math.min(MAIOR_ESPERA_DO_DONO, Math.round(espera)) : 3,
  }
}

/**
 * A field holds false when it is fine and the message otherwise. Including admins makes up for an
 * empty list of people, but not for an empty list of groups.
 */
export function errosDoAlerta({ horario, dias, destinatarios }: AlertaDeConciliacao) {
  const { modo, grupoIds, uids, incluirAdmins } = destinatarios
  return {
    horario: !ehHoraDigitada(horario) && 'Horário inválido — use HH:MM, por exemplo 08:30.',
    dias: !dias.length && 'Escolha ao menos um dia da semana.',
    quemRecebe:
      (modo === 'grupos' && !grupoIds.length && 'Escolha ao menos um grupo.') ||
      (modo === 'usuarios' && !uids.length && !incluirAdmins && 'Escolha ao menos uma pessoa.'),
  }
}

/** Como as regras de acesso a veem: com as permissões dos grupos, e sem papel se está bloqueada. */
type Pessoa = Pick<Ator, 'uid' | 'nome' | 'role' | 'permissoes' | 'perfil'>

export const podeReceberOAlerta = ({ uid, role, permissoes }: Pessoa): boolean =>
  !!uid && podeConciliar(role, permissoes)

/**
 * The permission check covers admins and hand-picked people too, so being marked is not enough to
 * receive.
 */
export function recebeOAlerta(pessoa: Pessoa, { destinatarios }: AlertaDeConciliacao): boolean {
  const { modo, grupoIds, uids, tambem, incluirAdmins } = destinatarios
  const escolhida = {
    financeiro: pessoa.role === 'Financeiro' || tambem.includes(pessoa.uid),
    grupos: idsDosGrupos(pessoa.perfil).some(id => grupoIds.includes(id)),
    usuarios: uids.includes(pessoa.uid),
  }
  return podeReceberOAlerta(pessoa) && ((incluirAdmins && pessoa.role === 'Admin') || escolhida[modo])
}

/**
 * filter builds a new array, so the in-place sort leaves the caller's list in its order.
 */
export const destinatariosDoAlerta = <P extends Pessoa>(usuarios: readonly P[], alerta: AlertaDeConciliacao): P[] =>
  usuarios.filter(pessoa => recebeOAlerta(pessoa, alerta)).sort((a, b) => compararTexto(a.nome, b.nome))

/**
 * Compares times as plain numbers: 08:45 gives 845, below the 900 of "09:00", and 09:15 gives 915,
 * which passes.
 */
const passouDe = (horario: string, { hora, minuto }: PartesNoFuso) =>
  hora * 100 + minuto >= Number(horario.replace(':', ''))

/**
 * Stays true from horario until the day ends, not just at that minute. A caller that must act once
 * a day has to remember that it already did.
 */
export function ehHoraDoAlerta(alerta: AlertaDeConciliacao, canal: 'tela' | 'email', instante: Date | number): boolean {
  const agora = partesNoFuso(instante)
  return (
    alerta.ativo && alerta.canais[canal] && alerta.dias.includes(agora.diaSemana) && passouDe(alerta.horario, agora)
  )
}
