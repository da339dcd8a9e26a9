import { type ReactNode, useEffect, useLayoutEffect, useRef, useState } from 'react'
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
const SILENCIO_MS = 500

/** As mais antigas que alguém pediu não se leem em voz alta: são cem, e a última que ele ouviu ainda é a última. */
function useSilencioDasAntigas(primeira: string | undefined) {
  const [calado, setCalado] = useState(false)
  // biome-ignore lint/correctness/useExhaustiveDependencies: chegaram quando a primeira é outra.
  useEffect(() => {
    const espera = setTimeout(() => setCalado(false), SILENCIO_MS)
    return () => clearTimeout(espera)
  }, [primeira])
  return { calado, calar: () => setCalado(true) }
}

export function FioDeMensagens({ mensagens, carregando, erro, aoPedirMais, origem, comAMensagem }: Props) {
  const rolagem = useRef<HTMLDivElement>(null)
  const noFim = useRef(true)
  const ultima = mensagens.at(-1)?.id
  const { calado, calar } = useSilencioDasAntigas(mensagens[0]?.id)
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
          <Botao
            variante="escritorio"
            onClick={() => {
              calar()
              aoPedirMais()
            }}
          >
            Ver as mais antigas
          </Botao>
        </div>
      )}
      {carregando && !mensagens.length && <Esqueleto linhas={5} altura="h-10" />}
      {/* Nasce com as primeiras, que assim se calam; o leitor de tela diz cada uma que chega depois. */}
      {(mensagens.length > 0 || (!carregando && !erro)) && (
        <div role="log" aria-live={calado ? 'off' : 'polite'}>
          {mensagens.length ? (
            <ol aria-label="Mensagens" className="flex flex-col gap-1.5">
              {mensagens.map((mensagem, i) => (
                <BolhaDaMensagem key={mensagem.id} mensagem={mensagem} anterior={mensagens[i - 1]} origem={origem}>
                  {comAMensagem?.(mensagem.id)}
                </BolhaDaMensagem>
              ))}
            </ol>
          ) : (
            <MensagemVazia message="Nenhuma mensagem nesta conversa ainda." />
          )}
        </div>
      )}
    </div>
  )
}
