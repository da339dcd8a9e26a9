/*
 * Asks a yes or no question in a window and hands the answer to the caller as a boolean. A request
 * object supplies the texts and the tone; the tone picks the look of the confirming button and the
 * weight of the notice. The component keeps no open state: the caller mounts it, and takes it away
 * after responder is called.
 */
import { type ReactNode, useId } from 'react'
import { Aviso } from '../avisos/Aviso'
import { Botao } from '../pagina/Botao'
import { Valores } from '../pagina/Valores'
import { MolduraDaJanela } from './MolduraDaJanela'
import { blocosDoTexto } from './textoDaPergunta'
import { useVoltarNestaTela } from './voltarFechaJanela'

/**
 * Only the title is required. Without their own texts the buttons read "Confirmar" and "Cancelar".
 */
export interface PedidoDeConfirmacao {
  titulo: string
  tom?: 'perigo' | 'atencao' | 'info'
  mensagem?: string
  detalhes?: { rotulo: string; valor: ReactNode }[]
  aviso?: string
  confirmar?: string
  cancelar?: string
}

/**
 * Here true means leaving and losing the changes, and false means staying in the editor.
 */
export const SAIR_SEM_SALVAR: PedidoDeConfirmacao = {
  titulo: 'Sair sem salvar?',
  mensagem: 'O que você mudou aqui ainda não foi salvo.',
  tom: 'atencao',
  confirmar: 'Sair sem salvar',
  cancelar: 'Continuar editando',
}

interface PropsDaConfirmacao {
  pedido: PedidoDeConfirmacao
  responder: (resposta: boolean) => void
  /** O que se pergunta além de sim ou não. */
  children?: ReactNode
}

export function Confirmacao({ pedido, responder, children }: PropsDaConfirmacao) {
  const id = useId()
  // The cancel button, the frame's own closing and useVoltarNestaTela share this refusal, so only
  // the confirming button can answer true.
  const recusar = () => responder(false)
  useVoltarNestaTela(recusar)
  return (
    <MolduraDaJanela
      id={id}
      noMeio={!children}
      aoFechar={recusar}
      title={pedido.titulo}
      footer={
        <>
          <Botao variante="secundario" onClick={recusar}>
            {pedido.cancelar ?? 'Cancelar'}
          </Botao>
          <Botao variante={varianteDaResposta(pedido)} onClick={() => responder(true)}>
            {pedido.confirmar ?? 'Confirmar'}
          </Botao>
        </>
      }
    >
      <Explicacao {...pedido} />
      {children}
    </MolduraDaJanela>
  )
}

/**
 * Just perigo changes the button; atencao, info and no tone at all give primario.
 */
export const varianteDaResposta = ({ tom }: PedidoDeConfirmacao) => (tom === 'perigo' ? 'perigo' : 'primario')

/**
 * A perigo tone turns the notice into "impede"; any other tone, or none, leaves it at "atencao".
 */
export function Explicacao({ mensagem, detalhes, aviso, tom }: PedidoDeConfirmacao) {
  // An empty list of details counts as nothing, so no empty element marked as the window's
  // description is left behind.
  if (!mensagem && !detalhes?.length && !aviso) return null
  return (
    <div data-descreve-a-janela className="flex flex-col gap-4 text-sm leading-5 text-slate-700">
      {mensagem && (
        <div className="flex flex-col gap-2.5">
          {blocosDoTexto(mensagem).map((bloco, i) =>
            bloco.tipo === 'paragrafo' ? (
              <p key={i} className="break-words">
                {bloco.texto}
              </p>
            ) : (
              <ul key={i} className="flex list-disc flex-col gap-1 pl-5 marker:text-slate-400">
                {bloco.itens.map((item, j) => (
                  <li key={j} className="break-words">
                    {item}
                  </li>
                ))}
              </ul>
            ),
          )}
        </div>
      )}
      {detalhes && detalhes.length > 0 && (
        <div className="rounded-md border border-slate-200 bg-slate-50 px-3 py-1">
          <Valores linhas={detalhes.map(({ rotulo, valor }) => [rotulo, valor])} />
        </div>
      )}
      {aviso && <Aviso gravidade={tom === 'perigo' ? 'impede' : 'atencao'}>{aviso}</Aviso>}
    </div>
  )
}
