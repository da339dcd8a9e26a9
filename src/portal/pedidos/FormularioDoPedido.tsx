/*
 * Shows the form for one subject, checks the answers, sends them and then swaps itself for the
 * confirmation. Answers and the client key travel together in a draft kept by the portal context,
 * so they outlive this component. A failure is pinned to the question it concerns, or shown above
 * the button when it belongs to none.
 */
import { useRef, useState } from 'react'
import { classeDoErro } from '@/sessao/erros/classes'
import { CabecalhoDaTela } from '../moldura/blocos/cabecalhos'
import { SucessoDoPortal } from '../moldura/blocos/estados'
import { AvisoDoPortal, BotaoDoPortal } from '../moldura/blocos/kit'
import { usePortal } from '../moldura/contexto'
import { recusaDoPortal } from '../moldura/falhaDoPortal'
import type { AssuntoDoPortal } from './assuntos'
import { validarDadosDoPedido } from './dadosDoPedido'
import { FotoOuDocumento } from './FotoOuDocumento'
import { PerguntaDoPedido } from './PerguntaDoPedido'
import { dispensaOTexto } from './papelNoPedido'
import type { ArquivoPreparado } from './prepararArquivo'
import type { PedidoEnviado } from './servidor/portalPedido.funcao'
import { lerRecado } from './textosDoEnvio'

function Enviado({ id, recado, prazo }: PedidoEnviado) {
  const { ir } = usePortal()
  // Splits the message so that the request number, when there is one, gets its own line.
  const { numero, resto } = lerRecado(recado, prazo)
  return (
    <SucessoDoPortal
      titulo="Pedido enviado"
      texto={
        <>
          {numero && <span className="block">Número do pedido: {numero}</span>}
          {resto}
        </>
      }
    >
      <BotaoDoPortal aoClicar={() => ir(`pedidos/${encodeURIComponent(id)}`)}>Acompanhar</BotaoDoPortal>
      <BotaoDoPortal tipo="segundo" aoClicar={() => ir('')}>
        Ir para o início
      </BotaoDoPortal>
    </SucessoDoPortal>
  )
}

interface Rascunho {
  dados: Record<string, string>
  /** A mesma em todas as tentativas: quem toca de novo não faz outro pedido. */
  chaveDoCliente: string
}

/** Os parâmetros do link já respondem às perguntas de mesmo nome. */
const pelosParametros = ({ perguntas }: AssuntoDoPortal, consulta: URLSearchParams): Rascunho => ({
  dados: Object.fromEntries(
    perguntas.flatMap(({ chave }) => {
      // A missing or empty parameter adds no entry, and parameters that match no question are
      // ignored.
      const valor = consulta.get(chave)
      return valor ? [[chave, valor]] : []
    }),
  ),
  chaveDoCliente: crypto.randomUUID(),
})

const SEM_ERRO = { campo: '', texto: '' }

/**
 * Shown when the client key was already used with other data, after an earlier attempt got through
 * without its answer being seen.
 */
const JA_TINHA_CHEGADO =
  'O pedido já tinha chegado à empresa, como estava antes de você mudar: ele está em “Pedir”. Para mandar também este, toque de novo em “Enviar”.'

