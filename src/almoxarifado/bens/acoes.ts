/*
 * Decides what may be done with an asset and turns a chosen action into event data, without
 * writing anything. acoesPermitidas weighs the asset's state and the user's permissions to pick
 * the buttons, while motivoDaRecusaDaAcao looks only at the asset and the target. Once the form is
 * filled, eventoDaAcao picks the builder for the action, which returns either an event or a
 * sentence to show. The refusal sentences come from one place, so single and batch moves can speak
 * alike.
 */
import { semPermissaoDeEstoque } from '@/sessao/permissoes/decidir'
import type { Ativo, LugarDoBem } from '../tipos'
import type { DadosDoEvento } from './montarEvento'
import { lugarAlmoxarifado } from './vocabulario'

/**
 * Both entregar and passar become an event of type entrega; passar is the one meant for an asset
 * that is already with someone.
 */
export type AcaoDoBem =
  'entregar' | 'passar' | 'devolver' | 'transferir' | 'recolher' | 'conferir' | 'extravio' | 'encontrado' | 'baixa'

/**
 * The Record type makes the compiler ask for a label as soon as a new action joins the union.
 */
export const rotulosDasAcoesDoBem: Readonly<Record<AcaoDoBem, string>> = {
  entregar: 'Entregar',
  passar: 'Passar a outra pessoa',
  devolver: 'Devolver',
  transferir: 'Transferir',
  recolher: 'Recolher',
  conferir: 'Conferir',
  extravio: 'Não encontrado',
  encontrado: 'Foi encontrado',
  baixa: 'Dar baixa',
}

export interface PermissoesDoPatrimonio {
  podeMover: boolean
  podeBaixar: boolean
  /** Ausente, quem move é quem diz que sumiu. */
  podeOcorrencia?: boolean
  /**
   * Used in place of the standard permission sentence when podeMover is false.
   */
  motivoSemMover?: string | null
}

export interface AcoesDoBem {
  principais: AcaoDoBem[]
  outras: AcaoDoBem[]
  /**
   * Explains why the offer is reduced; null when the usual actions for that state are available.
   */
  motivo: string | null
}

export interface Alvo {
  id: string
  nome: string
}

/**
 * Other write-off reasons, such as dano, return false and get the plain written-off sentence.
 */
export const foiPerdido = ({ baixaMotivo }: Pick<Ativo, 'baixaMotivo'>): boolean =>
  baixaMotivo === 'perda' || baixaMotivo === 'roubo'

const entreParenteses = (nome: string | undefined): string => (nome ? ` (${nome})` : '')

/** Por que o bem não aceita a ação agora; `alvo` é a pessoa ou o posto escolhido. */
export function motivoDaRecusaDaAcao(ativo: Ativo, acao: AcaoDoBem, alvo: Alvo | null = null): string | null {
  const { estado, posseTipo, posseId, posseNome } = ativo
  // This comes before the conferir exemption below, so a written-off asset cannot even be counted.
  if (estado === 'baixado')
    return foiPerdido(ativo)
      ? 'Está baixado como perda. Se foi encontrado, abra a ficha e toque em Reativar.'
      : 'Está baixado. Para voltar a usar, abra a ficha e toque em Reativar.'
  // Counting moves nothing, so it is accepted wherever the asset is, including in repair; placed
  // after the next check, it would be refused there.
  if (acao === 'conferir') return null
  if (estado === 'manutencao')
    return `Está na assistência${entreParenteses(posseNome)}. Na ficha, use Voltou do conserto.`

  const comPessoa = posseTipo === 'pessoa'
  if (acao === 'devolver' && !comPessoa) return `Não está com ninguém${posseNome ? `: está em ${posseNome}` : ''}.`
  if ((acao === 'transferir' || acao === 'recolher') && comPessoa)
    return `Está com ${posseNome || 'alguém'}. Use Devolver, para fechar o termo.`
  // Without a chosen person the answer is the general one, asking for a return first. Only a
  // target equal to posseId gets the sentence that the asset is already with that person.
  if (acao === 'entregar' && comPessoa)
    return alvo && alvo.id === posseId
      ? recusaPorJaEstarCom(posseNome)
      : `Está com ${posseNome || 'outra pessoa'}. Registre a devolução antes de entregar a outra pessoa.`
  // While no posto is chosen there is nothing to compare, so the transfer is not refused yet.
  if (acao === 'transferir' && posseTipo === 'posto' && alvo && alvo.id === posseId) return 'Já está neste posto.'
  if (acao === 'recolher' && posseTipo === 'almoxarifado') return 'Já está no almoxarifado.'
  return null
}

