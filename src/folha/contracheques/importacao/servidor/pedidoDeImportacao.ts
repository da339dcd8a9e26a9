/*
 * Defines the shape an import request must have before the server function works on it. Small
 * reusable checks for text, months, days and whole numbers are combined into the payslip document,
 * the item around it and the record of the import. The payslip is strict, so an unknown key
 * refuses it, while the plain objects around it drop unknown keys.
 */
import { z } from 'zod'
import { ehDiaIso, ehMes } from '@/data/calendario/dias'
import { umId } from '@/data/servidor/umId'
import type { DocumentoDePagamento } from '../../documento'
import {
  IMPORTADOS_POR_PEDIDO,
  NOMES_POR_LISTA_DO_REGISTRO,
  TIPOS_DE_IMPORTACAO,
  type TipoDaImportacao,
} from '../tipos'

const texto = z.string().max(2_000)
const mes = z.string().refine(ehMes)
const dia = z.string().refine(ehDiaIso)
/**
 * Refuses fractions and NaN, so an amount that could not be read from a cell cannot get through as
 * a number.
 */
const inteiro = z.number().int()
/**
 * Object.keys is typed as plain strings, hence the cast. A type added to TIPOS_DE_IMPORTACAO is
 * accepted here without another change.
 */
const tipoDaImportacao = z.enum(Object.keys(TIPOS_DE_IMPORTACAO) as TipoDaImportacao[])

/**
 * Gives several keys the same check: campos(inteiro, 'novos', 'iguais') yields both keys with
 * inteiro. The cast keeps the literal key names, which the inferred request type depends on.
 */
const campos = <C extends string, T extends z.ZodType>(tipo: T, ...nomes: C[]) =>
  Object.fromEntries(nomes.map(nome => [nome, tipo])) as Record<C, T>

/**
 * A longer list is refused, not cut, so the sender has to shorten it beforehand.
 */
const lista = <T extends z.ZodRawShape>(forma: T) => z.array(z.object(forma)).max(NOMES_POR_LISTA_DO_REGISTRO)

/** Estrito: é este documento que o celular do colaborador vai desenhar. */
const documentoImportado = z.strictObject({
  tipo: texto,
  origem: z.literal('importado'),
  competencia: mes,
  titulo: texto.nullish(),
  empresa: z.strictObject({
    id: umId,
    nome: texto,
    logo: z.null(),
    ...campos(texto.nullish(), 'cnpj', 'endereco', 'cor'),
  }),
  pessoa: z.strictObject({
    nome: texto,
    cpf: texto.regex(/^\*{3}\.\d{3}\.\d{3}-\*{2}$/).nullish(),
    ...campos(texto.nullish(), 'matricula', 'cargo', 'cbo', 'admissao', 'departamento', 'banco'),
  }),
  verbas: z.array(
    z.strictObject({
      descricao: texto,
      ...campos(texto.nullish(), 'codigo', 'referencia'),
      ...campos(inteiro.nullish(), 'provento', 'desconto'),
    }),
  ),
  ...campos(inteiro, 'totalProventos', 'totalDescontos', 'liquido'),
  bases: z.strictObject(
    campos(inteiro.nullish(), 'salarioBase', 'baseInss', 'baseFgts', 'fgtsMes', 'baseIrrf', 'dependentesIrrf'),
  ),
  mensagens: z.array(texto),
  pagamento: z.strictObject({ data: dia, forma: z.enum(['deposito', 'especie']) }).nullable(),
  extras: z
    .strictObject({
      decimo: z.strictObject({ avos: inteiro.optional(), primeiraParcela: z.null() }),
      ferias: z.strictObject({ dias: inteiro, ...campos(dia, 'gozoInicio', 'gozoFim', 'retorno') }).partial(),
    })
    .partial()
    .nullish(),
})

/**
 * The strict schema serves only as a test here: its parsed result is discarded and the document
 * goes on as it was sent. The hash is therefore recomputed over the same content that the caller
 * hashed.
 */
const corpo = z.object({
  funcionarioId: umId,
  empresaId: umId,
  tipoDaImportacao,
  documento: z.custom<DocumentoDePagamento>(valor => documentoImportado.safeParse(valor).success),
  hash: texto,
  arquivo: z.string().max(160),
})

const registro = z.object({
  tipo: texto,
  tipoDaImportacao,
  competencias: z.array(mes),
  empresas: z.array(umId),
  arquivos: z.array(texto),
  resumo: z.object({
    ...campos(inteiro, 'pessoas', 'prontos', 'comAviso', 'foraDoArquivo', 'naoFecham'),
    ...campos(inteiro, 'novos', 'iguais', 'mudaram', 'soIdentificacao'),
  }),
  pessoas: lista({ id: umId, nome: texto, acao: z.enum(['novo', 'igual', 'identificacao', 'mudou']) }),
  foraDoArquivo: lista(campos(texto, 'nome', 'motivo')),
  retirados: lista({ id: umId, nome: texto }),
})

/**
 * The import id becomes the last part of a document path, and the pattern leaves no room for a
 * slash: 14 digits, a hyphen, then six lowercase letters or digits.
 */
export const pedidoDeImportacao = z.object({
  importacaoId: z.string().regex(/^\d{14}-[a-z\d]{6}$/),
  itens: z.array(z.object({ id: umId, corpo })).max(IMPORTADOS_POR_PEDIDO),
  retirar: z.array(umId),
  registro: registro.optional(),
})
