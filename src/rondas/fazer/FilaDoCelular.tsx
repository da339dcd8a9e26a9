/*
 * Polls what the installed app holds in its queue and turns it into a notice when there is
 * something to say. The hook keeps the last state read, and the component receives it as a prop,
 * so one reading can serve several parts of a screen.
 */
import { useEffect, useState } from 'react'
import { type EstadoDoRastreador, lerEstadoDoRastreador } from '@/comunicacao/posicao/estadoDoRastreador'
import { useAgora } from '@/data/calendario/useAgora'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { GRAVIDADE_DA_NOTICIA, type TomDaNoticia, textoDaFilaDoCelular } from './noticiasDoAparelho'

const LER_A_FILA_MS = 15_000

/** O que o aplicativo instalado tem guardado; no navegador, nulo. */
export function useFilaDoCelular(): EstadoDoRastreador | null {
  const [fila, setFila] = useState<EstadoDoRastreador | null>(null)
  useEffect(() => {
    // An empty answer leaves the last known state in place instead of clearing it.
    const ler = () => void lerEstadoDoRastreador().then(estado => estado && setFila(estado))
    // setInterval waits a full 15 seconds before its first call, so the first reading is made by
    // hand.
    ler()
    const relogio = setInterval(ler, LER_A_FILA_MS)
    return () => clearInterval(relogio)
  }, [])
  return fila
}

/**
 * Rendered for screen readers only, which cannot see the severity in the notice's colour.
 */
const EM_VOZ: Record<TomDaNoticia, string> = { erro: 'Impede: ', atencao: 'Atenção: ', info: 'Informação: ' }

export function FilaDoCelular({ fila }: { fila: EstadoDoRastreador | null }) {
  const noticia = textoDaFilaDoCelular(fila, useAgora(LER_A_FILA_MS))
  return (
    noticia && (
      <Aviso gravidade={GRAVIDADE_DA_NOTICIA[noticia.tom]} papel="status">
        <span className="sr-only">{EM_VOZ[noticia.tom]}</span>
        {noticia.texto}
      </Aviso>
    )
  )
}
