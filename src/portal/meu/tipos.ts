import type { PARTES_DO_PORTAL } from './servidor/partes'
import type { ParteDoPortal } from './servidor/quemPede'

export type MotivoDoPortal = { codigo: string; texto?: string }

/** Uma recusa com motivo é uma resposta: a tela a mostra, e não pergunta de novo. */
export type RespostaDoPortalMeu<Dados = unknown> =
  { ok: true; dados: Dados; avisos?: string[] } | { ok: false; motivo: MotivoDoPortal }

export const ACOES_DO_PORTAL = [
  'resumo',
  'documentos',
  'ponto',
  'materiais',
  'pedidos',
  'ferias',
  'beneficios',
  'meusDados',
  'escala',
] as const
export type AcaoDoPortal = (typeof ACOES_DO_PORTAL)[number]

/** O que cada parte do portal traz, tirado da própria função do servidor. */
export type DadosDaParte<Acao extends AcaoDoPortal> =
  (typeof PARTES_DO_PORTAL)[Acao & keyof typeof PARTES_DO_PORTAL] extends ParteDoPortal<infer Dados> ? Dados : never
