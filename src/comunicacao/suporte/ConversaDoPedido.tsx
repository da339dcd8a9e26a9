/*
 * Shows one support request in the chat pieces shared with the other conversations, turning its
 * messages into bubbles and adding attachments and the reply box. The reader's side, `lado`, sets
 * the direction of each bubble, the label of the situation and whether a reply can choose the next
 * one. To reply, `enviar` passes `mandar` to `gravar`; the files are uploaded first, since the
 * reply carries their records, and the draft is cleared only after success.
 */
import { ArrowLeft } from 'lucide-react'
import { useEffect, useMemo, useState } from 'react'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { Janela } from '@/data/ui/janelas/Janela'
import { BotaoIcone } from '@/data/ui/pagina/Botao'
import { useAuth } from '@/sessao/contexto'
import { mensagemDeErro } from '@/sessao/erros/frases'
import type { AnexoDoSuporte } from '../contratos'
import { CaixaDeEscrever } from '../conversas/tela/CaixaDeEscrever'
import { FioDeMensagens } from '../conversas/tela/FioDeMensagens'
import { usePorMandar } from '../conversas/tela/porMandar'
import type { MensagemWhatsApp } from '../tipos'
import { AnexosDaMensagem, type ImagemAberta } from './AnexosDaMensagem'
import { AnexosEscolhidos } from './AnexosEscolhidos'
import { acaoDoSuporte } from './acaoDoSuporte'
import { enviarAnexoDoSuporte } from './anexos'
import { EtiquetaDaSituacao } from './EtiquetaDaSituacao'
import { ladoNoPedido, numeroDoPedido, ROTULOS_DA_SITUACAO, rotuloDaCategoria } from './situacoes'
import type { LadoDoSuporte, MensagemDoSuporte, PedidoDeSuporte, SituacaoDoPedido } from './tipos'
import { useMensagensDoPedido } from './useMensagensDoPedido'

/**
 * Direction depends on who is looking: the same message is 'saida' for the side that wrote it and
 * 'entrada' for the other. The status is fixed at 'enviada' for each bubble.
 */
const naBolha = (
  { id, pedidoId, lado, deNome, texto, em }: MensagemDoSuporte,
  meuLado: LadoDoSuporte,
): MensagemWhatsApp => ({
  id,
  conversaId: pedidoId,
  tipo: 'texto',
  direcao: lado === meuLado ? 'saida' : 'entrada',
  texto,
  autorNome: lado === 'tarvo' ? `${deNome} · suporte` : deNome,
  em,
  status: 'enviada',
})

function useLeituraDoPedido({ id, naoLidoPeloCliente, autorUid }: PedidoDeSuporte, uid: string | undefined) {
  // Only the author's own reading counts; a colleague who opens the request leaves it unread.
  const porLer = naoLidoPeloCliente && autorUid === uid
  useEffect(() => {
    if (!porLer) return
    const ler = () => {
      if (document.visibilityState === 'visible')
        acaoDoSuporte({ acao: 'ler', pedidoId: id }).catch(erro => console.info('pedido por ler:', erro))
    }
    // Tries at once, and again whenever the tab's visibility changes, so a request opened in a
    // hidden tab is marked when the person returns to it. The listener goes away once `porLer`
    // turns false.
    ler()
    document.addEventListener('visibilitychange', ler)
    return () => document.removeEventListener('visibilitychange', ler)
  }, [id, porLer])
}

interface Props {
  pedido: PedidoDeSuporte
  aoVoltar: () => void
  /** De que empresa é, para quem atende várias. */
  empresa?: string
}

