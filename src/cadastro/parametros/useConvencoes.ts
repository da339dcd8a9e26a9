/*
 * Keeps a component supplied with the shared collection of conventions through a live listener,
 * and exposes the list, a loading flag and an error text. The listener opens on mount and again
 * whenever the retry value changes.
 */
import { bancoDeDados, colecaoPorCaminho } from '@nuvem/cliente/banco'
import { useEffect, useState } from 'react'
import type { ConvencaoDaBiblioteca } from '@/convencoes/tipos'
import { escutar } from '@/data/leituras/escutar'
import { comoRegistro } from '@/data/leituras/ganchos'
import { useNovaTentativa } from '@/data/leituras/lerDeNovo'

interface ConvencoesDaTela {
  convencoes: readonly ConvencaoDaBiblioteca[]
  carregando: boolean
  erro: string | null
}

/** As convenções que a plataforma mantém para todos os ambientes, ao vivo. */
export function useConvencoes(): ConvencoesDaTela {
  // The raw error stays inside the hook, since the retry hook needs it; callers get only the text.
  const [{ falha, ...lidas }, setEstado] = useState({
    convencoes: [] as readonly ConvencaoDaBiblioteca[],
    carregando: true,
    falha: null as Error | null,
  })
  const vez = useNovaTentativa(falha, lidas.carregando)
  // biome-ignore lint/correctness/useExhaustiveDependencies: a cada tentativa, pergunta-se o mesmo
  useEffect(
    () =>
      escutar(colecaoPorCaminho(bancoDeDados, 'convencoes'), {
        next: ({ docs }) => {
          const convencoes = docs.map(comoRegistro<ConvencaoDaBiblioteca>)
          setEstado({ convencoes, carregando: false, falha: null })
        },
        // The functional update keeps the last list received, so a failure after a good read does
        // not empty the screen.
        error: falha => setEstado(({ convencoes }) => ({ convencoes, carregando: false, falha })),
      }),
    [vez],
  )
  return { ...lidas, erro: falha && (falha.message || 'Não consegui ler a tabela de convenções.') }
}
