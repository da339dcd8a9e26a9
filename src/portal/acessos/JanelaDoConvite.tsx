/*
 * Shows a ready-made invitation message in a dialog and offers two ways to pass it on: copying the
 * text or following a WhatsApp link that carries it. The text arrives complete from the parent,
 * which also decides when the dialog is mounted and removed, so nothing is fetched or stored here.
 */
import { Copy, MessageCircle } from 'lucide-react'
import type { Funcionario } from '@/cadastro/tipos'
import { celularDaFicha } from '@/comunicacao/conversas/telefone'
import { copiarTexto } from '@/data/aparelho/copiar'
import { linkDoWhatsApp } from '@/data/texto/linkDoWhatsApp'
import { useToast } from '@/data/ui/avisos/toasts'
import { Janela } from '@/data/ui/janelas/Janela'
import { Botao, BotaoDeLink } from '@/data/ui/pagina/Botao'

interface Props {
  pessoa: Funcionario
  mensagem: string
  aoFechar: () => void
}

/** O link só se vê aqui, uma vez: fechada a janela, gera-se outro. */
export function JanelaDoConvite({ pessoa, mensagem, aoFechar }: Props) {
  const notify = useToast()
  // May come back empty. The link button is still rendered then, but its label falls back from
  // 'Enviar no WhatsApp' to 'Abrir o WhatsApp'.
  const telefone = celularDaFicha(pessoa)
  async function copiar() {
    // The copy reports failure through its boolean result. The error toast then sends the user to
    // the message paragraph, whose `select-all` class selects the whole text in one click.
    if (await copiarTexto(mensagem)) notify('Mensagem copiada. Cole na conversa com a pessoa.')
    else notify('Não consegui copiar: selecione o texto e copie.', 'error')
  }
  return (
    <Janela
      open
      size="lg"
      title={`Acesso de ${pessoa.nome} ao portal`}
      aoFechar={aoFechar}
      footer={
        <>
          <Botao variante="secundario" icone={<Copy aria-hidden size={16} />} onClick={copiar}>
            Copiar a mensagem
          </Botao>
          <BotaoDeLink
            variante="primario"
            href={linkDoWhatsApp(mensagem, telefone)}
            icone={<MessageCircle aria-hidden size={16} />}
          >
            {telefone ? 'Enviar no WhatsApp' : 'Abrir o WhatsApp'}
          </BotaoDeLink>
        </>
      }
    >
      <div className="flex flex-col gap-3 text-sm text-slate-700">
        <p>
          Mande só para a própria pessoa: quem tem o link e o CPF dela cria a senha. Os links anteriores já não abrem.
        </p>
        <p className="rounded-md border border-slate-200 bg-slate-50 p-4 leading-5 break-words whitespace-pre-wrap text-slate-900 select-all">
          {mensagem}
        </p>
      </div>
    </Janela>
  )
}
