/*
 * Reads the e-mails and the WhatsApp queue of the last `dias` days and joins them into one list of
 * lines. Both reads share the start `inicio`, come newest first and have a ceiling. A reader
 * limited to some areas gets no WhatsApp lines.
 */
import { limitar, onde, ordenarPor } from '@nuvem/cliente/banco'
import { useMemo } from 'react'
import { somarDias } from '@/data/calendario/dias'
import { limitesDoPeriodo } from '@/data/calendario/fuso'
import { useHoje } from '@/data/calendario/useHoje'
import { estadoDasLeituras } from '@/data/leituras/estado'
import { useCollection } from '@/data/leituras/ganchos'
import { semColecao } from '@/data/leituras/referencias'
import type { AreaDeComunicacao } from '@/data/salas/aviso'
import { linhasDoHistorico } from './linhasDoHistorico'

const MAXIMO_DE_EMAILS = 1_000
const MAXIMO_DE_MENSAGENS = 500

/** O que o sistema mandou nos últimos dias. Quem não é administrador vê só os e-mails das áreas dele. */
export function useHistoricoDeEnvios(dias: number, areas: 'todas' | readonly AreaDeComunicacao[]) {
  const dia = useHoje()
  // Today counts as one of the days: with `dias` 7 the start is today minus 6.
  const inicio = limitesDoPeriodo({ de: somarDias(dia, 1 - dias), ate: dia }).de
  // An empty list of areas reads nothing at all.
  const emails = useCollection(
    areas === 'todas' || areas.length ? 'emails_enviados' : semColecao,
    onde('em', '>=', inicio),
    ordenarPor('em', 'desc'),
    limitar(MAXIMO_DE_EMAILS),
  )
  const mensagens = useCollection(
    areas === 'todas' ? 'wa_fila' : semColecao,
    onde('criadoEm', '>=', inicio),
    ordenarPor('criadoEm', 'desc'),
    limitar(MAXIMO_DE_MENSAGENS),
  )
  const linhas = useMemo(
    () => linhasDoHistorico(emails.data, mensagens.data, inicio),
    [emails.data, mensagens.data, inicio],
  )
  const { carregando, erro } = estadoDasLeituras(emails, mensagens)
  // `cheio` is already true at exactly 1,000 e-mails or 500 messages.
  return {
    linhas,
    carregando,
    erro,
    inicio,
    /** Há mais do que cabe: os mais antigos ficaram de fora. */
    cheio: emails.data.length >= MAXIMO_DE_EMAILS || mensagens.data.length >= MAXIMO_DE_MENSAGENS,
  }
}