/**
 * Being a const, it exists only after the module has loaded down to here; the function above may
 * use it because it is called later.
 */
const recusaPorJaEstarCom = (nome: string | undefined): string => `Já está com ${nome || 'esta pessoa'}.`

export function acoesPermitidas(ativo: Ativo, permissoes: PermissoesDoPatrimonio): AcoesDoBem {
  const { estado, posseTipo, posseNome } = ativo
  // The default applies only when podeOcorrencia is undefined; an explicit false still hides
  // extravio from someone who can move.
  const { podeMover, podeBaixar, podeOcorrencia = podeMover, motivoSemMover } = permissoes
  const baixa: AcaoDoBem[] = podeBaixar ? ['baixa'] : []
  const perder: AcaoDoBem[] = podeOcorrencia ? ['extravio'] : []

  // State comes before permissions: a written-off asset offers no action to anyone, only the
  // reason.
  if (estado === 'baixado') {
    const motivo = foiPerdido(ativo)
      ? 'Baixado como perda. Se apareceu, quem pode reativa pela ficha, no computador.'
      : 'Baixado. Para voltar a usar, quem pode reativa pela ficha, no computador.'
    return { principais: [], outras: [], motivo }
  }
  // Tested before repair and loss, so whoever cannot move gets conferir in those states too. A
  // lost asset is not offered extravio again, and baixa still follows its own permission.
  if (!podeMover)
    return {
      principais: ['conferir'],
      outras: [...(estado === 'extraviado' ? [] : perder), ...baixa],
      motivo: `Você pode conferir. Para entregar, receber e transferir: ${motivoSemMover || semPermissaoDeEstoque('patrimonioMover')}`,
    }
  if (estado === 'manutencao')
    return {
      principais: ['conferir'],
      outras: [],
      motivo: `Está na assistência${entreParenteses(posseNome)}. A volta do conserto se registra na ficha, com o custo.`,
    }
  if (estado === 'extraviado') return { principais: ['encontrado'], outras: baixa, motivo: null }
  if (posseTipo === 'pessoa')
    return { principais: ['devolver', 'passar'], outras: ['conferir', ...perder, ...baixa], motivo: null }
  // Recolher brings an asset back to the almoxarifado, so it is left out when the asset is already
  // there.
  const recolher: AcaoDoBem[] = posseTipo === 'almoxarifado' ? [] : ['recolher']
  return {
    principais: ['entregar', 'conferir'],
    outras: ['transferir', ...recolher, ...perder, ...baixa],
    motivo: null,
  }
}

/** O que a tela recolheu de quem age. */
export interface FormularioDaAcao {
  pessoa?: Alvo | null
  posto?: (Alvo & { clienteId?: string | null }) | null
  /** Para onde se devolve; o que não é "posto" é o almoxarifado. */
  volta?: string
  condicao?: string
  motivo?: string
  observacao?: string
  assinatura?: string | null
}

/**
 * The optional undefined on each side lets a caller destructure both names and narrow one by
 * testing the other, as eventoDaAcao does.
 */
export type EventoOuErro = { evento: DadosDoEvento; erro?: undefined } | { evento?: undefined; erro: string }

/**
 * Copies only id and name, so the clienteId of a posto stays out of the place and is set on the
 * event by the callers.
 */
const lugar = (tipo: 'pessoa' | 'posto', { id, nome }: Alvo): LugarDoBem => ({ tipo, id, nome })

