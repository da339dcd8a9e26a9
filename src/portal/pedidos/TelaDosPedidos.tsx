/*
 * Shows one request to the person and lets them act on it, or falls back to TelaPedir when the
 * route has no id. UmPedido loads the request and owns fazer, through which the changes are sent;
 * OQueFazer collects the text and files, calls it and goes by the boolean it gets back. After a
 * success the request is read again, and a new estado remounts OQueFazer with fresh state. Anexos
 * stands apart from that path and fetches a file only when its row is pressed.
 */
import { Paperclip } from 'lucide-react'
import { useId, useState } from 'react'
import { tamanhoEmTexto } from '@/data/arquivos/tamanho'
import { Dito } from '@/data/ui/avisos/Dito'
import { contarGravacao } from '@/data/ui/janelas/edicoes'
import { useCarregar } from '../documentos/useCarregar'
import { CabecalhoDaTela } from '../moldura/blocos/cabecalhos'
import { DialogoDoPortal } from '../moldura/blocos/DialogoDoPortal'
import { EsqueletoDoPortal, FalhaComNovaTentativa, VazioDoPortal } from '../moldura/blocos/estados'
import { Passos } from '../moldura/blocos/explicacoes'
import {
  AvisoDoPortal,
  BotaoDoPortal,
  CartaoDoPortal,
  GrupoDeLinhas,
  SecaoDoPortal,
  SeloDoPortal,
} from '../moldura/blocos/kit'
import { LinhaDaLista } from '../moldura/blocos/listas'
import { usePortal } from '../moldura/contexto'
import { recusaDoPortal } from '../moldura/falhaDoPortal'
import type { PedidoAoPortal } from '../moldura/fonteDoPortal'
import { estaAberto } from './andamento'
import { MAXIMO_DO_TEXTO_DO_PEDIDO } from './dadosDoPedido'
import { FotoOuDocumento } from './FotoOuDocumento'
import { ESTADOS_NO_PORTAL } from './fila'
import { type AnexoRecebido, type ArquivoPreparado, abrirAnexoRecebido } from './prepararArquivo'
import type { AnexoAberto } from './servidor/anexos'
import type { PedidoNoPortal } from './servidor/portalPedido.funcao'
import { TelaPedir, TOM_DO_ESTADO } from './TelaPedir'
import { linhaDoTempoDoPedido } from './textosDoEnvio'

/**
 * These are the actions that need a form. Cancelling is not among them because it is confirmed in
 * a dialog and sends no text.
 */
type Acao = 'responder' | 'anexar' | 'reabrir'
/**
 * acao is handed to fazer as the words for a refusal message. An empty pergunta, as in anexar,
 * leaves the text box out of the form.
 */
const TEXTOS: Readonly<Record<Acao, { rotulo: string; pergunta: string; acao: string }>> = {
  responder: { rotulo: 'Responder', pergunta: 'A sua resposta', acao: 'enviar a resposta' },
  anexar: { rotulo: 'Juntar um arquivo', pergunta: '', acao: 'juntar o arquivo' },
  reabrir: { rotulo: 'Abrir de novo', pergunta: 'O que ainda falta?', acao: 'abrir o pedido de novo' },
}

interface PropsDoQueFazer {
  pedido: PedidoNoPortal
  /** Verdadeiro quando o servidor aceitou. */
  fazer: (pedido: PedidoAoPortal, oQue: string) => Promise<boolean>
  fazendo: boolean
}

/**
 * With no escolhida it offers the buttons that estado allows; with one it shows that action's
 * form. UmPedido gives it estado as key, so a change of state drops the choice, the text and the
 * files instead of carrying them into a state they may not fit.
 */
