import type { MarcaDoPapel } from '@/data/papel/layouts'
import { marcaDaEmpresa } from '@/shell/identidade/marcaDaIdentidade'
import { useIdentidadeVisual } from '@/shell/identidade/useIdentidadeVisual'
import { useEmissoraDosEventos } from './useEmissoraDosEventos'

/** A dos papéis dos eventos. O que já se pagou leva a de quem o pagou. */
export function useMarcaDosEventos(): { marca: MarcaDoPapel; carregando: boolean } {
  const { emissora, carregando } = useEmissoraDosEventos()
  const identidade = useIdentidadeVisual()
  return { marca: marcaDaEmpresa(emissora, identidade), carregando }
}
