import { useEffect, useEffectEvent, useLayoutEffect, useRef } from 'react'
import { Outlet, useBlocker, useLocation, useNavigationType } from 'react-router'
import { type Ida, oQueSePerdeNaIda } from './edicoes'
import { recusarPerguntas } from './perguntasAbertas'

/** Quem sai de uma tela pelo menu, por um link ou pelo voltar do navegador não perde o que digitou sem uma pergunta. */
function usePerguntaDaIda(): void {
  const ida = useRef<Ida>(null)
  const bloqueio = useBlocker(({ currentLocation: de, nextLocation: para, historyAction: gesto }) => {
    ida.current = { de, para, gesto }
    return !!oQueSePerdeNaIda(ida.current)
  })
  const perguntando = useRef(false)
  const responder = useEffectEvent((sair: boolean) => (sair ? bloqueio.proceed?.() : bloqueio.reset?.()))
  // Quem fica e logo tenta sair de novo passa de um bloqueio a outro, muitas vezes com o mesmo destino, sem que a tela veja o
  // estado mudar: cada bloqueio é outro objeto.
  useEffect(() => {
    if (bloqueio.state !== 'blocked' || perguntando.current || !ida.current) return
    // A janela que salvou e se fechou no mesmo gesto já não tem o que perder.
    const aPerder = oQueSePerdeNaIda(ida.current)
    if (!aPerder) return responder(true)
    perguntando.current = true
    void aPerder.perguntar().then(sair => {
      perguntando.current = false
      responder(sair)
    })
  }, [bloqueio])
}

/** Uma pergunta não fica aberta por cima de outra tela: o "sim" dado ali valeria para o que já não se vê. */
function usePerguntasSoDestaTela(): void {
  const { pathname, key } = useLocation()
  const gesto = useNavigationType()
  const antes = useRef({ pathname, key })
  useLayoutEffect(() => {
    const mudou = pathname !== antes.current.pathname || (gesto === 'POP' && key !== antes.current.key)
    antes.current = { pathname, key }
    if (mudou) recusarPerguntas()
  }, [pathname, key, gesto])
}

/** Vai uma vez só, em volta de todas as rotas. */
export function TelasVigiadas() {
  usePerguntaDaIda()
  usePerguntasSoDestaTela()
  return <Outlet />
}
