/*
 * Wraps the window frame with the exit check for unsaved edits. Closing from the frame, from
 * useVoltarNestaTela or from a cancel button inside goes through one exit function, and the
 * question it may raise is drawn beside the frame. The footer is built from the main button and
 * whatever the caller adds.
 */
import { type ReactNode, useId } from 'react'
import { type BotoesDaJanela, peDaJanela } from './DoisBotoes'
import { MolduraDaJanela, type PropsDaMoldura } from './MolduraDaJanela'
import { type Edicao, SaidaDaJanela, useSaidaDaJanela } from './saidaDaJanela'
import { useVoltarNestaTela } from './voltarFechaJanela'

interface PropsDaJanela extends PropsDaMoldura, Edicao, BotoesDaJanela {
  open: boolean
}

/**
 * Mounts the body only while open, so edit state does not survive a closing.
 */
export const Janela = ({ open, ...resto }: PropsDaJanela) => open && <JanelaAberta {...resto} />

/**
 * aoFechar and footer are taken out of the rest because the spread comes last on the frame and
 * would put the caller's raw ones back.
 */
function JanelaAberta({
  alterada,
  principal,
  salvando = principal ? principal.gravando : false,
  perguntaAoSair,
  sair: textoDeSair,
  aoFechar,
  footer,
  ...resto
}: Omit<PropsDaJanela, 'open'>) {
  const id = useId()
  const { sair, aoEditar, pergunta } = useSaidaDaJanela(id, { alterada, salvando, perguntaAoSair })
  useVoltarNestaTela(() => void sair(aoFechar))
  return (
    <SaidaDaJanela value={(depois = aoFechar) => void sair(depois)}>
      <MolduraDaJanela
        id={id}
        aoEditar={aoEditar}
        aoFechar={() => void sair(aoFechar)}
        footer={peDaJanela({ principal, sair: textoDeSair }, footer)}
        {...resto}
      />
      {pergunta}
    </SaidaDaJanela>
  )
}

interface PropsDoBloco {
  titulo?: ReactNode
  apoio?: ReactNode
  children?: ReactNode
}

/**
 * The dividing line and top spacing skip the first block.
 */
export const BlocoDaJanela = ({ titulo, apoio, children }: PropsDoBloco) => (
  <section className="border-slate-200 not-first:mt-5 not-first:border-t not-first:pt-5">
    {titulo && <h4 className="text-sm font-semibold text-slate-900">{titulo}</h4>}
    {apoio && <p className="mt-0.5 text-sm text-slate-600">{apoio}</p>}
    <div className={titulo || apoio ? 'mt-3' : undefined}>{children}</div>
  </section>
)
