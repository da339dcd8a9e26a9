/*
 * Derives the state of a supplier's certificates from their expiry dates, the uploaded files and
 * the list of required types. `estadoDaCertidao` judges one type on a given day,
 * `situacaoDasCertidoes` groups the types that count by that state, and `pendenciasDasCertidoes`
 * turns the groups into short texts. The day is passed in by the caller. Dates are compared as
 * text, which works because year-month-day sorts in calendar order.
 */
import { type Dia, somarDias } from '@/data/calendario/dias'
import type { Fornecedor } from './tipos'

export const TIPOS_DE_CERTIDAO = [
  { id: 'federal', nome: 'CND federal', ajuda: 'Tributos federais, dívida ativa da União e INSS.' },
  { id: 'fgts', nome: 'CRF do FGTS', ajuda: 'Os depósitos do FGTS dos empregados dele. Vale 30 dias.' },
  { id: 'trabalhista', nome: 'CNDT', ajuda: 'Condenações da Justiça do Trabalho ainda não pagas.' },
  { id: 'estadual', nome: 'CND estadual', ajuda: 'ICMS e outros tributos do estado: para quem vende mercadoria.' },
  { id: 'municipal', nome: 'CND municipal', ajuda: 'ISS e outros tributos do município: para quem presta serviço.' },
] as const

/**
 * An id outside the list is shown as it stands.
 */
const nomeDaCertidao = (id: string): string => TIPOS_DE_CERTIDAO.find(tipo => tipo.id === id)?.nome ?? id

export const ESTADOS_DA_CERTIDAO = {
  valido: { rotulo: 'em dia', gravidade: 'certo' },
  vencendo: { rotulo: 'vence logo', gravidade: 'atencao' },
  vencido: { rotulo: 'vencida', gravidade: 'impede' },
  ausente: { rotulo: 'não enviada', gravidade: 'impede' },
  'sem-data': { rotulo: 'sem validade', gravidade: 'impede' },
} as const

export type EstadoDaCertidao = keyof typeof ESTADOS_DA_CERTIDAO

// A do FGTS só vale 30 dias: com um aviso mais longo, já nasceria vencendo.
const DIAS_DE_AVISO = 15

type ComCertidoes = Pick<Fornecedor, 'documentos' | 'documentosExigidos' | 'certidoesArquivos'>

/**
 * The empty result covers both a missing document and one without a date; `estadoDaCertidao` tells
 * the two apart.
 */
export const validadeDaCertidao = ({ documentos }: ComCertidoes, tipo: string): Dia =>
  documentos?.find(({ id }) => id === tipo)?.validade ?? ''

export function estadoDaCertidao(fornecedor: ComCertidoes, tipo: string, hoje: Dia): EstadoDaCertidao {
  const validade = validadeDaCertidao(fornecedor, tipo)
  // Either a file or a document entry is enough to count as sent.
  const enviada = fornecedor.certidoesArquivos?.[tipo] || fornecedor.documentos?.some(({ id }) => id === tipo)
  if (!validade) return enviada ? 'sem-data' : 'ausente'
  // The expiry day itself is still valid: on 2026-05-01, a date of 2026-04-30 is expired and
  // 2026-05-01 is not.
  if (validade < hoje) return 'vencido'
  // On 2026-05-01 the notice reaches 2026-05-16, inclusive; from 2026-05-17 on the state is
  // 'valido'.
  return validade <= somarDias(hoje, DIAS_DE_AVISO) ? 'vencendo' : 'valido'
}

/**
 * An empty list of requirements lets every dated document count.
 */
export const certidoesQueContam = ({ documentos = [], documentosExigidos = [] }: ComCertidoes) =>
  documentos.filter(({ id, validade }) => validade && (!documentosExigidos.length || documentosExigidos.includes(id)))

/**
 * The earliest date may already be past; undefined means that no dated certificate counts.
 */
export const proximaValidade = (fornecedor: ComCertidoes): Dia | undefined =>
  certidoesQueContam(fornecedor)
    .map(({ validade }) => validade)
    .sort()[0]

/** As exigidas; de quem nada se exige, as que têm data. */
export const tiposQueContam = (fornecedor: ComCertidoes): string[] =>
  fornecedor.documentosExigidos?.length
    ? fornecedor.documentosExigidos
    : certidoesQueContam(fornecedor).map(({ id }) => id)

export interface SituacaoDasCertidoes {
  fornecedorId: string
  regular: boolean
  vencidos: string[]
  faltando: string[]
  vencendo: string[]
  documentosIrregulares: string[]
}

/**
 * A certificate about to expire does not make the supplier irregular, and one with no types that
 * count is regular.
 */
export function situacaoDasCertidoes(fornecedor: Fornecedor, hoje: Dia): SituacaoDasCertidoes {
  const em = (...estados: EstadoDaCertidao[]) =>
    tiposQueContam(fornecedor).filter(tipo => estados.includes(estadoDaCertidao(fornecedor, tipo, hoje)))
  const vencidos = em('vencido')
  const faltando = em('ausente', 'sem-data')
  const documentosIrregulares = [...vencidos, ...faltando]
  return {
    fornecedorId: fornecedor.id,
    regular: !documentosIrregulares.length,
    vencidos,
    faltando,
    vencendo: em('vencendo'),
    documentosIrregulares,
  }
}

export const pendenciasDasCertidoes = ({ vencidos, faltando, vencendo }: SituacaoDasCertidoes): string[] =>
  Object.entries({ vencida: vencidos, faltando, vencendo }).flatMap(([como, tipos]) =>
    tipos.map(tipo => `${nomeDaCertidao(tipo)} ${como}`),
  )
