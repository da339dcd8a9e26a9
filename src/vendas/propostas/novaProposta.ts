import { novoId } from '@nuvem/comum/caminhos'
import type { Oportunidade } from '@/cadastro/clientes/lead/tipos'
import type { Dia } from '@/data/calendario/dias'
import { type ClienteNoCrm, clienteDoLead } from '../leads/duplicatas'
import type { ItemDaProposta } from '../precos/tipos'
import { VALIDADE_PADRAO } from './papelEnviado'
import { PRAZO_PADRAO } from './precoDaProposta'
import { SO_DO_SERVIDOR_NA_PROPOSTA } from './regrasDeGravacao'
import type { Proposta } from './tipos'

export type PropostaNova = Omit<Proposta, 'id'>

export const novoPosto = (): ItemDaProposta & { id: string } => ({
  id: novoId(),
  cargo: '',
  quantidade: 1,
  jornada: '12x36',
})

export const novaProposta = (): PropostaNova => ({
  status: 'Rascunho',
  itens: [novoPosto()],
  validadeDias: VALIDADE_PADRAO,
  prazoContratoMeses: PRAZO_PADRAO,
})

/** O que é só daquele registro. Os dois últimos são do contador: uma cópia que os trouxesse seria recusada. */
const NAO_SE_COPIA: ReadonlySet<string> = new Set([
  ...SO_DO_SERVIDOR_NA_PROPOSTA,
  'id',
  'status',
  'tokenPublico',
  'lembretes',
  'ultimoAvisoDeLeituraEm',
  'criadoEm',
  'atualizadoEm',
  'gerenciadoPelaCentral',
  'ajustesDaCentral',
])

export function duplicarProposta(proposta: Proposta, hoje: Dia): PropostaNova {
  const copia: PropostaNova = {
    ...novaProposta(),
    ...structuredClone(Object.fromEntries(Object.entries(proposta).filter(([campo]) => !NAO_SE_COPIA.has(campo)))),
    status: 'Rascunho',
  }
  // Com um começo que já passou, o preço e o prazo seriam os de outro ano.
  if ((copia.inicioVigencia ?? '') < hoje.slice(0, 7)) delete copia.inicioVigencia
  return copia
}

type LeadDaProposta = Pick<Oportunidade, 'id' | 'nome' | 'cidade' | 'cnpj' | 'clienteId'>

/** O que o lead diz na proposta nova; com o cliente, se ele já é um. */
export function propostaDoLead(lead: LeadDaProposta, clientes: readonly ClienteNoCrm[]) {
  const cliente = clienteDoLead(lead, clientes)
  const cidade = lead.cidade?.trim()
  return {
    oportunidadeId: lead.id,
    clienteNome: cliente?.nome ?? lead.nome,
    ...(cliente && { clienteId: cliente.id }),
    ...(cidade && { local: cidade }),
  }
}