/** A conversa de um pedido, dos dois lados. Ocupa a altura que lhe derem. */
export function ConversaDoPedido({ pedido, aoVoltar, empresa }: Props) {
  const { ator, uid } = useAuth()
  // Until the session is known, the request is shown as the company sees it.
  const lado = ator ? ladoNoPedido(ator, pedido) : 'empresa'
  const { dados, carregando, erro } = useMensagensDoPedido(pedido)
  const mensagens = useMemo(() => dados.map(mensagem => naBolha(mensagem, lado)), [dados, lado])
  // `naBolha` leaves the attachments out, so they are kept by message id for `comAMensagem` to
  // find.
  const anexosDe = useMemo(() => new Map(dados.map(({ id, anexos }) => [id, anexos])), [dados])
  const [imagem, setImagem] = useState<ImagemAberta | null>(null)
  useLeituraDoPedido(pedido, uid ?? undefined)

  const { id, assunto, numero, categoria, urgencia, situacao, autorNome } = pedido
  const detalhes = [numeroDoPedido(numero), rotuloDaCategoria(categoria), autorNome, empresa]
  const fecharImagem = () => {
    // An object URL keeps its data in memory until it is revoked, so it is released when the
    // window closes.
    if (imagem) URL.revokeObjectURL(imagem.src)
    setImagem(null)
  }
  return (
    <>
      <header className="flex items-center gap-3 border-b border-slate-200 px-3 py-2">
        <BotaoIcone title="Voltar à lista" className="lg:hidden" onClick={aoVoltar}>
          <ArrowLeft aria-hidden size={18} />
        </BotaoIcone>
        <div className="min-w-0 flex-1">
          <h3 className="font-semibold break-words text-slate-900">{assunto}</h3>
          <p className="text-xs text-slate-600">
            {detalhes.filter(Boolean).join(' · ')}
            {urgencia === 'parou' && <strong className="font-semibold text-red-700"> · parou a operação</strong>}
          </p>
        </div>
        <EtiquetaDaSituacao situacao={situacao} lado={lado} />
      </header>
      <FioDeMensagens
        mensagens={mensagens}
        carregando={carregando}
        erro={erro}
        comAMensagem={mensagemId => {
          const anexos = anexosDe.get(mensagemId)
          // `!!` turns a length of 0 into false; React would print the 0 under the message.
          return !!anexos?.length && <AnexosDaMensagem pedidoId={id} anexos={anexos} aoVerImagem={setImagem} />
        }}
      />
      <RespostaAoPedido pedido={pedido} lado={lado} />
      {imagem && (
        <Janela open size="xl" title={imagem.nome} tituloEmUmaLinha aoFechar={fecharImagem}>
          <img src={imagem.src} alt={imagem.nome} className="mx-auto max-h-[calc(90dvh-10rem)] object-contain" />
        </Janela>
      )}
    </>
  )
}

function RespostaAoPedido({ pedido, lado }: { pedido: PedidoDeSuporte; lado: LadoDoSuporte }) {
  const { uid } = useAuth()
  const { texto, setTexto, mandou } = usePorMandar(`suporte:${pedido.id}`)
  const [arquivos, setArquivos] = useState<File[]>([])
  // Only a reply from the platform sends this value.
  const [situacao, setSituacao] = useState<SituacaoDoPedido>('aguardando-cliente')
  // `mandar` already words its errors for the screen, so they are shown as they come.
  const { gravar, gravando } = useGravacao({ frase: falha => (falha as Error).message })
  const daPlataforma = lado === 'tarvo'

  async function mandar() {
    // Files may go without text; without files, two characters are needed after trimming: ' a ' is
    // refused, 'ok' passes. Thrown outside the `try`, this phrase does not get the 'Não foi
    // enviada' prefix.
    if (texto.trim().length < 2 && !arquivos.length) throw new Error('Escreva a mensagem.')
    try {
      const anexos: AnexoDoSuporte[] = []
      // One at a time, which keeps the order in which they were chosen. If one upload fails, the
      // reply is not sent.
      for (const arquivo of arquivos) anexos.push(await enviarAnexoDoSuporte(arquivo, uid ?? ''))
      const resposta = { acao: 'responder', pedidoId: pedido.id, texto, anexos } as const
      const { situacao: ficou } = await acaoDoSuporte(daPlataforma ? { ...resposta, situacao } : resposta)
      // The notice uses the situation that the action returned, not the one chosen, and shows the
      // raw value if it has no label.
      const rotulo = ROTULOS_DA_SITUACAO.tarvo[ficou as SituacaoDoPedido] ?? ficou
      return daPlataforma ? `Resposta enviada (${rotulo}).` : 'Mensagem enviada ao suporte.'
    } catch (falha) {
      throw new Error(`Não foi enviada: ${mensagemDeErro(falha)}`, { cause: falha })
    }
  }
  async function enviar() {
    // After a failure the text and files stay in the box for another try.
    if (!(await gravar(mandar))) return
    mandou(texto)
    // `arquivos` is the list as it was when sending began, so only the files that went are removed
    // and one added since would remain.
    setArquivos(escolhidos => escolhidos.filter(arquivo => !arquivos.includes(arquivo)))
  }
  return (
    <CaixaDeEscrever
      texto={texto}
      aoMudar={setTexto}
      aoEnviar={enviar}
      enviando={gravando}
      podeEnviar
      rotulo={daPlataforma ? 'Escreva a resposta' : 'Escreva ao suporte'}
    >
      <AnexosEscolhidos arquivos={arquivos} aoMudar={setArquivos} enviando={gravando} />
      {daPlataforma && (
        <div className="w-52">
          <Selecao
            aria-label="Situação depois da resposta"
            opcoes={ROTULOS_DA_SITUACAO.tarvo}
            value={situacao}
            aoEscolher={setSituacao}
          />
        </div>
      )}
    </CaixaDeEscrever>
  )
}
