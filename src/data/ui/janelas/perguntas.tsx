/*
 * Lets any code, inside or outside a component, open a dialog and await its answer as a promise. A
 * request goes through perguntar, which makes sure a separate React root exists, and enters the
 * shared list kept by abrirPergunta. That root draws whatever the list holds; answering takes the
 * dialog out of the list and settles the promise. Confirmations resolve to a boolean, text
 * requests to a string, or to null when the person gives up.
 */
import { type FormEvent, useId, useRef, useState, useSyncExternalStore } from 'react'
import { createRoot } from 'react-dom/client'
import { CampoForm } from '../formulario/CampoForm'
import { CaixaDeTexto, CampoTexto } from '../formulario/CampoTexto'
import { Botao } from '../pagina/Botao'
import { BotaoCancelar } from './BotaoCancelar'
import { Confirmacao, Explicacao, type PedidoDeConfirmacao, varianteDaResposta } from './Confirmacao'
import { haJanelaAlterada } from './edicoes'
import { Janela } from './Janela'
import { abrirPergunta, ouvirPerguntas, perguntasAbertas } from './perguntasAbertas'
import { separarTituloDaPergunta } from './textoDaPergunta'
import { estaNumaTelaDeCelular, VoltarFechaJanelas } from './voltarFechaJanela'

export type { PedidoDeConfirmacao }

export interface PedidoDeTexto extends PedidoDeConfirmacao {
  rotulo?: string
  ajuda?: string
  placeholder?: string
  inicial?: string
  minimo?: number
  maximo?: number
  umaLinha?: boolean
}

/**
 * Shared by the whole module and not reset here: one root serves the questions for as long as the
 * page lives.
 */
let raizMontada = false

/**
 * The key is the question's id, so closing one question leaves the text typed in another
 * untouched.
 */
const PerguntasAbertas = () =>
  useSyncExternalStore(ouvirPerguntas, perguntasAbertas).map(({ id, conteudo }) => <div key={id}>{conteudo}</div>)

// Raiz própria: quem pergunta pode ser uma regra ou um botão que some da tela antes da resposta.
function montarRaiz() {
  if (raizMontada) return
  raizMontada = true
  createRoot(document.body.appendChild(document.createElement('div'))).render(<PerguntasAbertas />)
}

export const perguntar: typeof abrirPergunta = (...pergunta) => {
  // The root need not have rendered before the question enters the list: its first render reads
  // the list as it then stands.
  montarRaiz()
  return abrirPergunta(...pergunta)
}

/** Pergunta por cima da tela. Um texto solto também serve: a primeira frase vira o título. */
export function pedirConfirmacao(
  pedido: PedidoDeConfirmacao | string,
  opcoes?: Partial<PedidoDeConfirmacao>,
): Promise<boolean> {
  // The options come last and win over both forms of request. 'Excluir o posto? Ele sai das
  // escalas.' becomes the title 'Excluir o posto?' and the message 'Ele sai das escalas.'
  const completo = { ...(typeof pedido === 'string' ? separarTituloDaPergunta(pedido) : pedido), ...opcoes }
  // Com algo por salvar, quem trata do voltar é a pergunta da saída.
  const voltarFecha = estaNumaTelaDeCelular() && !haJanelaAlterada()
  // The first argument is the answer given when the question is refused from outside, so a refusal
  // counts as not confirming.
  return perguntar(false, responder => (
    <VoltarFechaJanelas value={voltarFecha}>
      <Confirmacao pedido={completo} responder={responder} />
    </VoltarFechaJanelas>
  ))
}

/**
 * Null means the person gave up; an empty string is a real answer, possible when no minimum is
 * set.
 */
export const pedirTexto = (pedido: PedidoDeTexto): Promise<string | null> =>
  perguntar<string | null>(null, responder => <PerguntaDeTexto pedido={pedido} responder={responder} />)

interface PropsDaPergunta {
  pedido: PedidoDeTexto
  responder: (resposta: string | null) => void
}

function PerguntaDeTexto({ pedido, responder }: PropsDaPergunta) {
  const { minimo = 0, maximo, placeholder, umaLinha } = pedido
  // Ties the submit button to the form: the button sits in the footer, outside the form element,
  // and submits it through this id.
  const idDoFormulario = useId()
  const formulario = useRef<HTMLFormElement>(null)
  const [texto, setTexto] = useState(pedido.inicial ?? '')
  const [erro, setErro] = useState('')

  function enviar(evento: FormEvent) {
    evento.preventDefault()
    const problema = problemaNoTamanho(texto, minimo, maximo)
    if (!problema) return responder(texto)
    setErro(problema)
    // The selector covers both the one-line field and the text box, whichever was drawn.
    formulario.current?.querySelector<HTMLElement>('input, textarea')?.focus()
  }

  // The browser applies maxLength to what is typed, not to an initial value, which is why the
  // maximum is checked again on submit.
  const campo = {
    value: texto,
    placeholder,
    maxLength: maximo,
    autoFocus: true,
    onChange: (evento: { target: { value: string } }) => {
      setTexto(evento.target.value)
      setErro('')
    },
  }

  return (
    <Janela
      open
      aoFechar={() => responder(null)}
      title={pedido.titulo}
      footer={
        <>
          <BotaoCancelar>{pedido.cancelar}</BotaoCancelar>
          <Botao variante={varianteDaResposta(pedido)} type="submit" form={idDoFormulario}>
            {pedido.confirmar ?? 'Confirmar'}
          </Botao>
        </>
      }
    >
      <form ref={formulario} id={idDoFormulario} onSubmit={enviar} className="flex flex-col gap-4">
        <Explicacao {...pedido} />
        <CampoForm
          label={pedido.rotulo ?? 'Resposta'}
          required={minimo > 0}
          error={erro}
          hint={pedido.ajuda ?? (minimo > 1 ? `Pelo menos ${minimo} caracteres.` : undefined)}
        >
          {umaLinha ? <CampoTexto {...campo} /> : <CaixaDeTexto rows={4} {...campo} />}
        </CampoForm>
      </form>
    </Janela>
  )
}

/** Espaços nas pontas não contam: quem pede corta o texto antes de guardar. */
function problemaNoTamanho(texto: string, minimo: number, maximo = Number.POSITIVE_INFINITY): string {
  // Only the minimum uses the trimmed length; the maximum counts the spaces too, as maxLength
  // does.
  const tamanho = texto.trim().length
  if (minimo > 0 && tamanho === 0) return 'Escreva para continuar.'
  // With a minimum of 5, ' abc ' counts as 3 and the message says 2 are missing.
  if (tamanho < minimo) return `Escreva pelo menos ${minimo} caracteres (faltam ${minimo - tamanho}).`
  if (texto.length > maximo) return `Escreva no máximo ${maximo} caracteres.`
  return ''
}
