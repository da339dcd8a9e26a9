/*
 * Single entry point for what a user asks of a nota. pedidoDaNota validates the request and fixes
 * its shape by acao, and agirNaNota sends it to the matching operation. The actions that change a
 * nota first check the actor's permission and answer with ok and a text; the others return data.
 */
import type { Contexto } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { umId } from '@/data/servidor/umId'
import type { RespostaDosParametros } from '../../fiscal/parametrosDoMunicipio'
import { exigirAcao } from '../../servidor/faturaNaMesa'
import { CODIGOS_DA_SUBSTITUICAO, type ConsultaAoMunicipio } from '../tipos'
import { arquivoDaNota } from './arquivoDaNota'
import { consultarMunicipio, consultarMunicipioDaNota } from './consultarMunicipio'
import { cancelarNota, consultarNota, emitirNota, notaAoAlcance, substituirNota } from './pedidosDaNota'

/**
 * trim runs before max, so spaces at the ends do not count towards the 2.000. An empty reason gets
 * through this schema.
 */
const motivo = z.string().trim().max(2_000)

/**
 * The acao decides which fields are required. After parsing, codigo is always present, because a
 * missing one becomes 99.
 */
export const pedidoDaNota = z.discriminatedUnion('acao', [
  z.object({ acao: z.literal('emitir'), faturaId: umId, apesarDaNotaDeFora: z.boolean().optional() }),
  z.object({ acao: z.literal('cancelar'), notaId: umId, motivo }),
  z.object({
    acao: z.literal('substituir'),
    notaId: umId,
    motivo,
    codigo: z.enum(CODIGOS_DA_SUBSTITUICAO).default('99'),
  }),
  z.object({ acao: z.literal('consultar'), notaId: umId }),
  z.object({ acao: z.literal('municipio'), empresaId: umId, municipioIbge: z.string().regex(/^\d{7}$/) }),
  z.object({ acao: z.literal('municipioDaNota'), faturaId: umId }),
  z.object({ acao: z.literal('arquivo'), notaId: umId, tipo: z.enum(['xml', 'pdf']) }),
])

/**
 * Ties each acao to the shape of its answer, so a new action needs an entry here besides its
 * schema and its case.
 */
export interface RespostasDaNota
  extends Record<'emitir' | 'cancelar' | 'substituir' | 'consultar', { ok: boolean; texto: string }> {
  municipio: RespostaDosParametros
  municipioDaNota: ConsultaAoMunicipio
  arquivo: { nome: string; contentType: string; base64: string }
}

const feito = (texto: string) => ({ ok: true, texto })

export async function agirNaNota(
  pedido: z.output<typeof pedidoDaNota>,
  contexto: Contexto,
): Promise<RespostasDaNota[keyof RespostasDaNota]> {
  const { banco, ator } = contexto
  switch (pedido.acao) {
    case 'emitir':
      // Issuing asks for inserir, while cancelling and replacing ask for editar. The check comes
      // before the operation, so a refusal leaves nothing half done.
      exigirAcao(ator, 'inserir')
      return feito(await emitirNota(pedido, contexto))
    case 'cancelar':
      exigirAcao(ator, 'editar')
      return feito(await cancelarNota(pedido.notaId, pedido.motivo, contexto))
    case 'substituir':
      exigirAcao(ator, 'editar')
      return feito(await substituirNota(pedido, contexto))
    case 'consultar':
      return feito(await consultarNota(pedido.notaId, contexto))
    case 'municipio':
      return consultarMunicipio(pedido, contexto)
    case 'municipioDaNota':
      return consultarMunicipioDaNota(pedido.faturaId, contexto)
    case 'arquivo': {
      // The nota is fetched through the actor's reach before its file is read from the
      // organisation.
      const nota = await notaAoAlcance(banco, ator, pedido.notaId)
      const { bytes, ...arquivo } = await arquivoDaNota(banco, `orgs/${ator.orgId}`, nota, pedido.tipo)
      // The bytes are sent as base64 because the answer has to travel as text; nome and
      // contentType go along unchanged.
      return { ...arquivo, base64: bytes.toString('base64') }
    }
  }
}
