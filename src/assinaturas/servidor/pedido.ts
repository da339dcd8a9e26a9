/*
 * Describes, as zod schemas, the shape of a request to create an envelope: texts with maximum
 * lengths, closed lists of choices, ids and page fractions. The small schemas come first and are
 * reused by those for a signer, a field and an origin, which umPedido then joins into one object.
 * No rule here compares one part with another, so a field whose signatarioId matches no signer
 * still has a valid shape.
 */
import { z } from 'zod'
import { umId } from '@/data/servidor/umId'
import {
  MAXIMO_DE_CAMPOS,
  MAXIMO_DO_ANEXO_PEDIDO,
  MAXIMO_DO_CARGO,
  MAXIMO_DO_NOME,
  maximoDeArquivosPorEnvio,
  maximoDeSignatarios,
} from '../envelope/constantes'

/** Os ids que a página cria entram em caminhos e em chaves. */
export const umIdLocal = z.string().regex(/^[\w-]{1,64}$/)
/**
 * Only the length is limited: an empty text passes, and nothing is trimmed.
 */
const texto = (maximo: number) => z.string().max(maximo)
const canalDoCodigo = z.enum(['email', 'whatsapp', 'sms'])
/**
 * Both ends count: 0 and 1 pass, 1.01 does not.
 */
const fracao = z.number().min(0).max(1)

/**
 * z.object drops the keys it doesn't list, so a contaUid sent by a page never gets through. A
 * nullable key must still be present, while an optional one may be left out.
 */
const signatario = z.object({
  id: umIdLocal,
  nome: texto(MAXIMO_DO_NOME),
  cpf: texto(20).nullable(),
  email: texto(200).nullable(),
  celular: texto(30).nullable(),
  papel: z.enum(['assinar', 'aprovar', 'observador']),
  ordem: z.int().min(1).max(maximoDeSignatarios),
  canais: z.array(canalDoCodigo).max(3),
  fatores: z.array(z.enum(['cpf', 'selfie', 'documento', 'anexo'])).max(4),
  canalDoLink: z.enum(['link', 'email', 'whatsapp', 'painel']),
  funcionarioId: umId.nullable(),
  rubricarTodas: z.boolean(),
  anexoPedido: texto(MAXIMO_DO_ANEXO_PEDIDO).optional(),
  contatoId: texto(300).optional(),
  usuarioId: umId.optional(),
  setorId: texto(100).nullish(),
  cargo: texto(MAXIMO_DO_CARGO).nullish(),
  metodos: z
    .array(z.enum(['codigo', 'certificado', 'govbr']))
    .max(3)
    .optional(),
})

const campo = z.object({
  id: umIdLocal,
  signatarioId: umIdLocal,
  documentoId: umIdLocal,
  pagina: z.int().min(1),
  tipo: z.enum(['assinatura', 'visto', 'nome', 'data', 'cpf', 'texto']),
  x: fracao,
  y: fracao,
  w: fracao,
  h: fracao,
  rotulo: texto(80).nullable(),
  obrigatorio: z.boolean(),
})

/**
 * The value of tipo picks the one shape to check against, and a tipo outside these three, such as
 * 'api', is refused. In competencia, "2024-07" passes and "2024-13" does not.
 */
const origem = z.discriminatedUnion('tipo', [
  z.object({ tipo: z.literal('avulso') }),
  z.object({
    tipo: z.literal('espelho-ponto'),
    competencia: z.string().regex(/^\d{4}-(0[1-9]|1[0-2])$/),
    funcionarioId: umId,
    retrato: z
      .string()
      .regex(/^[0-9a-f]{1,200}$/)
      .optional(),
  }),
  z.object({ tipo: z.literal('papel'), relatorio: texto(60), funcionarioId: umId.nullable() }),
])

/** Só a forma; o que o pedido diz confere-se depois, contra o cadastro. */
export const umPedido = z.object({
  titulo: texto(1_000),
  pasta: texto(1_000),
  etiquetas: z.array(texto(300)).max(50).optional(),
  modo: z.enum(['assinatura', 'ciencia', 'espelho']),
  tipoDocumento: z.literal('contrato').optional(),
  ordem: z.enum(['paralela', 'sequencial']),
  mensagem: texto(5_000),
  prazoDias: z.number(),
  lembreteACadaDias: z.number(),
  lembrete: z.object({ vezesPorDia: z.number(), porDias: z.number() }).optional(),
  documentos: z.array(z.object({ rascunhoCaminho: texto(500), nome: texto(200) })).max(maximoDeArquivosPorEnvio * 2),
  signatarios: z.array(signatario).max(maximoDeSignatarios * 2),
  campos: z.array(campo).max(MAXIMO_DE_CAMPOS * 2),
  origem,
  modeloId: umId.optional(),
  loteId: texto(300).optional(),
})
