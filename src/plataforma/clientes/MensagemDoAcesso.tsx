/*
 * Shows an access message as read-only text with three ways to send it: copy, WhatsApp and email.
 * A successful copy or a click on either link goes through mandou, which updates the status line
 * and tells the parent. A link counts as sent once clicked; whether the message really went out is
 * not known here.
 */
import { Copy, Mail, MessageCircle } from 'lucide-react'
import { useId, useState } from 'react'
import { copiarTexto } from '@/data/aparelho/copiar'
import { horaDoInstante } from '@/data/calendario/fuso'
import { linkDoWhatsApp } from '@/data/texto/linkDoWhatsApp'
import type { PedidoDeConfirmacao } from '@/data/ui/janelas/perguntas'
import { Botao, BotaoDeLink } from '@/data/ui/pagina/Botao'

interface Props {
  texto: string
  email: string
  whatsapp?: string
  empresa: string
  /** Copiada, ou aberta para enviar. */
  aoMandar?: () => void
  /** Copiar é o que falta fazer na janela. */
  emDestaque?: boolean
}

const NAO_COPIOU = 'Não consegui copiar. Selecione o texto e copie.'

/**
 * Each part is encoded on its own, since a raw & or line break would cut the subject or body
 * short: "Sol & Mar" becomes "Sol%20%26%20Mar".
 */
const linkDoEmail = ({ email, empresa, texto }: Props): string =>
  `mailto:${encodeURIComponent(email)}?subject=${encodeURIComponent(`Seu acesso ao sistema da ${empresa}`)}&body=${encodeURIComponent(texto)}`

/**
 * Exported for the dialog around the message, which is what handles closing.
 */
export const SAIR_SEM_MANDAR: PedidoDeConfirmacao = {
  titulo: 'Sair sem mandar o acesso?',
  mensagem: 'A senha provisória não aparece de novo.',
  tom: 'atencao',
  confirmar: 'Sair sem mandar',
  cancelar: 'Voltar',
}

/** A mensagem do acesso e os três jeitos de a mandar. */
export function MensagemDoAcesso(props: Props) {
  const { texto, whatsapp, aoMandar, emDestaque } = props
  const id = useId()
  const [feito, setFeito] = useState('')
  // oQue starts the sentence and the time ends it. A later send overwrites the line and calls
  // aoMandar again.
  const mandou = (oQue: string) => {
    setFeito(`${oQue} às ${horaDoInstante(Date.now())}.`)
    aoMandar?.()
  }
  async function copiar() {
    // A failed copy does not call aoMandar, so a dialog guarding an unsent password still asks
    // before closing.
    if (await copiarTexto(texto)) mandou('Convite copiado')
    else setFeito(NAO_COPIOU)
  }
  return (
    <div className="flex flex-col gap-3">
      <label htmlFor={id} className="sr-only">
        Texto do convite
      </label>
      <textarea
        id={id}
        readOnly
        value={texto}
        rows={9}
        className="w-full rounded-md border border-slate-300 bg-slate-50 p-3 text-sm leading-5 text-slate-900"
      />
      <div className="flex flex-wrap items-center gap-2">
        <Botao
          variante={emDestaque ? 'primario' : 'secundario'}
          icone={<Copy aria-hidden size={16} />}
          onClick={copiar}
        >
          Copiar o convite
        </Botao>
        <BotaoDeLink
          href={linkDoWhatsApp(texto, whatsapp)}
          icone={<MessageCircle aria-hidden size={16} />}
          onClick={() => mandou('WhatsApp aberto')}
        >
          WhatsApp
        </BotaoDeLink>
        <BotaoDeLink
          href={linkDoEmail(props)}
          target="_self"
          icone={<Mail aria-hidden size={16} />}
          onClick={() => mandou('E-mail aberto')}
        >
          E-mail
        </BotaoDeLink>
        <span role="status" className="text-sm text-slate-600">
          {feito}
        </span>
      </div>
    </div>
  )
}
