import { useEffect, useEffectEvent } from 'react'
import { useBlocker } from 'react-router'
import { esquecerJanela, marcarJanelaAlterada } from '../../data/ui/janelas/edicoes'
import { pedirConfirmacao } from '../../data/ui/janelas/perguntas'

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
  const perguntar = useEffectEvent(async () => {
    if (await perguntarAntesDeSair()) bloqueio.proceed?.()
    else bloqueio.reset?.()
  })
  useEffect(() => {
    if (bloqueio.state === 'blocked') void perguntar()
  }, [bloqueio.state])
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
