import { type ReactNode, useLayoutEffect, useRef } from 'react'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { Botao } from '@/data/ui/pagina/Botao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { MensagemVazia } from '@/data/ui/pagina/Vazio'
import type { MensagemDoEscritorio, MensagemWhatsApp, OrigemDaConversa } from '../../tipos'
import { BolhaDaMensagem } from './BolhaDaMensagem'

interface Props {
  /** Da mais antiga para a mais nova. */
  mensagens: readonly (MensagemWhatsApp | MensagemDoEscritorio)[]
  carregando: boolean
  /** A frase a dizer no lugar das que não se leram. */
  erro?: string | null
  /** Há mais antigas do que estas. */
  aoPedirMais?: () => void
  /** De que número são, onde se misturam os dois. */
  origem?: OrigemDaConversa
  /** O que vai com a mensagem, além do texto. */
  comAMensagem?: (mensagemId: string) => ReactNode
}

/** Quem está lendo mais acima não é levado para baixo quando chega uma mensagem. */
const PERTO_DO_FIM_PX = 120

export function FioDeMensagens({ mensagens, carregando, erro, aoPedirMais, origem, comAMensagem }: Props) {
  const rolagem = useRef<HTMLDivElement>(null)
  const noFim = useRef(true)
  const ultima = mensagens.at(-1)?.id
  // biome-ignore lint/correctness/useExhaustiveDependencies: é a mensagem nova que leva ao fim.
  useLayoutEffect(() => {
    const caixa = rolagem.current
    if (caixa && noFim.current) caixa.scrollTop = caixa.scrollHeight
  }, [ultima, carregando])
  return (
    <div
      ref={rolagem}
      onScroll={({ currentTarget: { scrollHeight, scrollTop, clientHeight } }) => {
        noFim.current = scrollHeight - scrollTop - clientHeight < PERTO_DO_FIM_PX
      }}
      className="min-h-0 flex-1 overflow-y-auto bg-slate-50 px-4 py-3"
    >
      {erro && <ErroComTentar mensagem={erro} />}
      {aoPedirMais && (
        <div className="mb-2 flex justify-center">
          <Botao variante="escritorio" onClick={aoPedirMais}>
            Ver as mais antigas
          </Botao>
        </div>
      )}
      {carregando && !mensagens.length ? (
        <Esqueleto linhas={5} altura="h-10" />
      ) : mensagens.length ? (
        <ol aria-label="Mensagens" className="flex flex-col gap-1.5">
          {mensagens.map((mensagem, i) => (
            <BolhaDaMensagem key={mensagem.id} mensagem={mensagem} anterior={mensagens[i - 1]} origem={origem}>
              {comAMensagem?.(mensagem.id)}
            </BolhaDaMensagem>
          ))}
        </ol>
      ) : (
        !erro && <MensagemVazia message="Nenhuma mensagem nesta conversa ainda." />
      )}
    </div>
  )
}
