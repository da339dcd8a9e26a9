import { useEffect, useEffectEvent, useId } from 'react'
import type { Location } from 'react-router'
import { useSegurarODia } from '../../calendario/useHoje'
import { esquecerJanela, marcarJanelaAlterada } from './edicoes'
import { confirmarSaidaSemSalvar } from './sairSemSalvar'

interface Edicao {
  alterada: boolean
  salvando: boolean
  /** Para a tela que abre outro registro sem mudar de caminho. */
  saiDoRegistro?: (destino: Location) => boolean
  perguntar?: () => Promise<boolean>
}

/** Nada do que foi digitado numa tela se perde sem uma pergunta. Uma janela não precisa disto: ela mesma pergunta. */
export function usePerguntaAoSair({
  alterada,
  salvando,
  saiDoRegistro = () => false,
  perguntar = confirmarSaidaSemSalvar,
}: Edicao): void {
  const id = useId()
  const perdeNaIda = useEffectEvent(
    (de: Location, para: Location) => !salvando && (de.pathname !== para.pathname || saiDoRegistro(para)),
  )
  const aoPerguntar = useEffectEvent(perguntar)
  const aPerder = alterada || salvando
  useSegurarODia(aPerder && 'escrita')
  useEffect(() => {
    if (!aPerder) return
    marcarJanelaAlterada(id, {
      perdeNaIda: ({ de, para }) => perdeNaIda(de, para),
      perguntar: () => aoPerguntar(),
    })
    return () => esquecerJanela(id)
  }, [aPerder, id])
}
