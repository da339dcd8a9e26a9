import { noServidor } from '@nuvem/cliente/funcoes'
import type { TipoDeEnvio } from '@/data/salas/aviso'
import type { AvisoDeDocumentoVencendo, DocumentoVigiado } from '../tipos'

const canalAcao = noServidor<typeof import('../servidor/canalAcao.funcao')>('canalAcao')

export interface AjusteDoDocumentoVencendo {
  antecedenciaDias: number[]
  documentos: DocumentoVigiado[]
  /** Só ao ligar ou desligar. */
  ativo?: boolean
}

export async function configurarDocumentoVencendo(
  ajuste: AjusteDoDocumentoVencendo,
): Promise<{ docVencendo: AvisoDeDocumentoVencendo }> {
  const { docVencendo } = await canalAcao({ acao: 'configurar', ...ajuste })
  if (!docVencendo) throw new Error('O servidor não confirmou o ajuste.')
  return { docVencendo }
}

export const ajustarNumero = (numero: 'oficial' | 'qr', ajuste: { ativo: boolean; finalidades: TipoDeEnvio[] }) =>
  canalAcao({ acao: 'numero', numero, ...ajuste })
