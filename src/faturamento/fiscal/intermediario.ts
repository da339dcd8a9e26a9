/**
 * Holds the message for a server without an intermediary, the shapes of the provider's situation,
 * and the notice for a newly generated secret, in which a single failed company turns the whole
 * result into an error that names each failure.
 */
export const INTERMEDIARIO_NAO_CONFIGURADO =
  'Intermediário não configurado neste servidor. Em Configuração fiscal, use "Direto pelo Emissor Nacional".'

export interface SituacaoDoProvedor {
  focus: { master?: { dica: string; por: string } }
  webhook: { configurado: boolean; problema?: string }
}

export interface AvisoRecadastrado {
  nome: string
  ok: boolean
  motivo?: string
}

export function resultadoDoSegredoNovo(empresas: readonly AvisoRecadastrado[]): [string, 'success' | 'error'] {
  // A missing or empty reason reads "sem motivo".
  const falhas = empresas.filter(({ ok }) => !ok).map(({ nome, motivo }) => `${nome} (${motivo || 'sem motivo'})`)
  if (falhas.length)
    return [
      `Segredo novo gerado. Não recadastrei o aviso em: ${falhas.join('; ')}. A rodada de 10 minutos continua consultando.`,
      'error',
    ]
  return [
    empresas.length
      ? `Segredo novo gerado e aviso recadastrado em ${empresas.length} empresa(s).`
      : 'Segredo novo gerado. Nenhuma empresa usa a Focus ainda — o aviso é cadastrado quando o certificado for enviado.',
    'success',
  ]
}
