/*
 * Shows a lead's highlighted contact as one line of name, role and phone, with the call and
 * WhatsApp buttons beside it. The contact may be undefined, and each button appears only when its
 * link helper returns something for the phone.
 */
import { MessageCircle, Phone } from 'lucide-react'
import type { ContatoDaOportunidade } from '@/cadastro/clientes/lead/tipos'
import { BotaoDeLink } from '@/data/ui/pagina/Botao'
import { linkDeLigacao, linkDeWhatsApp } from '../quando'

export function ContatoEmDestaque({ contato }: { contato: ContatoDaOportunidade | undefined }) {
  const { nome = '', cargo, telefone } = contato ?? {}
  // Name and phone both blank count as no contact, even when there is a role: a name of two spaces
  // with the role "Síndico" still gets the notice. A phone alone is enough to go on, and then it
  // is shown without the separating dot.
  if (!nome.trim() && !telefone?.trim())
    return <p className="text-sm text-slate-600">Sem contato cadastrado. Inclua em Contatos, abaixo.</p>
  const ligacao = linkDeLigacao(telefone)
  const conversa = linkDeWhatsApp(telefone)
  return (
    <div className="flex flex-wrap items-center justify-between gap-x-4 gap-y-2">
      <p className="min-w-0 text-sm break-words text-slate-800">
        <span className="font-medium text-slate-900">{nome}</span>
        {cargo && ` · ${cargo}`}
        {telefone && <span className="tabular-nums">{nome.trim() ? ` · ${telefone}` : telefone}</span>}
      </p>
      <div className="flex gap-2">
        {ligacao && (
          <BotaoDeLink href={ligacao} target={undefined} icone={<Phone aria-hidden size={16} />}>
            Ligar
          </BotaoDeLink>
        )}
        {conversa && (
          <BotaoDeLink href={conversa} icone={<MessageCircle aria-hidden size={16} />}>
            WhatsApp
          </BotaoDeLink>
        )}
      </div>
    </div>
  )
}
