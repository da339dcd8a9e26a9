/*
 * Describes as zod schemas the requests that create, import, correct, link, restore or erase an
 * invoice, and carries each one out inside a transaction. The one list gives the accepted shapes,
 * the `Pedido` type and the guard that recognises it, so a new action added there reaches all
 * three. Creation and import work on the emission desk alone; the other actions first bring the
 * existing invoice to it. Each path ends in the invoice id and a sentence.
 */
import type { Transacao } from '@nuvem/servidor/banco'
import type { Contexto } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { umId } from '@/data/servidor/umId'
import { lerContextoDoFaturamento } from '../emitir/servidor/contextoDoFaturamento'
import { abrirMesaDaEmissao } from '../emitir/servidor/mesa'
import type { CamposDaFatura } from '../fatura/correcaoDaFatura'
import { editarFatura, ligarAoContrato, mudarOQueCobra } from './correcoes'
import { porNaMesa } from './faturaNaMesa'
import { criarPrevista, importarFatura, linhaImportada } from './lancamentos'
import { apagarFaturaDeVez, restaurarFatura } from './lixeira'

const motivo = z.string().trim().max(2_000).default('')
const cobra = z.enum(['o-mes', 'a-mais'])
// Conferidos um a um, mais adiante, para cada erro ter a sua frase.
const campos = z.custom<CamposDaFatura>(valor => !!valor && typeof valor === 'object')

export const entradasDoLancamento = [
  z.object({
    acao: z.literal('criar-prevista'),
    chave: umId,
    campos,
    contratoId: z.string().nullish(),
    adicional: z.boolean().optional(),
    cobraOMes: z.boolean().optional(),
  }),
  z.object({ acao: z.literal('importar'), linha: linhaImportada }),
  z.object({ acao: z.literal('editar'), faturaId: umId, campos, motivo }),
  z.object({ acao: z.literal('ligar-ao-contrato'), faturaId: umId, contratoId: umId, motivo, cobra: cobra.optional() }),
  z.object({ acao: z.literal('mudar-o-que-cobra'), faturaId: umId, cobra, motivo }),
  z.object({ acao: z.literal('restaurar'), faturaId: umId, motivo }),
  z.object({ acao: z.literal('apagar-de-vez'), faturaId: umId, motivo }),
] as const

type Pedido = z.output<(typeof entradasDoLancamento)[number]>

/**
 * Compares `acao` alone: it narrows the type without looking at the other fields, so the body has
 * to have passed its schema already.
 */
export const ehDeLancamento = (pedido: { acao: string }): pedido is Pedido =>
  entradasDoLancamento.some(({ shape }) => shape.acao.value === pedido.acao)

export async function agirNoLancamento(t: Transacao, { banco, ator }: Contexto, pedido: Pedido) {
  const mesa = await abrirMesaDaEmissao(t, ator, await lerContextoDoFaturamento(banco, ator.orgId))
  if (pedido.acao === 'importar') return importarFatura(mesa, pedido.linha)
  // `contratoId` comes after the typed fields and replaces one written among them, even when it is
  // absent from the request.
  if (pedido.acao === 'criar-prevista')
    return criarPrevista(mesa, { ...pedido.campos, contratoId: pedido.contratoId }, pedido)
  const { faturaId, motivo } = pedido
  // Order matters in this spread: the invoice, and the locks read along with it, take the place of
  // the same keys on the emission desk.
  const comAFatura = { ...mesa, ...(await porNaMesa(t, ator, faturaId)) }
  if (pedido.acao === 'restaurar') return { faturaId, texto: await restaurarFatura(comAFatura) }
  if (pedido.acao === 'apagar-de-vez') return { faturaId, texto: await apagarFaturaDeVez(comAFatura, motivo) }
  if (pedido.acao === 'editar') return { faturaId, texto: await editarFatura(comAFatura, pedido.campos, motivo) }
  const texto = await (pedido.acao === 'ligar-ao-contrato'
    ? ligarAoContrato(comAFatura, pedido.contratoId, motivo, pedido.cobra)
    : mudarOQueCobra(comAFatura, pedido.cobra, motivo))
  return { faturaId, texto }
}
