import {
  type ComponentProps,
  type FormEvent,
  type ReactNode,
  useId,
  useRef,
  useState,
  useSyncExternalStore,
} from 'react'
import { createRoot } from 'react-dom/client'
import { Aviso } from '../avisos/Aviso'
import { CampoForm } from '../formulario/CampoForm'
import { CaixaDeTexto, CampoTexto } from '../formulario/CampoTexto'
import { Botao } from '../pagina/Botao'
import { Janela } from './Janela'
import { blocosDoTexto, separarTituloDaPergunta } from './textoDaPergunta'

export interface PedidoDeConfirmacao {
  titulo: string
  tom?: 'perigo' | 'atencao' | 'info'
  mensagem?: string
  detalhes?: { rotulo: string; valor: ReactNode }[]
  aviso?: string
  confirmar?: string
  cancelar?: string
}

export interface PedidoDeTexto extends PedidoDeConfirmacao {
  rotulo?: string
  ajuda?: string
  placeholder?: string
  inicial?: string
  minimo?: number
  maximo?: number
  umaLinha?: boolean
}

interface Pergunta {
  id: number
  conteudo: ReactNode
}

let perguntas: readonly Pergunta[] = []
let ultimoId = 0
let raizMontada = false
const ouvintes = new Set<() => void>()

function mudar(novas: readonly Pergunta[]) {
  perguntas = novas
  for (const avisar of ouvintes) avisar()
}

const ouvir = (avisar: () => void) => {
  ouvintes.add(avisar)
  return () => void ouvintes.delete(avisar)
}

const PerguntasAbertas = () =>
  useSyncExternalStore(ouvir, () => perguntas).map(({ id, conteudo }) => <div key={id}>{conteudo}</div>)

// Raiz própria: quem pergunta pode ser uma regra ou um botão que some da tela antes da resposta.
function montarRaiz() {
  if (raizMontada) return
  raizMontada = true
  createRoot(document.body.appendChild(document.createElement('div'))).render(<PerguntasAbertas />)
}

function perguntar<Resposta>(desenhar: (responder: (resposta: Resposta) => void) => ReactNode): Promise<Resposta> {
  montarRaiz()
  return new Promise(resolver => {
    const id = ++ultimoId
    const responder = (resposta: Resposta) => {
      mudar(perguntas.filter(pergunta => pergunta.id !== id))
      resolver(resposta)
    }
    mudar([...perguntas, { id, conteudo: desenhar(responder) }])
  })
}

/** Pergunta por cima da tela. Um texto solto também serve: a primeira frase vira o título. */
export function pedirConfirmacao(
  pedido: PedidoDeConfirmacao | string,
  opcoes?: Partial<PedidoDeConfirmacao>,
): Promise<boolean> {
  const completo = { ...(typeof pedido === 'string' ? separarTituloDaPergunta(pedido) : pedido), ...opcoes }
  return perguntar<boolean>(responder => <Confirmacao pedido={completo} responder={responder} />)
}

export const pedirTexto = (pedido: PedidoDeTexto): Promise<string | null> =>
  perguntar<string | null>(responder => <PerguntaDeTexto pedido={pedido} responder={responder} />)

interface PropsDaPergunta<Pedido, Resposta> {
  pedido: Pedido
  responder: (resposta: Resposta) => void
}

function Confirmacao({ pedido, responder }: PropsDaPergunta<PedidoDeConfirmacao, boolean>) {
  const recusar = () => responder(false)
  return (
    <Janela
      open
      onClose={recusar}
      title={pedido.titulo}
      footer={<Respostas pedido={pedido} aoRecusar={recusar} onClick={() => responder(true)} />}
    >
      <Explicacao {...pedido} />
    </Janela>
  )
}

function PerguntaDeTexto({ pedido, responder }: PropsDaPergunta<PedidoDeTexto, string | null>) {
  const { minimo = 0, maximo, placeholder, umaLinha } = pedido
  const idDoFormulario = useId()
  const formulario = useRef<HTMLFormElement>(null)
  const [texto, setTexto] = useState(pedido.inicial ?? '')
  const [erro, setErro] = useState('')
  const recusar = () => responder(null)

  function enviar(evento: FormEvent) {
    evento.preventDefault()
    const problema = problemaNoTamanho(texto, minimo, maximo)
    if (!problema) return responder(texto)
    setErro(problema)
    formulario.current?.querySelector<HTMLElement>('input, textarea')?.focus()
  }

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
      onClose={recusar}
      title={pedido.titulo}
      footer={<Respostas pedido={pedido} aoRecusar={recusar} type="submit" form={idDoFormulario} />}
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

interface PropsDasRespostas extends ComponentProps<'button'> {
  pedido: PedidoDeConfirmacao
  aoRecusar: () => void
}

/** O que sobra das propriedades é do botão que confirma. */
const Respostas = ({ pedido, aoRecusar, ...confirmar }: PropsDasRespostas) => (
  <>
    <Botao variante="secundario" onClick={aoRecusar}>
      {pedido.cancelar ?? 'Cancelar'}
    </Botao>
    <Botao variante={pedido.tom === 'perigo' ? 'perigo' : 'primario'} {...confirmar}>
      {pedido.confirmar ?? 'Confirmar'}
    </Botao>
  </>
)

/** Espaços nas pontas não contam: quem pede corta o texto antes de guardar. */
function problemaNoTamanho(texto: string, minimo: number, maximo = Number.POSITIVE_INFINITY): string {
  const tamanho = texto.trim().length
  if (minimo > 0 && tamanho === 0) return 'Escreva para continuar.'
  if (tamanho < minimo) return `Escreva pelo menos ${minimo} caracteres (faltam ${minimo - tamanho}).`
  if (texto.length > maximo) return `Escreva no máximo ${maximo} caracteres.`
  return ''
}

function Explicacao({ mensagem, detalhes, aviso, tom }: PedidoDeConfirmacao) {
  if (!mensagem && !detalhes?.length && !aviso) return null
  return (
    <div className="flex flex-col gap-4 text-sm leading-5 text-slate-700">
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
        <dl className="divide-y divide-slate-200 rounded-md border border-slate-200 bg-slate-50">
          {detalhes.map(({ rotulo, valor }) => (
            <div key={rotulo} className="flex flex-wrap justify-between gap-x-4 px-3 py-2">
              <dt className="text-slate-600">{rotulo}</dt>
              <dd className="ml-auto min-w-0 text-right font-medium break-words text-slate-900 tabular-nums">
                {valor}
              </dd>
            </div>
          ))}
        </dl>
      )}
      {aviso && <Aviso gravidade={tom === 'perigo' ? 'impede' : 'atencao'}>{aviso}</Aviso>}
    </div>
  )
}
