import { useEffect, useEffectEvent, useId, useRef } from 'react'
import { type Location, useBlocker } from 'react-router'
import { esquecerJanela, marcarJanelaAlterada } from './edicoes'
import { confirmarSaidaSemSalvar } from './sairSemSalvar'

interface Edicao {
  alterada: boolean
  salvando: boolean
  /** Para a tela que abre outro registro sem mudar de caminho. */
  saiDoRegistro?: (destino: Location) => boolean
  perguntar?: () => Promise<boolean>
}

/** Nada do que foi digitado se perde sem uma pergunta: nem pelo menu, nem pelo voltar do navegador, nem ao fechar. */
export function usePerguntaAoSair({
  alterada,
  salvando,
  saiDoRegistro,
  perguntar = confirmarSaidaSemSalvar,
}: Edicao): void {
  const id = useId()
  const bloqueio = useBlocker(
    ({ currentLocation, nextLocation }) =>
      alterada && !salvando && (nextLocation.pathname !== currentLocation.pathname || !!saiDoRegistro?.(nextLocation)),
  )
  const perguntarAntesDeSair = useEffectEvent(perguntar)
  const perguntando = useRef(false)
  const responder = useEffectEvent((sair: boolean) => (sair ? bloqueio.proceed?.() : bloqueio.reset?.()))
  // Quem fica e logo tenta sair de novo passa de um bloqueio a outro sem que a tela veja o estado mudar: o destino muda.
  const destino = bloqueio.state === 'blocked' ? bloqueio.location : null
  useEffect(() => {
    if (!destino || perguntando.current) return
    perguntando.current = true
    void perguntarAntesDeSair().then(sair => {
      perguntando.current = false
      responder(sair)
    })
  }, [destino])
  const aPerder = alterada || salvando
  useEffect(() => {
    if (!aPerder) return
    const segurar = (evento: BeforeUnloadEvent) => evento.preventDefault()
    marcarJanelaAlterada(id)
    addEventListener('beforeunload', segurar)
    return () => {
      esquecerJanela(id)
      removeEventListener('beforeunload', segurar)
    }
  }, [aPerder, id])
}
