/*
 * Converts a contracting client to form values and back, validates the form, and prepares the
 * contacts who receive messages. Text is trimmed only on the way to storage, so typing is not
 * disturbed.
 */
import type { ClienteDeEvento, ContatoDaCasa, EnvioDaFatura } from '@/cadastro/clienteDeEvento'
import { primeiroNome, soDigitos } from '@/data/texto/basico'
import { lerEmails } from '@/data/texto/email'
import { mensagemDeDocumentoExistente } from '@/data/ui/pessoas/documentoExistente'

export type FormularioDoContratante = Omit<ClienteDeEvento, 'id' | 'envioDaFatura'> & {
  /**
   * The empty string means no choice of its own; it is stored as null, which lets the
   * environment's default apply.
   */
  envioDaFatura: EnvioDaFatura | ''
}

export const formularioDoContratante = (cliente?: ClienteDeEvento | null): FormularioDoContratante => ({
  nome: cliente?.nome ?? '',
  cnpj: cliente?.cnpj ?? '',
  contatoNome: cliente?.contatoNome ?? '',
  telefone: cliente?.telefone ?? '',
  email: cliente?.email ?? '',
  observacoes: cliente?.observacoes ?? '',
  status: cliente?.status ?? 'Ativo',
  envioDaFatura: cliente?.envioDaFatura ?? '',
  contatos: cliente?.contatos ?? [],
})

/**
 * A falsy entry means the field is fine; otherwise the entry is the message to show.
 */
export const errosDoContratante = (
  form: FormularioDoContratante,
  clientes: readonly ClienteDeEvento[],
  editId?: string,
) => ({
  nome: !form.nome.trim() && 'Informe o nome da casa/produtora.',
  cnpj: mensagemDeDocumentoExistente('eventos_clientes', { cnpj: form.cnpj }, clientes, editId),
  email: lerEmails(form.email).tortos.length > 0 && 'Confira o e-mail: a fatura não chegaria a este endereço.',
})

/**
 * Contacts are trimmed before the filter, so a row holding only spaces, or only a role, is
 * dropped. Receiving flags count only when exactly true.
 */
export const contratanteParaGravar = (form: FormularioDoContratante): Omit<ClienteDeEvento, 'id'> => ({
  nome: form.nome.trim(),
  cnpj: form.cnpj.trim(),
  contatoNome: form.contatoNome.trim(),
  telefone: form.telefone.trim(),
  email: form.email.trim().toLowerCase(),
  observacoes: form.observacoes.trim(),
  status: form.status,
  envioDaFatura: form.envioDaFatura || null,
  contatos: form.contatos
    .map(({ id, nome, papel, whatsapp, recebeRelatorio, recebeFatura }) => ({
      id,
      nome: nome.trim(),
      papel: (papel ?? '').trim(),
      whatsapp: whatsapp.trim(),
      recebeRelatorio: recebeRelatorio === true,
      recebeFatura: recebeFatura === true,
    }))
    .filter(c => c.nome || c.whatsapp),
})

/** Com menos algarismos do que isto, falta o DDD, e nada chega. */
const DIGITOS_COM_DDD = 10

/**
 * Punctuation does not count: 11 digits pass, 8 fail.
 */
export const temDdd = (telefone: string): boolean => soDigitos(telefone).length >= DIGITOS_COM_DDD

/**
 * The id is eight characters from 0-9 and a-z, one per random byte. `dados` is spread last, so its
 * values replace the defaults, the id included.
 */
export const novoContato = (dados: Partial<ContatoDaCasa> = {}): ContatoDaCasa => ({
  id: Array.from(crypto.getRandomValues(new Uint8Array(8)), n => (n % 36).toString(36)).join(''),
  nome: '',
  papel: '',
  whatsapp: '',
  recebeRelatorio: false,
  recebeFatura: false,
  ...dados,
})

/** O contato principal, quando ainda não está entre as pessoas que recebem pelo WhatsApp. */
export function contatoATrazer(
  { contatoNome, telefone }: Pick<ClienteDeEvento, 'contatoNome' | 'telefone'>,
  contatos: readonly ContatoDaCasa[],
): { rotulo: string; contato: Partial<ContatoDaCasa> } | null {
  // Compares digits only, so the same number with and without a mask is one person.
  const jaEsta = contatos.some(c => soDigitos(c.whatsapp) === soDigitos(telefone))
  // Nothing is offered without a name, without an area code, or when the number is already listed.
  if (!contatoNome.trim() || !temDdd(telefone) || jaEsta) return null
  return {
    rotulo: `Trazer ${primeiroNome(contatoNome)}`,
    contato: { nome: contatoNome.trim(), papel: 'Assina o termo', whatsapp: telefone },
  }
}
