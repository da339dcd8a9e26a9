/** Antes do "@" só o que todo servidor leva: com um acento, ou um sinal invisível que veio colado, a carta sai e não chega. */
const EMAIL = /^(?=[!-~]+@)[^@,;:<>()[\]"\\]+@(?:[a-z0-9](?:[a-z0-9-]*[a-z0-9])?\.)+[a-z]{2,}$/

export const emailValido = (texto: string): boolean => texto.length <= 200 && EMAIL.test(texto.trim().toLowerCase())

export interface EmailsLidos {
  /** Em minúsculas, cada um uma vez. */
  emails: string[]
  tortos: string[]
}

/**
 * Os endereços de um texto escrito à mão, separados por espaço, vírgula, ponto e vírgula ou barra. Copiados de um programa de e-mail,
 * vêm entre "<" e ">".
 */
export function lerEmails(texto: unknown): EmailsLidos {
  const separados = typeof texto === 'string' ? texto.replace(/(@[^\s/@]+)\//g, '$1 ') : ''
  const pedacos = separados.split(/[\s,;<>]+/).filter(Boolean)
  const emails = pedacos.filter(emailValido).map(email => email.toLowerCase())
  return { emails: [...new Set(emails)], tortos: pedacos.filter(pedaco => !emailValido(pedaco)) }
}
