/*
 * Creates and replaces the token behind a proposal's client link and prepares the WhatsApp message
 * that carries it. The address is derived from the stored token, so writing a new token is all it
 * takes to change the link.
 */
import { updateItem } from '@/data/gravacao/itens'
import { hexadecimalAoAcaso } from '@/data/texto/aoAcaso'
import { linkDoWhatsApp } from '@/data/texto/linkDoWhatsApp'
import { pedirConfirmacao } from '@/data/ui/janelas/perguntas'
import type { Proposta } from '../propostas/tipos'

export const novoTokenDoLink = (): string => hexadecimalAoAcaso(20)

/** Nula quando a pessoa prefere manter o link. */
export async function trocarLinkDaProposta({
  id,
  numero,
  clienteNome,
  visualizacoes,
}: Proposta): Promise<string | null> {
  // Nothing is written until the person agrees. The row with the number of openings appears only
  // when there were some.
  const sim = await pedirConfirmacao({
    titulo: 'Trocar o link desta proposta?',
    tom: 'atencao',
    mensagem: 'Use quando o link foi repassado para quem não devia, ou quando o cliente pedir.',
    detalhes: [
      { rotulo: 'Proposta', valor: numero || 'rascunho' },
      { rotulo: 'Cliente', valor: clienteNome || 'sem cliente' },
      ...(visualizacoes ? [{ rotulo: 'Aberturas do link atual', valor: `${visualizacoes}×` }] : []),
    ],
    aviso: 'O link antigo para de abrir na hora — quem já recebeu precisa do novo.',
    confirmar: 'Trocar o link',
    cancelar: 'Manter o link',
  })
  if (!sim) return null
  await updateItem('propostas', id, { tokenPublico: novoTokenDoLink() })
  // The caller shows this text as the success message, while null means nothing changed.
  return 'Link trocado. Copie o novo e mande ao cliente.'
}

interface Envio {
  /** Sem ele, não há o que mandar. */
  endereco: string
  numero?: string
  empresa?: string
  telefone?: string
}

/**
 * An empty company name also falls back to "nossa equipe", because `||` is used; the default for
 * `numero` applies only when it is undefined.
 */
export const conversaDaProposta = ({ endereco, numero = '', empresa, telefone }: Envio): string =>
  linkDoWhatsApp(
    `Olá! Segue a proposta ${numero} da ${empresa || 'nossa equipe'}. Pelo link você vê a apresentação e os valores, e pode aceitar por ali: ${endereco}`,
    telefone,
  )

export function enviarPorWhatsApp(envio: Envio): void {
  // With `noopener` the opened page gets no reference back to this one.
  if (envio.endereco) window.open(conversaDaProposta(envio), '_blank', 'noopener')
}
