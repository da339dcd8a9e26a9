/*
 * Keeps a lead in step with its proposal. `ligarPropostaAoLead` returns the lead as it stands
 * after a proposal is sent: linked, moved forward if needed, with a next action and a note of the
 * sending. `passoDaProposta` only reads, and says which step towards the contract comes next, with
 * the label and link to show for it.
 */
import { registrarAtividade } from '@/cadastro/clientes/lead/registrarAtividade'
import type { Oportunidade } from '@/cadastro/clientes/lead/tipos'
import type { Dia } from '@/data/calendario/dias'
import { paraMs } from '@/data/calendario/fuso'
import { formatarCentavos } from '@/data/texto/dinheiro'
import type { Proposta } from '../propostas/tipos'
import { acaoSugeridaDaEtapa, etapaAberta, moverLead, ordemDaEtapa, temAcaoMarcada } from './etapas'

/** Uma proposta só ganha número ao ser enviada. */
export const numeroDaProposta = (numero: string | undefined): string => (!numero || numero === 'rascunho' ? '' : numero)

export interface PropostaEnviada {
  id: string
  numero?: string
  valorMensalCentavos?: number
}

/**
 * A missing or zero value leaves the price out. This text is also what `ligarPropostaAoLead` looks
 * for to know whether a sending was already noted, so notes stored with another wording would no
 * longer match.
 */
const textoDaProposta = ({ numero, valorMensalCentavos }: PropostaEnviada): string =>
  [
    numeroDaProposta(numero) ? `Proposta nº ${numero} enviada` : 'Proposta enviada',
    !!valorMensalCentavos && `${formatarCentavos(valorMensalCentavos)}/mês`,
  ]
    .filter(Boolean)
    .join(' · ')

/** O lead depois do envio de uma proposta. Repetido com a mesma proposta, não muda mais nada. */
export function ligarPropostaAoLead<L extends Oportunidade>(
  lead: L,
  proposta: PropostaEnviada,
  { em, hoje, por }: { em: string; hoje: Dia; por?: string },
  novoId: () => string,
): L {
  if (!proposta.id) return lead
  const texto = textoDaProposta(proposta)
  // Read from the lead as it came in, before the new `propostaId` is written. The same proposal
  // sent with another value produces another text and is noted again.
  const jaAnotada =
    lead.propostaId === proposta.id &&
    !!lead.atividades?.some(atividade => atividade.tipo === 'Proposta' && atividade.texto === texto)

  // The stage only moves forward: a lead already at 'Proposta' or beyond stays where it is.
  const antesDaProposta = ordemDaEtapa(lead.etapa) < ordemDaEtapa('Proposta')
  const movido = antesDaProposta ? moverLead(lead, 'Proposta', em, hoje, { por })!.lead : lead
  // A new object even when the stage didn't move, so setting `proximaAcao` below doesn't touch the
  // caller's lead.
  const ligado: L = { ...movido, propostaId: proposta.id }
  // Runs after the move because the suggestion depends on the new stage. An action that
  // `temAcaoMarcada` accepts is kept, and a closed lead gets none.
  if (etapaAberta(ligado.etapa) && !temAcaoMarcada(ligado, hoje))
    ligado.proximaAcao = acaoSugeridaDaEtapa(ligado.etapa, hoje)
  return jaAnotada ? ligado : registrarAtividade(ligado, { tipo: 'Proposta', texto, por }, em, novoId)
}

export interface PassoDaProposta {
  passo: 'sem-proposta' | 'ganho-sem-proposta' | 'proposta-em-andamento' | 'aceita-sem-contrato' | 'contrato-criado'
  rotulo: string
  detalhe: string
  link: string
  /**
   * Comes only with 'contrato-criado'.
   */
  contratoId?: string
}

type PropostaDoPasso = Pick<Proposta, 'id' | 'status' | 'numero' | 'aceite' | 'contratoGeradoId' | 'criadoEm'>
type LeadDoPasso = Pick<Oportunidade, 'id' | 'etapa' | 'fechadoEm'>

/**
 * Keyed by the proposal's status; one not listed here gets the generic 'Proposta em andamento'.
 */
