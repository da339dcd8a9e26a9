/*
 * Shows one conversation from the viewpoint of lado, the side that is reading, and lets that side
 * write in it. Messages come from useRecados, are turned into the bubbles that FioDeMensagens
 * draws, and leave through the function ESCREVER picks for the same side.
 */
import { ArrowLeft } from 'lucide-react'
import { useMemo, useState } from 'react'
import { useToast } from '@/data/ui/avisos/toasts'
import { Avatar } from '@/data/ui/pagina/Avatar'
import { BotaoIcone } from '@/data/ui/pagina/Botao'
import { useAuth } from '@/sessao/contexto'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { CaixaDeEscrever } from '../conversas/tela/CaixaDeEscrever'
import { FioDeMensagens } from '../conversas/tela/FioDeMensagens'
import type { MensagemWhatsApp } from '../tipos'
import { responderACentral, responderAPessoa } from './mandarMensagem'
import type { LadoDoRecado } from './tipos'
import { type Recado, useLeituraDosRecados, useRecados } from './useRecados'

const ESCREVER = { campo: responderACentral, central: responderAPessoa }

/**
 * Direction depends on the reader: a message from campo is "saida" on the field side and "entrada"
 * at the central. While it is still going out it carries no status, so it is shown neither as sent
 * nor as read.
 */
const naBolha = (recado: Recado, lado: LadoDoRecado): MensagemWhatsApp => ({
  id: recado.id,
  conversaId: recado.threadUid,
  tipo: 'texto',
  direcao: recado.origem === lado ? 'saida' : 'entrada',
  texto: recado.texto,
  autorNome: recado.deNome,
  em: recado.em,
  ...(!recado.saindo && { status: recado.lidaEm ? 'lida' : 'enviada' }),
})

interface Props {
  /** De quem é a conversa. */
  threadUid: string
  nome: string
  lado: LadoDoRecado
  aoVoltar?: () => void
}

export function ConversaDaPessoa({ threadUid, nome, lado, aoVoltar }: Props) {
  const { profile } = useAuth()
  const notificar = useToast()
  const [texto, setTexto] = useState('')
  const { recados, carregando, erro, aoPedirMais } = useRecados(threadUid)
  const mensagens = useMemo(() => recados.map(recado => naBolha(recado, lado)), [recados, lado])
  useLeituraDosRecados(threadUid, lado)

  function enviar() {
    const dito = texto.trim()
    if (!dito) return
    // Emptied before the send settles, so the person can go on writing at once. The trimmed text
    // stays in dito in case the send fails.
    setTexto('')
    // Sem sinal, a mensagem espera neste aparelho e sai sozinha: ninguém fica à espera dela.
    ESCREVER[lado](threadUid, profile?.nome ?? '', dito).catch(falha => {
      notificar(mensagemDeErro(falha, 'enviar a mensagem'), 'error')
      // A failed text returns only to an empty box. If something new was typed meanwhile, that is
      // kept and the old text is not put back.
      setTexto(atual => atual || dito)
    })
  }
  return (
    <>
      <header className="flex items-center gap-3 border-b border-slate-200 px-3 py-2">
        {aoVoltar && (
          <BotaoIcone title="Voltar à lista" className="lg:hidden" onClick={aoVoltar}>
            <ArrowLeft aria-hidden size={18} />
          </BotaoIcone>
        )}
        <Avatar nome={nome} tamanho={36} />
        <h3 className="min-w-0 flex-1 truncate font-semibold text-slate-900">{nome}</h3>
      </header>
      <FioDeMensagens
        mensagens={mensagens}
        carregando={carregando}
        erro={erro && mensagemDeErro(erro, 'ler as mensagens')}
        aoPedirMais={aoPedirMais}
      />
      <CaixaDeEscrever texto={texto} aoMudar={setTexto} aoEnviar={enviar} />
    </>
  )
}
