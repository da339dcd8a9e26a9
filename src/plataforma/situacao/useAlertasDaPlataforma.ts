/*
 * Keeps two live listeners, one on the latest alerts and one on the progress of the watched
 * routines, and merges them on render into a single summary. Judging happens on render rather than
 * on arrival, because a routine that stops writes nothing new and becomes late just by time
 * passing.
 */
import {
  bancoDeDados,
  colecaoPorCaminho,
  consulta,
  idDoDocumento,
  limitar,
  onde,
  ordenarPor,
} from '@nuvem/cliente/banco'
import { useEffect, useState } from 'react'
import { useAgora } from '@/data/calendario/useAgora'
import { escutar } from '@/data/leituras/escutar'
import { type AlertaDaPlataforma, type AlertasDaPlataforma, resumirAlertas } from './alertas'
import { type AndamentoDaRotina, julgarRotina, ROTINAS_VIGIADAS } from './rotinasVigiadas'

/**
 * The summary sees at most this many alerts, the most recent by ultimaEm, so its counts cover that
 * slice of the collection.
 */
const ULTIMOS = 100
const JULGAR_DE_NOVO_MS = 5 * 60_000

// O que se leu por último continua a valer.
const ignorar = () => {}

/** O que falhou no servidor e as rotinas que não rodaram na hora, ao vivo. */
export function useAlertasDaPlataforma(): AlertasDaPlataforma & { lidos: boolean } {
  // Null means no snapshot has arrived yet, which differs from an empty list; lidos depends on
  // that difference.
  const [alertas, setAlertas] = useState<AlertaDaPlataforma[] | null>(null)
  const [andamentos, setAndamentos] = useState<ReadonlyMap<string, AndamentoDaRotina> | null>(null)
  const agora = useAgora(JULGAR_DE_NOVO_MS)

  useEffect(() => {
    const colecao = colecaoPorCaminho(bancoDeDados, 'plataforma_alertas')
    return escutar(consulta(colecao, ordenarPor('ultimaEm', 'desc'), limitar(ULTIMOS)), {
      next: ({ docs }) => setAlertas(docs.map(doc => ({ ...doc.data<AlertaDaPlataforma>(), id: doc.id }))),
      error: ignorar,
    })
  }, [])
  useEffect(() => {
    const vigiadas = onde(
      idDoDocumento(),
      'in',
      ROTINAS_VIGIADAS.map(({ id }) => id),
    )
    return escutar(consulta(colecaoPorCaminho(bancoDeDados, 'rotinas'), vigiadas), {
      next: ({ docs }) => setAndamentos(new Map(docs.map(doc => [doc.id, doc.data<AndamentoDaRotina>()]))),
      error: ignorar,
    })
  }, [])

  // Until the progress arrives nothing is judged, otherwise the missing documents would make the
  // routines look as if they had never run. Afterwards, a routine without a document is judged
  // with an empty record and comes out as nuncaRodou.
  const julgadas = andamentos
    ? ROTINAS_VIGIADAS.map(rotina => julgarRotina(rotina, andamentos.get(rotina.id) ?? {}, agora))
    : []
  return { ...resumirAlertas(alertas ?? [], julgadas), lidos: !!alertas && !!andamentos }
}
