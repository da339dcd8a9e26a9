/*
 * Gathers the client contacts that can be suggested for a letter. Sector contacts come first, in
 * the order of SETORES_DO_CLIENTE, in a map keyed by normalised e-mail, so an address listed in
 * two sectors gives one suggestion. The client's main contact is then merged into the entry with
 * the same address or added at the end, and the map's insertion order becomes the order of the
 * result.
 */
import { celularNormalizado, emailNormalizado } from '@/assinaturas/envelope/contatos'
import { nomeDoSetor, normalizarContatosPorSetor } from '@/cadastro/clientes/contatosDoCliente'
import { SETORES_DO_CLIENTE } from '@/cadastro/clientes/setoresDoCliente'
import type { Cliente } from '@/cadastro/tipos'
import { normalizarTexto } from '@/data/texto/basico'
import { emailValido } from '@/data/texto/email'

export interface ContatoSugerido {
  chave: string
  nome: string
  setor: string
  cargo: string
  email: string
  celular: string
}

const MAXIMO_DO_EMAIL = 200

const nomeQueServe = (nome = ''): string => (nome.trim().length >= 3 ? nome.trim() : '')

function emailQueServe(email: string | undefined): string {
  const limpo = emailNormalizado(email ?? '') ?? ''
  return limpo.length <= MAXIMO_DO_EMAIL && emailValido(limpo) ? limpo : ''
}

type DoCadastro = Partial<Pick<Cliente, 'contatoNome' | 'contatoCargo' | 'email' | 'telefone'>>

/** As pessoas do cliente que podem responder à carta: as dos setores e, no fim, o contato principal. */
export function contatosDoClienteParaCarta(
  { contatoNome, contatoCargo = '', ...cliente }: DoCadastro,
  contatos: { contatosPorSetor?: unknown } | null | undefined,
): ContatoSugerido[] {
  const porSetor = normalizarContatosPorSetor(contatos?.contatosPorSetor)
  const vistos = new Map<string, ContatoSugerido>()
  for (const { id } of SETORES_DO_CLIENTE)
    for (const contato of porSetor[id]?.contatos ?? []) {
      const email = emailQueServe(contato.email)
      // A sector contact without a usable e-mail is dropped even if it has a name, and the first
      // sector to list an address keeps it.
      if (!email || vistos.has(email)) continue
      vistos.set(email, {
        chave: `${id}:${email}`,
        nome: nomeQueServe(contato.nome),
        setor: nomeDoSetor(id),
        cargo: contato.cargo ?? '',
        email,
        celular: '',
      })
    }
  const email = emailQueServe(cliente.email)
  const celular = celularNormalizado(cliente.telefone ?? '') ?? ''
  const nome = nomeQueServe(contatoNome)
  // The loop stores nothing under an empty key, so a main contact without a usable e-mail finds no
  // match and can still be added by its phone alone.
  const doSetor = vistos.get(email)
  if (doSetor) {
    // The phone is merged only when the entry has no name or has the same normalised name;
    // otherwise it could land on someone else sharing the mailbox.
    if (!doSetor.nome || normalizarTexto(doSetor.nome) === normalizarTexto(nome))
      vistos.set(email, { ...doSetor, nome: doSetor.nome || nome, celular })
  } else if (email || celular)
    vistos.set(email, { chave: 'principal', nome, setor: 'Contato principal', cargo: contatoCargo, email, celular })
  return [...vistos.values()]
}
