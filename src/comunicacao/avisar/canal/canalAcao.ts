/*
 * Sends channel settings to a single server function, which takes the kind of change in its acao
 * field. One wrapper adjusts the expiring-document notice and insists on getting the new settings
 * back, another adjusts a WhatsApp number. The confirmation helper merely asks and resolves to a
 * boolean, so the caller has to await it before writing.
 */
import { noServidor } from '@nuvem/cliente/funcoes'
import type { TipoDeEnvio } from '@/data/salas/aviso'
import { pedirConfirmacao } from '@/data/ui/janelas/perguntas'
import { normalizarAntecedencia } from '../canais'
import type { AvisoDeDocumentoVencendo, DocumentoVigiado } from '../tipos'

/**
 * The import sits in a type position and is erased on compile: the client gets the signature
 * without loading the server module.
 */
const canalAcao = noServidor<typeof import('../servidor/canalAcao.funcao')>('canalAcao')

/** O que falta fica como está. */
export interface AjusteDoDocumentoVencendo {
  antecedenciaDias?: number[]
  documentos?: DocumentoVigiado[]
  /** Só ao ligar ou desligar. */
  ativo?: boolean
}

export async function configurarDocumentoVencendo(
  ajuste: AjusteDoDocumentoVencendo,
): Promise<{ docVencendo: AvisoDeDocumentoVencendo }> {
  const { docVencendo } = await canalAcao({ acao: 'configurar', ...ajuste })
  // A reply without docVencendo becomes an error, so callers can rely on the settings being
  // present.
  if (!docVencendo) throw new Error('O servidor não confirmou o ajuste.')
  return { docVencendo }
}

/** A partir daqui, o sistema escreve sozinho a muita gente. */
export const confirmarDocumentoVencendo = (antecedenciaDias: readonly number[]): Promise<boolean> =>
  pedirConfirmacao({
    titulo: 'Ligar o aviso de documento vencendo?',
    tom: 'atencao',
    mensagem:
      'O sistema passa a avisar cada colaborador (nunca freelancer) antes de a CNV, o curso de atualização ou o ASO vencer.',
    detalhes: [
      { rotulo: 'Horário', valor: 'às 8h20' },
      { rotulo: 'Antecedência', valor: `${normalizarAntecedencia(antecedenciaDias).join(', ')} dias` },
      { rotulo: 'Por onde', valor: 'aplicativo, WhatsApp ou e-mail' },
    ],
    confirmar: 'Ligar o aviso',
    cancelar: 'Deixar desligado',
  })

/**
 * Both fields of the adjustment are required here, unlike the partial one above.
 */
export const ajustarNumero = (numero: 'oficial' | 'qr', ajuste: { ativo: boolean; finalidades: TipoDeEnvio[] }) =>
  canalAcao({ acao: 'numero', numero, ...ajuste })