function OQueFazer({ pedido, fazer, fazendo }: PropsDoQueFazer) {
  const { online } = usePortal()
  const { id, estado, aceitaAnexo, oQueFalta } = pedido
  const idDoQueFalta = useId()
  // Open requests can be cancelled and closed ones reopened, so one of those two buttons is shown,
  // not both.
  const aberto = estaAberto(estado)
  // A returned request waits for the person's reply, so that form is open from the start; Voltar
  // still leads to the buttons.
  const [escolhida, setEscolhida] = useState<Acao | null>(estado === 'devolvido' ? 'responder' : null)
  const [texto, setTexto] = useState('')
  const [arquivos, setArquivos] = useState<ArquivoPreparado[]>([])
  const [preparando, setPreparando] = useState(false)
  const [cancelando, setCancelando] = useState(false)
  if (!escolhida)
    return (
      <div className="flex flex-wrap gap-2">
        {estado === 'devolvido' && (
          <BotaoDoPortal aoClicar={() => setEscolhida('responder')}>{TEXTOS.responder.rotulo}</BotaoDoPortal>
        )}
        {aceitaAnexo && estado !== 'devolvido' && (
          <BotaoDoPortal tipo="segundo" aoClicar={() => setEscolhida('anexar')}>
            {TEXTOS.anexar.rotulo}
          </BotaoDoPortal>
        )}
        {!aberto && (
          <BotaoDoPortal tipo="segundo" aoClicar={() => setEscolhida('reabrir')}>
            {TEXTOS.reabrir.rotulo}
          </BotaoDoPortal>
        )}
        {aberto && (
          <BotaoDoPortal tipo="link" aoClicar={() => setCancelando(true)}>
            Cancelar o pedido
          </BotaoDoPortal>
        )}
        {cancelando && (
          <DialogoDoPortal
            titulo="Cancelar este pedido?"
            fechar={() => setCancelando(false)}
            rodape={
              <>
                <BotaoDoPortal
                  tipo="perigo"
                  ocupado={fazendo}
                  desligado={!online}
                  aoClicar={async () => {
                    // fazer reports a refusal as false instead of throwing, so the dialog closes
                    // then too and the message on the page can be read.
                    await fazer({ acao: 'cancelar', id }, 'cancelar o pedido')
                    setCancelando(false)
                  }}
                >
                  Sim, cancelar
                </BotaoDoPortal>
                <BotaoDoPortal tipo="segundo" aoClicar={() => setCancelando(false)}>
                  Voltar
                </BotaoDoPortal>
              </>
            }
          >
            A empresa deixa de cuidar dele. Se precisar, dá para abrir de novo.
          </DialogoDoPortal>
        )}
      </div>
    )

  const { rotulo, pergunta, acao } = TEXTOS[escolhida]
  // Reopening takes text only, and a reply takes files only if the request accepts them. That is
  // why a returned request gets no separate anexar button: its files go with the reply.
  const comArquivos = escolhida !== 'reabrir' && aceitaAnexo
  async function enviar() {
    const anexos = arquivos.map(({ nome, base64 }) => ({ nome, base64 }))
    // Spreading false adds nothing, so anexos is absent, not an empty array, when files do not
    // apply. The ! is needed because TypeScript does not carry the earlier check on escolhida into
    // a hoisted function. The fields are cleared only on true; after a refusal they stay for
    // another try, as long as estado is the same.
    if (await fazer({ acao: escolhida!, id, texto, ...(comArquivos && { anexos }) }, acao)) {
      setEscolhida(null)
      setTexto('')
      setArquivos([])
    }
  }
  return (
    <CartaoDoPortal className="p-4">
      <form
        className="flex flex-col gap-4"
        onSubmit={evento => {
          evento.preventDefault()
          void enviar()
        }}
      >
        {oQueFalta && (
          <p id={idDoQueFalta} className="whitespace-pre-line break-words text-slate-900">
            {oQueFalta}
          </p>
        )}
        {pergunta && (
          <label className="flex flex-col gap-1">
            <span className="font-medium text-slate-900">{pergunta}</span>
            <textarea
              className="campo"
              rows={4}
              maxLength={MAXIMO_DO_TEXTO_DO_PEDIDO}
              value={texto}
              aria-describedby={oQueFalta && idDoQueFalta}
              onChange={({ target }) => setTexto(target.value)}
            />
          </label>
        )}
        {comArquivos && <FotoOuDocumento arquivos={arquivos} mudar={setArquivos} aoPreparar={setPreparando} />}
        <div className="flex flex-wrap gap-2">
          <BotaoDoPortal enviar ocupado={fazendo} desligado={!online || preparando}>
            {rotulo}
          </BotaoDoPortal>
          <BotaoDoPortal tipo="segundo" desligado={fazendo} aoClicar={() => setEscolhida(null)}>
            Voltar
          </BotaoDoPortal>
        </div>
      </form>
    </CartaoDoPortal>
  )
}

function Anexos({ pedido: { id, anexos } }: { pedido: PedidoNoPortal }) {
  const { fonte } = usePortal()
  const [foto, setFoto] = useState<AnexoRecebido | null>(null)
  const [erro, setErro] = useState('')
  if (!anexos.length) return null

  // The object URL is released here because the browser would otherwise keep the image data in
  // memory for as long as the page lives.
  const fechar = () => {
    if (foto) URL.revokeObjectURL(foto.url)
    setFoto(null)
  }
  // An image stays on the page in a dialog, and its URL lives until fechar. Anything else is
  // downloaded through a temporary link that is not added to the page, with the received name as
  // the file name.
  async function abrir(anexoId: string) {
    setErro('')
    try {
      const recebido = abrirAnexoRecebido(await fonte.verAnexo<AnexoAberto>(id, anexoId))
      if (recebido.imagem) return setFoto(recebido)
      const link = document.createElement('a')
      link.href = recebido.url
      link.download = recebido.nome
      link.click()
      // Revoking right after the click could cut the download off before the browser has read the
      // URL, so it waits 10 seconds.
      setTimeout(() => URL.revokeObjectURL(recebido.url), 10_000)
    } catch (falha) {
      setErro(recusaDoPortal(falha, 'abrir o arquivo'))
    }
  }
  return (
    <SecaoDoPortal titulo="Arquivos">
      <GrupoDeLinhas>
        {anexos.map(anexo => (
          <LinhaDaLista
            key={anexo.id}
            icone={<Paperclip />}
            titulo={anexo.nome}
            apoio={`${tamanhoEmTexto(anexo.bytes)} · ${anexo.lado === 'pessoa' ? 'mandado por você' : 'mandado pela empresa'}`}
            aoClicar={() => abrir(anexo.id)}
          />
        ))}
      </GrupoDeLinhas>
      {erro && (
        <AvisoDoPortal tom="grave" papel="alert">
          {erro}
        </AvisoDoPortal>
      )}
      {foto && (
        <DialogoDoPortal
          titulo={foto.nome}
          fechar={fechar}
          rodape={<BotaoDoPortal aoClicar={fechar}>Fechar</BotaoDoPortal>}
        >
          <img src={foto.url} alt={foto.nome} className="mx-auto max-h-[65dvh] rounded-lg" />
        </DialogoDoPortal>
      )}
    </SecaoDoPortal>
  )
}

