import { lerEmails } from '@/data/texto/email'

export type EmailsAdicionados = { emails: string[] } | { erro: string }

/** Junta à lista os endereços digitados; um torto, ou um a mais do que cabe, não deixa entrar nenhum. */
export function adicionarEmails(
  atuais: readonly string[],
  texto: string,
  maximo: number,
  passouDoMaximo: string,
): EmailsAdicionados {
  const { emails, tortos } = lerEmails(texto)
  if (tortos.length) return { erro: `Não é um e-mail válido: ${tortos.slice(0, 3).join(', ')}` }
  const juntos = [...new Set([...atuais, ...emails])]
  return juntos.length > maximo ? { erro: passouDoMaximo } : { emails: juntos }
}
