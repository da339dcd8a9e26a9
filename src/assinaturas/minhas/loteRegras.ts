import { pluralizar } from '@/data/texto/basico'
import { falta } from '../assinar/preenchimento'
import type { AndamentoDoLote } from '../contratos'
import { ehDigital } from '../envelope/metodos'
import { respostasPossiveis } from '../envelope/situacao'
import type { Envelope, Signatario } from '../tipos'

/** Quantos se assinam com um código só. */
export const MAXIMO_DO_LOTE = 500
/** Um só assina-se pelo link dele. */
export const MINIMO_DO_LOTE = 2

const SO_A_ASSINATURA = { assinatura: { tipo: 'digitada', nome: '-' }, rubrica: null, textos: {} } as const

/**
 * Se a assinatura e o CPF bastam para esta pessoa responder. Ficam de fora os que pedem um texto, um visto, uma foto ou um
 * certificado, e os que têm mais de uma resposta: quem confere o próprio ponto escolhe a dele.
 */
export function cabeNoLote({ modo = 'assinatura', campos = [], documentos = [] }: Envelope, quem: Signatario): boolean {
  const destes = new Set(documentos.map(({ id }) => id))
  const dela = campos.filter(({ signatarioId, documentoId }) => signatarioId === quem.id && destes.has(documentoId))
  return (
    respostasPossiveis(modo, quem).length === 2 &&
    quem.fatores.every(fator => fator === 'cpf') &&
    !quem.rubricarTodas &&
    !quem.digital &&
    !(quem.metodos?.length && quem.metodos.every(ehDigital)) &&
    !dela.some(campo => falta(campo, SO_A_ASSINATURA))
  )
}

export const feitos = ({ assinados, naoAssinados }: Pick<AndamentoDoLote, 'assinados' | 'naoAssinados'>): number =>
  assinados + naoAssinados

export const percentualDoLote = (andamento: AndamentoDoLote): number =>
  andamento.total ? Math.round((feitos(andamento) / andamento.total) * 100) : 0

export function fraseDoAndamento({ assinados, naoAssinados, total, terminou }: AndamentoDoLote): string {
  const falharam = naoAssinados > 0 && pluralizar(naoAssinados, 'não assinado', 'não assinados')
  const assinou = terminou
    ? pluralizar(assinados, 'documento assinado', 'documentos assinados')
    : `${assinados} de ${pluralizar(total, 'documento assinado', 'documentos assinados')}`
  return [assinou, falharam].filter(Boolean).join(' · ')
}