function UmPedido({ id }: { id: string }) {
  const { fonte, hoje, esquecer } = usePortal()
  const { dado, pronto, erro, recarregar, lerOGravado } = useCarregar(
    () => fonte.pedir<PedidoNoPortal>({ acao: 'ver', id }),
    id,
  )
  const [fazendo, setFazendo] = useState(false)
  const [falha, setFalha] = useState('')

  // Turns the outcome into a boolean so that callers need no try of their own; the refusal text
  // goes to falha, apart from the load error in erro. Both outcomes ask for a fresh read: after a
  // success to show the change, after a failure because the request may have moved on at the
  // server.
  async function fazer(pedido: PedidoAoPortal, oQue: string): Promise<boolean> {
    setFalha('')
    setFazendo(true)
    try {
      await fonte.pedir(pedido)
      contarGravacao()
      lerOGravado()
      return true
    } catch (problema) {
      setFalha(recusaDoPortal(problema, oQue))
      recarregar()
      return false
    } finally {
      // Runs on both outcomes, since a call that failed here may still have reached the server.
      esquecer('pedidos', 'resumo')
      setFazendo(false)
    }
  }
  // A request in hand wins over erro, so these screens appear only when there is nothing to show.
  // pronto with neither dado nor erro means the load ended without finding a request.
  if (!dado)
    return (
      <>
        <CabecalhoDaTela titulo="Pedido" voltarPara="pedir" />
        {erro ? (
          <FalhaComNovaTentativa titulo="Não deu para abrir o pedido" texto={erro} tentar={recarregar} />
        ) : pronto ? (
          <VazioDoPortal titulo="Este pedido não existe mais" />
        ) : (
          <EsqueletoDoPortal linhas={5} />
        )}
      </>
    )
  const { titulo, protocolo, estado, dados, resposta, motivo } = dado
  return (
    <>
      <CabecalhoDaTela titulo={titulo} apoio={`Número do pedido: ${protocolo}`} voltarPara="pedir" />
      <Dito>
        <SeloDoPortal tom={TOM_DO_ESTADO[estado]}>{ESTADOS_NO_PORTAL[estado]}</SeloDoPortal>
      </Dito>
      {resposta && (
        <SecaoDoPortal titulo="A resposta da empresa">
          <CartaoDoPortal className="p-4">
            <p className="whitespace-pre-line">{resposta}</p>
            {motivo && <p className="mt-2 whitespace-pre-line text-slate-600">Motivo: {motivo}</p>}
          </CartaoDoPortal>
        </SecaoDoPortal>
      )}
      {falha && (
        <AvisoDoPortal tom="grave" papel="alert">
          {falha}
        </AvisoDoPortal>
      )}
      <OQueFazer key={estado} pedido={dado} fazer={fazer} fazendo={fazendo} />
      <SecaoDoPortal titulo="Andamento">
        <CartaoDoPortal className="p-4">
          <Passos rotulo="Andamento do pedido" passos={linhaDoTempoDoPedido(dado, hoje)} />
        </CartaoDoPortal>
      </SecaoDoPortal>
      {dados.length > 0 && (
        <SecaoDoPortal titulo="O que você escreveu">
          <CartaoDoPortal className="p-4">
            <dl className="flex flex-col gap-2">
              {dados.map(({ rotulo, valor }) => (
                <div key={rotulo}>
                  <dt className="text-sm text-slate-600">{rotulo}</dt>
                  <dd className="whitespace-pre-line text-slate-900">{valor}</dd>
                </div>
              ))}
            </dl>
          </CartaoDoPortal>
        </SecaoDoPortal>
      )}
      <Anexos pedido={dado} />
    </>
  )
}

/** Sem um pedido aberto, a lista é a mesma de "Pedir". */
export function TelaDosPedidos() {
  // The id is also the key, so going from one request to another builds a new UmPedido and no
  // message or half-written reply crosses over.
  const { id } = usePortal()
  return id ? <UmPedido key={id} id={id} /> : <TelaPedir />
}
