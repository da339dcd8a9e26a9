/*
 * Follows an environment's storage usage document live, resubscribing when the id changes. Without
 * an id it neither listens nor loads.
 */
import { bancoDeDados, documentoPorCaminho } from '@nuvem/cliente/banco'
import { useEffect, useState } from 'react'
import { escutar } from '../leituras/escutar'
import { lerUsoDoEspaco, type UsoDoEspaco } from './usoDoEspaco'

interface RespostaDoUso {
  uso: UsoDoEspaco | null
  existe: boolean
  carregando: boolean
  erro: string | null
}

const SEM_AMBIENTE: RespostaDoUso = { uso: null, existe: false, carregando: false, erro: null }
const LENDO: RespostaDoUso = { ...SEM_AMBIENTE, carregando: true }

export function useUsoDoEspaco(orgId: string | null | undefined): RespostaDoUso {
  const [lido, setLido] = useState<{ orgId: string; resposta: RespostaDoUso } | null>(null)
  useEffect(() => {
    if (!orgId) return
    // Starts from the empty answer each time, so an error clears the earlier usage and a later
    // reading clears the error.
    const responder = (resposta: Partial<RespostaDoUso>) =>
      setLido({ orgId, resposta: { ...SEM_AMBIENTE, ...resposta } })
    return escutar(documentoPorCaminho(bancoDeDados, 'espaco_uso', orgId), {
      next: retrato => responder({ uso: lerUsoDoEspaco(retrato.data()), existe: retrato.exists() }),
      error: erro => responder({ erro: erro.message || 'Não consegui ler o espaço usado.' }),
    })
  }, [orgId])
  if (!orgId) return SEM_AMBIENTE
  // The answer carries the id it belongs to: on switching from "alfa" to "beta", the screen shows
  // loading rather than alfa's numbers.
  return lido?.orgId === orgId ? lido.resposta : LENDO
}