export function FormularioDoPedido({ assunto }: { assunto: AssuntoDoPortal }) {
  const { consulta, fonte, hoje, online, esquecer, rascunhos } = usePortal()
  const { tipo, titulo, descricao, perguntas, anexos: regras } = assunto
  // The query is part of the key, so the same subject opened from links with different parameters
  // keeps separate drafts.
  const chaveDoRascunho = `pedir/${tipo}?${consulta}`
  const [rascunho, setRascunho] = useState(
    () => (rascunhos.get(chaveDoRascunho) as Rascunho | undefined) ?? pelosParametros(assunto, consulta),
  )
  // Attachments live only in this component: unlike the answers, they are gone once the form is
  // left.
  const [arquivos, setArquivos] = useState<ArquivoPreparado[]>([])
  const [erro, setErro] = useState(SEM_ERRO)
  const [enviando, setEnviando] = useState(false)
  const [preparando, setPreparando] = useState(false)
  const [enviado, setEnviado] = useState<PedidoEnviado | null>(null)
  const formulario = useRef<HTMLFormElement>(null)
  const { dados, chaveDoCliente } = rascunho
  // Decides whether the long text may stay blank given the answers and the attachments; the
  // questions below become optional accordingly.
  const semTexto = dispensaOTexto(dados, arquivos.length > 0)
  // Must stay below the hooks, which React needs to run in the same order on every render.
  if (enviado) return <Enviado {...enviado} />

  const guardar = (novo: Rascunho) => {
    // The draft is written along with the state, so leaving at any moment loses no typed answer.
    rascunhos.set(chaveDoRascunho, novo)
    setRascunho(novo)
  }
  const apontar = (campo: string, texto: string) => {
    setErro({ campo, texto })
    // The field may come from the server, so it is escaped before entering the selector. When no
    // block matches, the error is still set and nothing scrolls.
    const bloco = formulario.current?.querySelector(`[data-pergunta="${CSS.escape(campo)}"]`)
    bloco?.scrollIntoView({ block: 'center' })
    // Focus would scroll by itself and undo the centring, hence preventScroll.
    bloco?.querySelector<HTMLElement>('input, select, textarea, button')?.focus({ preventScroll: true })
  }

  async function enviar() {
    const conferido = validarDadosDoPedido(tipo, dados, hoje, arquivos.length > 0)
    // Stops at the first invalid answer, before anything is sent.
    if (!conferido.ok) return apontar(conferido.campo, conferido.erro)
    // '__anexo' is not a question: it routes the message to the attachment block.
    if (regras?.obrigatorio && !arquivos.length) return apontar('__anexo', 'Junte uma foto ou um documento.')
    setErro(SEM_ERRO)
    setEnviando(true)
    try {
      const anexos = arquivos.map(({ nome, base64 }) => ({ nome, base64 }))
      const resposta = await fonte.pedir<PedidoEnviado>({ acao: 'criar', tipo, dados, anexos, chaveDoCliente })
      // The draft goes only after the server accepts. On failure it stays with the same key, so a
      // second try after a lost reply is recognised as the same request.
      rascunhos.delete(chaveDoRascunho)
      // These parts may now be out of date; forgetting them makes the next reading ask the server
      // again.
      esquecer('pedidos', 'resumo', 'materiais')
      setEnviado(resposta)
    } catch (falha) {
      // The server may name the refused field in details; otherwise this is '' and the message
      // goes to the general notice.
      const campo = String((falha as { details?: { campo?: unknown } }).details?.campo ?? '')
      if (classeDoErro(falha) === 'already-exists') {
        // O que chegou com outros dados é outro pedido.
        apontar('', JA_TINHA_CHEGADO)
        // Only the key changes. With the old one the edited answers would collide again; with a
        // new one, the next press creates a separate request.
        guardar({ dados, chaveDoCliente: crypto.randomUUID() })
        esquecer('pedidos', 'resumo')
      } else apontar(campo, recusaDoPortal(falha, 'enviar o pedido'))
    }
    // Reached after success and failure alike, so the button does not stay busy.
    setEnviando(false)
  }

  return (
    <>
      <CabecalhoDaTela titulo={titulo} apoio={descricao} voltarPara="pedir" />
      <form
        ref={formulario}
        noValidate
        className="flex max-w-2xl flex-col gap-5"
        onSubmit={evento => {
          // Without this the browser would submit the form itself and reload the page.
          evento.preventDefault()
          void enviar()
        }}
      >
        {perguntas.map(pergunta => (
          <PerguntaDoPedido
            key={pergunta.chave}
            pergunta={semTexto && pergunta.tipo === 'texto_longo' ? { ...pergunta, obrigatoria: false } : pergunta}
            valor={dados[pergunta.chave] ?? ''}
            erro={erro.campo === pergunta.chave ? erro.texto : ''}
            mudar={valor => {
              // Editing keeps the client key, so changing an answer after a failed attempt does
              // not silently become a second request.
              guardar({ dados: { ...dados, [pergunta.chave]: valor }, chaveDoCliente })
              if (erro.campo === pergunta.chave) setErro(SEM_ERRO)
            }}
          />
        ))}
        {regras && (
          <FotoOuDocumento
            regras={regras}
            arquivos={arquivos}
            mudar={novos => {
              // Replaces the whole list; the functional update below works on the latest error,
              // not the one from this render.
              setArquivos(novos)
              // Com a foto, o texto que faltava pode já não fazer falta.
              setErro(antes => (antes.campo === 'texto' || antes.campo === '__anexo' ? SEM_ERRO : antes))
            }}
            aoPreparar={setPreparando}
            erro={erro.campo === '__anexo' ? erro.texto : ''}
          />
        )}
        {erro.texto && !perguntas.some(({ chave }) => chave === erro.campo) && erro.campo !== '__anexo' && (
          <AvisoDoPortal tom="grave" papel="alert">
            {erro.texto}
          </AvisoDoPortal>
        )}
        {!online && <AvisoDoPortal tom="atencao">Sem internet. O que você escreveu continua aqui.</AvisoDoPortal>}
        <BotaoDoPortal enviar ocupado={enviando} desligado={!online || preparando}>
          Enviar
        </BotaoDoPortal>
      </form>
    </>
  )
}
