import { iguais } from '@nuvem/comum/consulta'
import type { Dados } from '@nuvem/comum/valores'
import { pagaODia } from '@/escalas/extras/extra'
import type { Extra, Turno } from '@/escalas/tipos'
import { consta } from '@/escalas/valendo/turnosValendo'

export const ACESSO_AO_PORTAL = 'portal_pessoas'

/** O que fazer quando as duas fichas têm o registro com o mesmo id. */
export type Desfecho =
  /** O da ficha que fica, com o que só o da outra sabia. `guarda`: o da outra é um papel, e vai para os que deixaram de valer. */
  | { vale: 'o-que-esta'; completa?: Dados; guarda?: true }
  /** O da ficha que sai toma o lugar dele. */
  | { vale: 'o-que-chega' }
  /** Nenhum pode sair: as fichas não se juntam. */
  | { vale: 'os-dois'; diariaPaga?: boolean }

type Encontro = (chega: Dados, esta: Dados) => Desfecho

const O_QUE_ESTA: Desfecho = { vale: 'o-que-esta' }
const O_QUE_CHEGA: Desfecho = { vale: 'o-que-chega' }
const OS_DOIS: Desfecho = { vale: 'os-dois' }

const oQueFalta = (esta: Dados, chega: Dados): Dados =>
  Object.fromEntries(Object.entries(chega).filter(([campo, valor]) => valor && !esta[campo]))

/** Quanto se sabe do dia: que a pessoa lá esteve, que disse que ia, que disse que não, ou só que foi publicado. */
function oQueSeSabeDoTurno(dados: Dados): number {
  const turno = dados as unknown as Turno
  if (consta(turno)) return 3
  if (turno.estado === 'confirmado') return 2
  return turno.estado === 'recusado' || turno.coberturaDoRelogio ? 1 : 0
}

/** O mesmo dia de trabalho paga-se uma vez. A diária que já foi para pagamento não desaparece, nem se deixa outra ao lado dela. */
function diariaDasDuas(chega: Dados, esta: Dados): Desfecho {
  const [dela, daqui] = [chega, esta] as unknown as [Extra, Extra]
  if (!pagaODia(dela)) return O_QUE_ESTA
  if (!pagaODia(daqui)) return O_QUE_CHEGA
  return dela.status === 'enviado' ? { vale: 'os-dois', diariaPaga: true } : O_QUE_ESTA
}

const ENCONTROS: Readonly<Record<string, Encontro>> = {
  // Um por pessoa. O que cada ficha tem consigo, o almoxarifado refaz.
  [ACESSO_AO_PORTAL]: () => O_QUE_ESTA,
  almox_posses: () => O_QUE_ESTA,
  // A apuração do mês deixa de bater com as pessoas que tem, e pede-se que se refaça: é ela que soma o que se comprou pelas duas.
  beneficios_extratos: () => O_QUE_ESTA,
  // Diz o que falta numa ficha, e escreve-se de novo quando ela muda.
  esocial_por_gerar: () => O_QUE_ESTA,
  almox_pessoas: (chega, esta) => {
    const completa = oQueFalta(esta, chega)
    return Object.keys(completa).length ? { vale: 'o-que-esta', completa } : O_QUE_ESTA
  },
  turnos: (chega, esta) => (oQueSeSabeDoTurno(chega) > oQueSeSabeDoTurno(esta) ? O_QUE_CHEGA : O_QUE_ESTA),
  extras: diariaDasDuas,
  frequencia_ajustes: (chega, esta) => (iguais(chega.status, esta.status) ? O_QUE_ESTA : OS_DOIS),
  contracheques: () => ({ vale: 'o-que-esta', guarda: true }),
  documentos_publicados: () => ({ vale: 'o-que-esta', guarda: true }),
  // É o mesmo papel, letra por letra.
  papeis_respondidos: (chega, esta) => (chega.ciencia && !esta.ciencia ? O_QUE_CHEGA : O_QUE_ESTA),
  // Lembra uma diferença por acertar: fica a que mudou por último, que o acerto feito numa das fichas não cala.
  recados_do_mes_fechado: (chega, esta) =>
    String(chega.ultimaMudancaEm ?? '') > String(esta.ultimaMudancaEm ?? '') ? O_QUE_CHEGA : O_QUE_ESTA,
}

export const desfechoDe = (colecao: string, chega: Dados, esta: Dados): Desfecho =>
  ENCONTROS[colecao]?.(chega, esta) ?? OS_DOIS
