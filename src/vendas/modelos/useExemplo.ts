/*
 * Builds the data for previewing a proposal: an invented example combined with the company's
 * identity, the given texts and its measured indicators. The steps are memoised in a chain, so
 * typing a text recomposes the document without inventing the example again.
 */
import { useMemo } from 'react'
import { hoje as diaDeHoje } from '@/data/calendario/fuso'
import { marcaDaIdentidade } from '@/shell/identidade/marcaDaIdentidade'
import { useIdentidadeVisual } from '@/shell/identidade/useIdentidadeVisual'
import type { DadosDaProposta } from '../apresentacao/tipos'
import type { CamadaDeTextos } from '../propostas/camadas'
import { composicaoDoDocumento } from '../propostas/dadosDoDocumento'
import type { IndicadoresMedidos } from '../propostas/tipos'
import { propostaDeExemplo } from './propostaDeExemplo'

/** A proposta inventada com a marca, os textos e os números medidos desta empresa. */
export function useExemplo({ textos, ocultos }: CamadaDeTextos, indicadores: IndicadoresMedidos | null) {
  const identidade = useIdentidadeVisual()
  const hoje = diaDeHoje()
  // The day is a string, so it compares equal between renders and the example changes only when
  // the day does.
  const exemplo = useMemo(() => propostaDeExemplo(hoje), [hoje])
  const marca = useMemo(() => marcaDaIdentidade(identidade), [identidade])
  // Depends on textos and ocultos separately, so a new wrapper object holding the same two does
  // not cause a recomposition.
  const dados: DadosDaProposta = useMemo(
    () => composicaoDoDocumento({ ...exemplo.d, textos, ocultos, indicadores }, exemplo.r, marca).dados,
    [exemplo, textos, ocultos, indicadores, marca],
  )
  return { marca, dados }
}