function eventoDaEntrega(acao: 'entregar' | 'passar', ativo: Ativo, formulario: FormularioDaAcao): EventoOuErro {
  const { pessoa, condicao, assinatura } = formulario
  if (!pessoa) return { erro: 'Escolha quem recebe.' }
  // Checked here because passar skips the refusal lookup below, and passing an asset to its
  // current holder would change nothing.
  if (ativo.posseTipo === 'pessoa' && ativo.posseId === pessoa.id) return { erro: recusaPorJaEstarCom(ativo.posseNome) }
  const recusa = acao === 'entregar' && motivoDaRecusaDaAcao(ativo, acao, pessoa)
  if (recusa) return { erro: recusa }
  // The condition comes from the form, then from the asset, then bom. An empty or null signature
  // adds no key at all to the event.
  return {
    evento: {
      tipo: 'entrega',
      destino: lugar('pessoa', pessoa),
      condicaoDepois: condicao || ativo.condicao || 'bom',
      ...(assinatura && { assinaturaDataUrl: assinatura }),
    },
  }
}

function eventoDaVolta(ativo: Ativo, { posto, volta, condicao }: FormularioDaAcao): EventoOuErro {
  const recusa = motivoDaRecusaDaAcao(ativo, 'devolver')
  if (recusa) return { erro: recusa }
  // Unlike a delivery, a return ignores the asset's earlier condition: one marked regular comes
  // back as bom unless the form says otherwise.
  const condicaoDepois = condicao || 'bom'
  // Any volta other than posto, undefined included, goes to the almoxarifado, even if a posto was
  // filled in.
  if (volta !== 'posto') return { evento: { tipo: 'devolucao', destino: lugarAlmoxarifado, condicaoDepois } }
  if (!posto) return { erro: 'Escolha o posto para onde ele volta.' }
  return {
    evento: { tipo: 'devolucao', destino: lugar('posto', posto), condicaoDepois, clienteId: posto.clienteId ?? null },
  }
}

function eventoDaTransferencia(ativo: Ativo, { posto }: FormularioDaAcao): EventoOuErro {
  // The posto is required first, so that the refusal below can compare its id with the current
  // one.
  if (!posto) return { erro: 'Escolha o posto.' }
  const recusa = motivoDaRecusaDaAcao(ativo, 'transferir', posto)
  if (recusa) return { erro: recusa }
  return {
    evento: { tipo: 'transferencia', destino: lugar('posto', posto), clienteId: posto.clienteId ?? null },
  }
}

function doFormulario(acao: AcaoDoBem, ativo: Ativo, formulario: FormularioDaAcao): EventoOuErro {
  // There is no default case: under strict null checks, an action added to the union without a
  // branch here fails to compile.
  switch (acao) {
    case 'entregar':
    case 'passar':
      return eventoDaEntrega(acao, ativo, formulario)
    case 'devolver':
      return eventoDaVolta(ativo, formulario)
    case 'transferir':
      return eventoDaTransferencia(ativo, formulario)
    case 'recolher': {
      const recusa = motivoDaRecusaDaAcao(ativo, acao)
      return recusa ? { erro: recusa } : { evento: { tipo: 'transferencia', destino: lugarAlmoxarifado } }
    }
    case 'conferir':
      return { evento: { tipo: 'contagem' } }
    case 'extravio':
      return { evento: { tipo: 'ocorrencia', motivo: 'extravio' } }
    case 'encontrado':
      return { evento: { tipo: 'transferencia', destino: lugarAlmoxarifado, observacao: 'Foi encontrado.' } }
    case 'baixa':
      return formulario.motivo
        ? { evento: { tipo: 'baixa', motivo: formulario.motivo } }
        : { erro: 'Escolha o motivo da baixa.' }
  }
}

/** O acontecimento que a ação de alguém vira, ou a frase que diz por que não. */
export function eventoDaAcao(acao: AcaoDoBem, ativo: Ativo, formulario: FormularioDaAcao): EventoOuErro {
  const { evento, erro } = doFormulario(acao, ativo, formulario)
  if (!evento) return { erro }
  // Typed text wins, then the note the event already has, then null. For encontrado, a note of
  // only spaces leaves Foi encontrado. in place; for conferir it gives null.
  return { evento: { ...evento, observacao: formulario.observacao?.trim() || evento.observacao || null } }
}
