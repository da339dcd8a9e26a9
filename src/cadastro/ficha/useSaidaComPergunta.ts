import { useEffect, useEffectEvent, useRef } from 'react'
import { useBlocker } from 'react-router'
import { esquecerJanela, marcarJanelaAlterada } from '@/data/ui/janelas/edicoes'
import { pedirConfirmacao } from '@/data/ui/janelas/perguntas'

/** O que está no lugar do id no endereço de quem ainda não foi cadastrado. */
export const FICHA_NOVA = 'nova'

const perguntarAntesDeSair = () =>
  pedirConfirmacao({
    titulo: 'Sair sem salvar?',
    mensagem: 'O que você mudou nesta ficha ainda não foi salvo.',
    tom: 'atencao',
    confirmar: 'Sair sem salvar',
    cancelar: 'Continuar na ficha',
  })

/** Nada do que foi digitado se perde sem uma pergunta: nem pelo menu, nem pelo voltar do navegador, nem ao fechar. */
export function useSaidaComPergunta(fichaId: string | null, alterada: boolean, salvando: boolean): void {
  const bloqueio = useBlocker(({ currentLocation, nextLocation }) => {
    const para = new URLSearchParams(nextLocation.search).get('ficha')
    return (
      alterada && !salvando && (nextLocation.pathname !== currentLocation.pathname || para !== (fichaId ?? FICHA_NOVA))
    )
  })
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
    marcarJanelaAlterada('ficha')
    addEventListener('beforeunload', segurar)
    return () => {
      esquecerJanela('ficha')
      removeEventListener('beforeunload', segurar)
    }
  }, [aPerder])
}
