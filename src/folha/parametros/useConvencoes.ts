/*
 * Subscribes to the convencoes collection while the component is mounted and exposes its records
 * with loading and error states. The effect returns what escutar gives back, which React calls as
 * the cleanup.
 */
import { bancoDeDados, colecaoPorCaminho } from '@nuvem/cliente/banco'
import { useEffect, useState } from 'react'
import type { ConvencaoDaBiblioteca } from '@/convencoes/tipos'
import { escutar } from '@/data/leituras/escutar'
import { comoRegistro } from '@/data/leituras/ganchos'

interface ConvencoesDaTela {
  convencoes: readonly ConvencaoDaBiblioteca[]
  carregando: boolean
  erro: string | null
}

/** As convenções que a plataforma mantém para todos os ambientes, ao vivo. */
export function useConvencoes(): ConvencoesDaTela {
  const [estado, setEstado] = useState<ConvencoesDaTela>({ convencoes: [], carregando: true, erro: null })
  useEffect(
    () =>
      escutar(colecaoPorCaminho(bancoDeDados, 'convencoes'), {
        // Each snapshot replaces the whole list and clears an earlier error.
        next: ({ docs }) => {
          const convencoes = docs.map(comoRegistro<ConvencaoDaBiblioteca>)
          setEstado({ convencoes, carregando: false, erro: null })
        },
        // Keeps the convenções already received, so a failure after the first snapshot doesn't
        // empty the screen.
        error: ({ message }) =>
          setEstado(({ convencoes }) => ({
            convencoes,
            carregando: false,
            erro: message || 'Não consegui ler a tabela de convenções.',
          })),
      }),
    [],
  )
  return estado
}
