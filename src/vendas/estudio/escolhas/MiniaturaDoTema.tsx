import { useMemo } from 'react'
import { MiniaturaDoSlide } from '../../apresentacao/estudio'
import { resolverTema } from '../../apresentacao/temas'
import type { ContextoDoDeck, SlideDoDeck } from '../../apresentacao/tipos'

interface Props {
  contexto: ContextoDoDeck
  tema: string
  slide: SlideDoDeck
}

/** O slide num tema, sem os ajustes do deck e na cor da empresa. */
export function MiniaturaDoTema({ contexto, tema, slide }: Props) {
  const corDaEmpresa = contexto.dados?.marca.cor
  const noTema = useMemo(
    () => ({ ...contexto, tema: resolverTema(tema, {}, corDaEmpresa) }),
    [contexto, tema, corDaEmpresa],
  )
  return <MiniaturaDoSlide contexto={noTema} slide={slide} largura={130} />
}