const EM_ANDAMENTO: Record<string, { rotulo: string; detalhe: string }> = {
  Rascunho: { rotulo: 'Proposta em rascunho', detalhe: 'Ainda não foi enviada ao cliente.' },
  Enviada: {
    rotulo: 'Proposta enviada — aguardando o cliente',
    detalhe: 'Quando o cliente aceitar pelo link, o lead vai para Ganhou.',
  },
  Recusada: {
    rotulo: 'Proposta recusada pelo cliente',
    detalhe: 'Duplique a proposta com os ajustes e envie de novo.',
  },
}

/**
 * The link carries the lead's id, encoded, so the proposal can start from it; an empty id gives
 * the plain page.
 */
function passoSemProposta({ id, etapa }: Pick<Oportunidade, 'id' | 'etapa'>): PassoDaProposta {
  if (etapa === 'Ganhou')
    return {
      passo: 'ganho-sem-proposta',
      rotulo: 'Fechado sem proposta no sistema — cadastre o cliente e crie o contrato',
      detalhe: 'Nenhuma proposta foi enviada por aqui para este lead.',
      link: '/app/clientes',
    }
  return {
    passo: 'sem-proposta',
    rotulo: 'Ainda sem proposta',
    detalhe: 'Ao gerar a proposta, a empresa, o contato e a cidade deste lead já vão preenchidos.',
    link: id ? `/app/propostas?op=${encodeURIComponent(id)}` : '/app/propostas',
  }
}

/** A que se fez depois de o lead se ganhar é de outro serviço: o cliente ainda lhe pode dizer que não. */
const ehDeOutraVenda = ({ fechadoEm }: LeadDoPasso, { criadoEm }: PropostaDoPasso): boolean =>
  !!fechadoEm && (paraMs(criadoEm) ?? 0) > Date.parse(fechadoEm)

/** O que falta para o lead virar contrato. */
export function passoDaProposta(lead: LeadDoPasso, proposta: PropostaDoPasso | null | undefined): PassoDaProposta {
  if (!proposta?.id) return passoSemProposta(lead)
  const { status, aceite, contratoGeradoId } = proposta
  // Tested first, since a proposal that already has a contract may also be accepted and would
  // otherwise keep asking for one.
  if (contratoGeradoId)
    return {
      passo: 'contrato-criado',
      rotulo: 'Contrato criado',
      detalhe: 'O contrato e o posto saíram desta proposta.',
      link: `/app/contratos?contrato=${encodeURIComponent(contratoGeradoId)}`,
      contratoId: contratoGeradoId,
    }
  if (status === 'Aceita' || aceite)
    return {
      passo: 'aceita-sem-contrato',
      rotulo: 'Aceita pelo cliente — falta criar o contrato',
      detalhe: 'O contrato e o posto saem desta proposta, sem redigitar.',
      link: '/app/contratos',
    }
  // A lead closed on 2027-03-10 with a proposal created on 2027-03-12 skips this branch, as that
  // proposal belongs to a later sale. Without `fechadoEm`, or with a creation date that gives null
  // and counts as 0, the proposal is taken as the one that was won.
  if (lead.etapa === 'Ganhou' && !ehDeOutraVenda(lead, proposta)) {
    // Empty for a proposal without a number, so the sentence below still reads well.
    const numero = numeroDaProposta(proposta.numero) && ` nº ${proposta.numero}`
    return {
      passo: 'aceita-sem-contrato',
      rotulo: 'Fechado — falta criar o contrato',
      detalhe: `O lead foi marcado como ganho, mas a proposta${numero} não foi aceita pelo link. Crie o contrato em Contratos.`,
      link: '/app/contratos',
    }
  }
  // The order of the spreads matters: the later `detalhe` replaces the one that promises a move to
  // 'Ganhou', which makes no sense for a lead already there. A false condition spreads nothing.
  return {
    passo: 'proposta-em-andamento',
    ...(EM_ANDAMENTO[status] ?? { rotulo: 'Proposta em andamento', detalhe: '' }),
    ...(lead.etapa === 'Ganhou' &&
      status === 'Enviada' && { detalhe: 'O contrato dela cria-se quando ele a aceitar.' }),
    link: '/app/propostas',
  }
}
