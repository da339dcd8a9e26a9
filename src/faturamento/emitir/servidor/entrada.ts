/*
 * Zod schemas that check a batch of issuing requests in two stages. `entrada` rejects the whole
 * batch if one item is malformed, but lets the body of an 'avulsa' through as any object. That
 * body meets `corpoDaAvulsa` later, when its own invoice is prepared, so its errors stay with that
 * item.
 */
import { z } from 'zod'
import { ehDiaIso, ehMes } from '@/data/calendario/dias'
import { umId } from '@/data/servidor/umId'
import { TAMANHO_DO_LOTE_DE_EMISSAO } from '../resultadoDaEmissao'
import type { PedidoDeEmissao } from '../tipos'

const centavos = z.number().int().min(0)
/**
 * `||` turns '', null, 0 and false into undefined before the inner schema runs, so an emptied
 * field counts as left out instead of failing its check. A text of spaces is truthy: in
 * `descricao` it is trimmed and stays ''.
 */
const ouVazio = <T extends z.ZodType>(campo: T) => z.preprocess(valor => valor || undefined, campo.optional())
const comLiberacao = z.object({ justificativa: z.string().max(2_000).optional() })
const comVencimento = comLiberacao.extend({ dataVencimento: z.string().refine(ehDiaIso).optional() })

/** Só o que o formulário tem: número, situação, retenções e recebimentos não vêm de fora. */
export const corpoDaAvulsa = z.object({
  clienteId: z.string('Escolha o cliente.').regex(/^[\w-]{1,300}$/, 'Escolha o cliente.'),
  valorCentavos: z.int('Informe o valor da fatura.').positive('Informe o valor da fatura.'),
  dataVencimento: z.string('Informe o vencimento.').refine(ehDiaIso, 'Informe o vencimento.'),
  competencia: ouVazio(z.string().refine(ehMes, 'Informe a competência.')),
  descricao: ouVazio(z.string().trim().max(500)),
  observacao: ouVazio(z.string().trim().max(2_000)),
  contratoId: ouVazio(umId),
  empresaId: ouVazio(umId),
  categoriaId: ouVazio(umId),
  postoId: ouVazio(umId),
  centroCustoId: ouVazio(umId),
  deducoesInss: ouVazio(
    z.object({ materialCentavos: centavos, valeTransporteCentavos: centavos, alimentacaoCentavos: centavos }),
  ),
})

/**
 * `tipo` picks the one schema an item is checked against. An 'avulsa' has no `dataVencimento`
 * beside its body, so one sent there is dropped.
 */
const item = z.discriminatedUnion('tipo', [
  comVencimento.extend({ tipo: z.literal('contrato'), contratoId: umId, competencia: z.string().refine(ehMes) }),
  comVencimento.extend({ tipo: z.literal('medicao'), medicaoId: umId }),
  comVencimento.extend({ tipo: z.literal('prevista'), faturaId: umId }),
  comLiberacao.extend({
    tipo: z.literal('avulsa'),
    // Conferido item a item: um corpo ruim não derruba os vizinhos de lote.
    corpo: z.custom<Extract<PedidoDeEmissao, { tipo: 'avulsa' }>['corpo']>(
      valor => !!valor && typeof valor === 'object',
    ),
    idempotencia: z.string().regex(/^[\w-]{8,56}$/),
    adicional: z.boolean().optional(),
    cobraOMes: z.boolean().optional(),
  }),
])

export const entrada = z.object({ itens: z.array(item).max(TAMANHO_DO_LOTE_DE_EMISSAO) })
