/*
 * Turns a sales lead into the fields a client registration can start from. clienteDoLead gives
 * null for a lead whose name is blank; otherwise it merges the chosen contact and the document,
 * and of the address it fills only city and state.
 */
import { ufValida } from '@/data/endereco/ufs'
import { cnpjValido, cpfValido, formatarCnpj, formatarCpf } from '@/data/texto/documento'
import { emailValido } from '@/data/texto/email'
import type { Cliente } from '../../tipos'
import type { ContatoDaOportunidade, Oportunidade } from './tipos'

type ContatoPrincipal = Required<Pick<ContatoDaOportunidade, 'nome' | 'cargo' | 'telefone' | 'email'>>

function contatoPrincipalDoLead(lead: Pick<Oportunidade, 'contatos' | 'contato' | 'telefone'>): ContatoPrincipal {
  const comNome = (lead.contatos ?? []).filter(({ nome }) => nome?.trim())
  // The contact flagged principal wins, else the first one with a name. A flagged contact with a
  // blank name was already filtered out above.
  const contato = comNome.find(({ principal }) => principal) ?? comNome[0]
  return {
    nome: contato?.nome?.trim() || lead.contato?.trim() || '',
    cargo: contato?.cargo?.trim() ?? '',
    telefone: contato?.telefone?.trim() || lead.telefone?.trim() || '',
    email: contato?.email?.trim().toLowerCase() ?? '',
  }
}

/**
 * A CPF also goes into the cnpj field, told apart by tipoPessoa. An invalid document gives null,
 * which spreads as nothing, so neither key is set.
 */
function documentoDoLead(documento: string | undefined): Pick<Cliente, 'cnpj' | 'tipoPessoa'> | null {
  if (cnpjValido(documento)) return { cnpj: formatarCnpj(documento), tipoPessoa: 'PJ' }
  return cpfValido(documento) ? { cnpj: formatarCpf(documento?.replace(/\D/g, '')), tipoPessoa: 'PF' } : null
}

/** O que já se sabe de um lead, para o cadastro dele como cliente; nada, quando ele nem nome tem. */
export function clienteDoLead(lead: Oportunidade): Partial<Cliente> | null {
  const nome = lead.nome?.trim()
  if (!nome) return null
  const contato = contatoPrincipalDoLead(lead)
  return {
    nome,
    ...documentoDoLead(lead.cnpj),
    contatoNome: contato.nome,
    contatoCargo: contato.cargo,
    telefone: contato.telefone,
    ...(emailValido(contato.email) && { email: contato.email }),
    enderecoFiscal: {
      cep: '',
      logradouro: '',
      numero: '',
      complemento: '',
      bairro: '',
      cidade: lead.cidade?.trim() ?? '',
      uf: ufValida(lead.uf?.trim()),
    },
  }
}
