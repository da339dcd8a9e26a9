import { useCallback, useState } from 'react'
import { useLeitura } from '@/data/leituras/useLeitura'
import { statusDosAmbientes } from '../chamadas'

/**
 * Como está o número oficial de cada cliente que esta pessoa da equipe da plataforma atende; `mapa` é nulo enquanto não se sabe,
 * e por que, se a leitura falhou, está em `erro`.
 */
export function useConexoesDosAmbientes() {
  const [vez, setVez] = useState(0)
  const { atual, ultimoValor } = useLeitura(String(vez), () => statusDosAmbientes({ acao: 'statusTodos' }))
  return {
    mapa: ultimoValor?.ambientes ?? null,
    erro: atual?.erro ?? null,
    recarregar: useCallback(() => setVez(n => n + 1), []),
  }
}
