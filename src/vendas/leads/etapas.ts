import {
  ETAPAS_DO_FUNIL,
  ETAPAS_FECHADAS,
  type EtapaAberta,
  type EtapaDoFunil,
  type EventoDeEtapa,
  type Oportunidade,
  type ProximaAcao,
  type TipoDeAtividade,
} from '@/cadastro/clientes/lead/tipos'
import { type Dia, diaDaSemana, diasEntre, somarDias } from '@/data/calendario/dias'
import { diaNoFuso } from '@/data/calendario/fuso'

const FECHADAS: ReadonlySet<string> = new Set(ETAPAS_FECHADAS)

export const etapaAberta = (etapa: EtapaDoFunil): etapa is EtapaAberta => !FECHADAS.has(etapa)
export const estaAberto = ({ etapa }: Pick<Oportunidade, 'etapa'>): boolean => etapaAberta(etapa)

export const ehEtapa = (texto: unknown): texto is EtapaDoFunil => ETAPAS_DO_FUNIL.some(etapa => etapa === texto)

/** O lugar no funil; -1 para uma etapa que não existe mais. */
export const ordemDaEtapa = (etapa: EtapaDoFunil): number => ETAPAS_DO_FUNIL.indexOf(etapa)

interface Sugestao {
  tipo: TipoDeAtividade
  texto: string
  emDias: number
}

const SUGESTOES: Record<EtapaAberta, Sugestao> = {
  Lead: { tipo: 'Ligação', texto: 'Fazer o primeiro contato', emDias: 1 },
  Contato: { tipo: 'Ligação', texto: 'Marcar a visita ao local', emDias: 2 },
  Visita: { tipo: 'Visita', texto: 'Visitar o local e levantar os postos', emDias: 3 },
  Proposta: { tipo: 'Ligação', texto: 'Saber o que acharam da proposta', emDias: 3 },
  Negociação: { tipo: 'Ligação', texto: 'Fechar as condições', emDias: 2 },
}

const SABADO = 6

/** Ninguém atende um vendedor no domingo: o que cairia no fim de semana passa para a segunda. */
function emDiaDeSemana(dia: Dia): Dia {
  const semana = diaDaSemana(dia)
  return semana === SABADO ? somarDias(dia, 2) : semana === 0 ? somarDias(dia, 1) : dia
}

export function acaoSugeridaDaEtapa(etapa: EtapaAberta, hoje: Dia): ProximaAcao {
  const { tipo, texto, emDias } = SUGESTOES[etapa]
  return { tipo, texto, data: emDiaDeSemana(somarDias(hoje, emDias)) }
}

export const temAcaoMarcada = ({ proximaAcao }: Pick<Oportunidade, 'proximaAcao'>, hoje: Dia): boolean =>
  !!proximaAcao?.data && proximaAcao.data >= hoje

export interface ExtrasDaMudanca {
  motivoPerda?: string
  motivoPerdaDetalhe?: string
  por?: string
}

/** A mudança de etapa e nada mais; nulo para uma perda sem motivo. */
function mudarEtapa<L extends Oportunidade>(
  lead: L,
  etapa: EtapaDoFunil,
  em: string,
  { motivoPerda, motivoPerdaDetalhe, por }: ExtrasDaMudanca = {},
): L | null {
  if (lead.etapa === etapa) return lead
  if (etapa === 'Perdeu' && !motivoPerda) return null
  const evento: EventoDeEtapa = { etapa, em, ...(por && { por }) }
  const mudado: L = { ...lead, etapa, eventos: [...(lead.eventos ?? []), evento] }
  delete mudado.fechadoEm
  if (!etapaAberta(etapa)) mudado.fechadoEm = em
  if (etapa === 'Perdeu') {
    mudado.motivoPerda = motivoPerda
    // O detalhe de uma perda anterior não explica esta.
    delete mudado.motivoPerdaDetalhe
    if (motivoPerdaDetalhe) mudado.motivoPerdaDetalhe = motivoPerdaDetalhe
  }
  return mudado
}

export interface LeadMovido<L extends Oportunidade> {
  lead: L
  /** O que a etapa sugere fazer; só entra no lead que não tem nada marcado de hoje em diante. */
  sugestao: ProximaAcao | null
}

/** A mudança de etapa como se faz na tela, com a próxima ação; nulo para uma perda sem motivo. */
export function moverLead<L extends Oportunidade>(
  lead: L,
  etapa: EtapaDoFunil,
  em: string,
  hoje: Dia,
  extras?: ExtrasDaMudanca,
): LeadMovido<L> | null {
  if (lead.etapa === etapa) return { lead, sugestao: null }
  const mudado = mudarEtapa(lead, etapa, em, extras)
  if (!mudado) return null
  if (!etapaAberta(etapa)) return { lead: { ...mudado, proximaAcao: null }, sugestao: null }
  const sugestao = acaoSugeridaDaEtapa(etapa, hoje)
  if (!estaAberto(lead)) mudado.rodadas = (lead.rodadas ?? 0) + 1
  if (!temAcaoMarcada(lead, hoje)) mudado.proximaAcao = sugestao
  return { lead: mudado, sugestao }
}

/** Há quantos dias o lead está na etapa em que está. */
export function diasParado({ eventos, abertoEm }: Pick<Oportunidade, 'eventos' | 'abertoEm'>, hoje: Dia): number {
  const desde = diaNoFuso(eventos?.at(-1)?.em ?? abertoEm)
  return Math.max(0, diasEntre(desde, hoje) ?? 0)
}
