/*
 * Turns raw platform alerts and judged routines into what a screen shows: counts, lists and
 * Portuguese sentences. resumirAlertas joins both sources into one summary, and the other
 * functions word a single item of it. They hold no state and read no clock, so lateness must
 * already have been judged by the caller.
 */
import type { AlertaDaPlataforma as AlertaDoServidor } from '@nuvem/servidor/alertas'
import { ALERTA_DO_LIMITE } from '@/comunicacao/avisar/tipos'
import { pluralizar } from '@/data/texto/basico'
import { ROTINAS_VIGIADAS, type RotinaJulgada } from './rotinasVigiadas'

/** Coleção `plataforma_alertas`. */
export interface AlertaDaPlataforma extends AlertaDoServidor {
  id: string
}

export function resumirAlertas(alertas: readonly AlertaDaPlataforma[], julgadas: readonly RotinaJulgada[]) {
  // An alert is open while resolvidoEm is empty or absent; the resolved list uses the opposite
  // test, so an alert lands in exactly one of the two.
  const abertos = alertas.filter(({ resolvidoEm }) => !resolvidoEm)
  // Keeps late routines and those that never ran. Both add to pendentes, but only the late ones
  // add to criticos.
  const rotinas = julgadas.filter(({ situacao }) => situacao !== 'emDia')
  return {
    alertas,
    abertos,
    resolvidos: alertas.filter(({ resolvidoEm }) => resolvidoEm),
    rotinas,
    criticos:
      abertos.filter(({ gravidade }) => gravidade === 'critico').length +
      rotinas.filter(({ situacao }) => situacao === 'atrasado').length,
    pendentes: abertos.length + rotinas.length,
  }
}

export type AlertasDaPlataforma = ReturnType<typeof resumirAlertas>

/**
 * Falls back to the raw name when the routine is no longer in the watched list, so an old alert
 * still gets a title.
 */
const rotuloDaRotina = (nome: string) => ROTINAS_VIGIADAS.find(({ id }) => id === nome)?.rotulo ?? nome

export function tituloDoAlerta({
  especie,
  nome,
  gravidade,
}: Pick<AlertaDaPlataforma, 'especie' | 'nome' | 'gravidade'>) {
  if (especie === 'rotina') return `A rotina "${rotuloDaRotina(nome)}" falhou três vezes seguidas`
  if (especie === 'gatilho') return `O trabalho "${nome}" está parado há mais de uma hora`
  // Reached only when especie is neither rotina nor gatilho, so from here on the wording is about
  // e-mail. The limit alert has to be tested by name before gravidade, or it would be described as
  // a server failure.
  if (nome === ALERTA_DO_LIMITE.nome) return 'Um cliente chegou ao limite de e-mails do dia'
  return gravidade === 'critico' ? 'O servidor de e-mail não responde' : 'O servidor de e-mail não aceitou uma carta'
}

const NOMES_A_VISTA = 3

/** "Alfa, Beta e mais 4 clientes"; "" quando é do servidor inteiro. */
export function ondeFalha(ambientes: readonly string[], nomeDoCliente: (id: string) => string): string {
  // Drops empty ids, which stand for the whole server; with nothing left the result is an empty
  // string.
  const clientes = ambientes.filter(Boolean)
  const aVista = clientes.slice(0, NOMES_A_VISTA).map(nomeDoCliente).join(', ')
  // Seven clients give 4 here and the "e mais" ending; two give -1, and the names stand alone.
  const outros = clientes.length - NOMES_A_VISTA
  return outros > 0 ? `${aVista} e mais ${pluralizar(outros, 'cliente', 'clientes')}` : aVista
}

const HORAS_QUE_SE_CONTAM = 48

export function atrasoDaRotina({ horasSemRodar }: Pick<RotinaJulgada, 'horasSemRodar'>): string {
  if (horasSemRodar === null) return 'Ainda não rodou neste servidor.'
  // 47 hours are told as hours; 48 become 2 days, and 71 are still 2 because the division is
  // rounded down.
  const tempo =
    horasSemRodar < HORAS_QUE_SE_CONTAM
      ? pluralizar(horasSemRodar, 'hora', 'horas')
      : pluralizar(Math.floor(horasSemRodar / 24), 'dia', 'dias')
  return `Não roda há ${tempo}.`
}
