/*
 * Draws the control that stands for a record's attachment, picking the first state that applies:
 * sending, attached, ready to attach, or none. Sending wins over the rest, so no button can be
 * clicked during an upload, even when a url already exists. Viewing and choosing the file are left
 * to the caller through aoVer and aoAnexar.
 */
import { Eye, LoaderCircle, Paperclip } from 'lucide-react'
import { Botao } from '../ui/pagina/Botao'
import { nomeDoAnexo } from './nomes'

interface Props {
  url?: string | null
  aoVer?: () => void
  /** Sem isto, quem está sem anexo só o diz. */
  aoAnexar?: () => void
  enviando?: boolean
  /** Só o ícone, para linhas de tabela. */
  compacto?: boolean
  className?: string
}

/**
 * Kept apart from the visible text because the compact button shows an icon alone and needs these
 * to be understood.
 */
const SEM_ANEXO = { dica: 'Sem anexo — clique para anexar a nota ou o boleto', rotulo: 'Anexar a nota ou o boleto' }

export function BotaoDoAnexo({ url, aoVer, aoAnexar, enviando, compacto, className }: Props) {
  if (enviando)
    return (
      <span role="status" className="inline-flex items-center gap-1.5 text-xs text-slate-600">
        <LoaderCircle aria-hidden size={14} className="animate-spin" />
        enviando…
      </span>
    )
  if (url) {
    const nome = nomeDoAnexo(url)
    return (
      <Botao
        variante="escritorio"
        className={className}
        icone={<Eye aria-hidden size={14} />}
        title={`Anexado: ${nome} — clique para ver`}
        aria-label={`Ver o anexo ${nome}`}
        onClick={aoVer}
      >
        {!compacto && 'Ver'}
      </Botao>
    )
  }
  // Without a handler the state falls through to plain text, so a read-only screen shows no button
  // that does nothing.
  if (aoAnexar)
    return (
      <Botao
        variante="escritorio"
        className={className}
        icone={<Paperclip aria-hidden size={14} />}
        title={SEM_ANEXO.dica}
        aria-label={SEM_ANEXO.rotulo}
        onClick={aoAnexar}
      >
        {!compacto && 'Anexar'}
      </Botao>
    )
  return (
    <span title="Sem anexo" className="text-xs text-slate-500">
      sem anexo
    </span>
  )
}
