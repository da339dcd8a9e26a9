/*
 * Runs a long check when a request arrives, keeps its answer tagged with the request it belongs
 * to, and shows progress or a retry. A request is the pair of `conferir` and `vez`, so callers
 * must keep the same function between renders or the work restarts.
 */
import { useEffect, useState } from 'react'
import { BarraDeAndamento } from '@/data/trabalho/BarraDeAndamento'
import type { Acompanhamento } from '@/data/trabalho/emFatias'
import { useTrabalhoLongo } from '@/data/trabalho/useTrabalhoLongo'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { mensagemDeErro } from '@/sessao/erros/frases'

export type Conferir<R> = (acompanhamento: Acompanhamento) => Promise<R>

/** Lê e calcula uma vez por pedido, e não a cada batida que chega. O resultado de um pedido antigo nunca aparece. */
export function useConferencia<R>(conferir: Conferir<R> | null) {
  const { andamento, rodar, parar } = useTrabalhoLongo()
  const [vez, setVez] = useState(0)
  const [resposta, setResposta] = useState<{ de: Conferir<R>; vez: number; resultado?: R; erro?: string }>()

  useEffect(() => {
    if (!conferir) return
    let vale = true
    const responder = (fim: { resultado?: R; erro?: string }) => vale && setResposta({ de: conferir, vez, ...fim })
    // An empty result is taken as a stopped run and becomes an error phrase.
    rodar(conferir).then(
      resultado => responder(resultado ? { resultado } : { erro: 'A conferência foi parada.' }),
      erro => responder({ erro: mensagemDeErro(erro, 'conferir o período') }),
    )
    // `vale` drops before the stop, so the answer that stopping brings is discarded.
    return () => {
      vale = false
      parar()
    }
  }, [conferir, vez, rodar, parar])

  // On the render right after a change the old answer is still in state. With `vez` going from 0
  // to 1, an answer tagged 0 no longer matches and is hidden at once.
  const { resultado, erro } = (resposta?.de === conferir && resposta.vez === vez && resposta) || {}
  return { resultado, erro, andamento, parar, refazer: () => setVez(n => n + 1) }
}

export const Conferencia = ({ erro, andamento, parar, refazer }: ReturnType<typeof useConferencia<unknown>>) =>
  erro ? (
    <ErroComTentar mensagem={erro} aoTentar={refazer} />
  ) : (
    andamento && <BarraDeAndamento rotulo="Conferindo" andamento={andamento} aoParar={parar} />
  )
