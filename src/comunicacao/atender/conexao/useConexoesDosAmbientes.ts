import { useCallback, useState } from 'react'
import { useLeitura } from '@/data/leituras/useLeitura'
import type { StatusDaConexao } from '../../contratos'
import { statusDosAmbientes } from '../chamadas'

const NENHUM: Readonly<Record<string, StatusDaConexao>> = {}

/** Como está o número oficial de cada cliente que esta pessoa da equipe da plataforma atende; vazio se não se soube. */
export function useConexoesDosAmbientes() {
  const [vez, setVez] = useState(0)
  const { atual, ultimoValor } = useLeitura(String(vez), () => statusDosAmbientes({ acao: 'statusTodos' }))
  return {
    mapa: ultimoValor?.ambientes ?? NENHUM,
    carregando: !atual && !ultimoValor,
    recarregar: useCallback(() => setVez(n => n + 1), []),
  }
}
