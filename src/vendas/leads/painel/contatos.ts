import { novoId } from '@nuvem/comum/caminhos'
import type { ContatoDaOportunidade, Oportunidade } from '@/cadastro/clientes/lead/tipos'

/** Os contatos como o formulário os mostra; um lead antigo só guarda o nome e o telefone de um. */
export function contatosDoLead({
  contatos,
  contato,
  telefone,
}: Pick<Oportunidade, 'contatos' | 'contato' | 'telefone'>): ContatoDaOportunidade[] {
  if (contatos?.length) return contatos.map(um => ({ ...um, id: um.id || novoId(), nome: um.nome ?? '' }))
  const nome = contato?.trim() ?? ''
  const numero = telefone?.trim() ?? ''
  if (!nome && !numero) return []
  return [{ id: 'contato-legado', nome, ...(numero && { telefone: numero }), principal: true }]
}

/** Sem os vazios, e com um principal só. */
export function limparContatos(contatos: readonly ContatoDaOportunidade[]): ContatoDaOportunidade[] {
  const escritos = contatos.flatMap(({ id, nome, principal, ...resto }) => {
    const campos = Object.entries({ cargo: resto.cargo, telefone: resto.telefone, email: resto.email })
    const limpo: ContatoDaOportunidade = {
      id,
      nome: nome.trim(),
      ...Object.fromEntries(campos.flatMap(([campo, valor]) => (valor?.trim() ? [[campo, valor.trim()]] : []))),
      ...(principal && { principal }),
    }
    return limpo.nome || limpo.telefone || limpo.email ? [limpo] : []
  })
  const principal = escritos.find(um => um.principal)
  return escritos.map(({ principal: _, ...um }) => (um.id === principal?.id ? { ...um, principal: true } : um))
}

/** Sem ninguém marcado, o primeiro. */
export const contatoPrincipal = (contatos: readonly ContatoDaOportunidade[]): ContatoDaOportunidade | undefined =>
  contatos.find(({ principal }) => principal) ?? contatos[0]
