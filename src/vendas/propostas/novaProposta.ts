import { novoId } from '@nuvem/comum/caminhos'
import type { EscalaParaAProposta } from '../comparar/levarParaAProposta'
import { type ClienteNoCrm, clienteDoLead } from '../leads/duplicatas'
import type { Oportunidade } from '../leads/tipos'
import { turnoPorExtenso } from '../precos/horas'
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

export const duplicarProposta = (proposta: Proposta): PropostaNova => ({
  ...novaProposta(),
  ...structuredClone(Object.fromEntries(Object.entries(proposta).filter(([campo]) => !NAO_SE_COPIA.has(campo)))),
  status: 'Rascunho',
})

type LeadDaProposta = Pick<Oportunidade, 'id' | 'nome' | 'cidade' | 'cnpj' | 'clienteId'>

/** Uma proposta para este lead, já com o cliente, se ele é um. */
export function propostaDoLead(lead: LeadDaProposta, clientes: readonly ClienteNoCrm[]): PropostaNova {
  const cliente = clienteDoLead(lead, clientes)
  const cidade = lead.cidade?.trim()
  return {
    ...novaProposta(),
    oportunidadeId: lead.id,
    clienteNome: cliente?.nome ?? lead.nome,
    ...(cliente && { clienteId: cliente.id }),
    ...(cidade && { local: cidade }),
  }
}

/** O que o comparador manda por cima da proposta que se edita, e o que avisar. */
export function levarDoComparador({ itens, empresaId, regime, escala }: EscalaParaAProposta) {
  const pessoas = itens.reduce((soma, { quantidade }) => soma + quantidade, 0)
  return {
    mudanca: {
      itens: itens.map(item => ({
        ...item,
        id: novoId(),
        turno: turnoPorExtenso(item.horaInicio, item.horaFim),
      })),
      ...(empresaId && { empresaId }),
      ...(regime && { regime, modoTributo: 'calculado' as const }),
    },
    avisos: [
      `Veio do "Comparar escalas": ${escala} com ${pessoas} pessoas repartidas nos turnos. Confira o cliente e o restante.`,
      'O feriado trabalhado e o intervalo pago que a comparação contou não vêm para a proposta (ela ainda não tem esses campos): inclua como horas extras previstas no posto, se o contrato pedir.',
    ],
  }
}
