import { z } from 'zod'
import { umId } from '@/data/servidor/umId'
import { MAIOR_MOTIVO_DA_PROVA } from '../saldos/comprovacao'
import type { DestinoDoAlmoxarifado, DocumentoParaGravar } from '../tiposDoMaterial'

const texto = (maximo: number) => z.string().trim().max(maximo)
export const textoOuNulo = (maximo: number) =>
  texto(maximo)
    .nullish()
    .transform(valor => valor || null)
export const diaOuNulo = textoOuNulo(10)

const MAIOR_DESENHO = 300_000
const pessoa = z.object({ tipo: z.literal('pessoa'), funcionarioId: umId })
const posto = z.object({ tipo: z.literal('posto'), postoId: umId })
export const destinoDaRequisicao: z.ZodType<DestinoDoAlmoxarifado, DestinoDoAlmoxarifado> = z.discriminatedUnion(
  'tipo',
  [pessoa, posto],
)
const destino = z.discriminatedUnion('tipo', [
  pessoa,
  // O nome só vale para o posto que se apagou antes de o documento chegar.
  posto.extend({ nome: texto(120).optional() }),
  z.object({ tipo: z.literal('setor'), nome: texto(120).min(1) }),
])

export const linhaPedida = z.object({ itemId: umId, tamanho: textoOuNulo(40), quantidade: z.number() })

const confirmacaoFacial = z.object({
  resultado: z.enum(['confere', 'nao-confere', 'sem-cadastro', 'falhou']),
  em: texto(40),
  aparelho: texto(80),
  motivo: texto(MAIOR_MOTIVO_DA_PROVA).optional(),
  distancia: z.number().optional(),
})

/**
 * É também o id do que se grava: por ele se sabe, sem procurar, que já está lá. Os que o servidor dá aos documentos dele
 * ninguém toma: o estorno, ou a entrega de uma compra, já não se poderia gravar.
 */
export const chave = z.string().regex(/^(?!(estorno|contagem|abertura|compra)_)[\w-]{1,120}$/)

export const documentoParaGravar: z.ZodType<DocumentoParaGravar, DocumentoParaGravar> = z.object({
  tipo: z.enum(['entrada', 'saida', 'devolucao', 'transferencia', 'ajuste', 'perda']),
  localId: umId,
  chaveIdempotencia: chave,
  localDestinoId: umId.nullable(),
  destino: destino.nullable(),
  motivo: textoOuNulo(60),
  observacao: textoOuNulo(2000),
  fornecedorId: umId.nullable(),
  notaFiscal: textoOuNulo(60),
  requisicaoId: umId.optional(),
  orientacaoPor: textoOuNulo(120),
  quando: texto(40).optional(),
  linhas: z
    .array(
      linhaPedida.extend({
        custoUnitarioCentavos: z.int().min(0).max(1e11).nullish(),
        lote: textoOuNulo(60),
        validadeLote: diaOuNulo,
        devolverAte: diaOuNulo,
        estado: z.enum(['bom', 'danificado', 'descarte']).optional(),
      }),
    )
    .max(300),
  assinatura: z
    .object({
      dataUrl: z.string().max(MAIOR_DESENHO),
      nome: texto(120).min(1),
      documento: textoOuNulo(30),
    })
    .nullish()
    .transform(assinatura => assinatura ?? undefined),
  confirmacaoFacial: confirmacaoFacial.optional(),
  fotoComprovacao: z
    .object({ caminho: texto(300).optional(), motivo: texto(MAIOR_MOTIVO_DA_PROVA).optional() })
    .optional(),
  assinadoPeloRosto: z.literal(true).optional(),
}) as never
