import { classeDoErro } from '@/sessao/erros/classes'
import { pedirParaFicar } from './pedirParaFicar'
import { concluirPendencia, recusarComOErro, registrarPendencia } from './pendencias'

export interface DesfechoDaGravacao {
  /** O servidor aceitou dentro da espera. */
  sincronizado: boolean
  /** Falhou dentro da espera. */
  rejeitado: boolean
  /** O que a regra do servidor disse ao recusar. */
  porque?: string
  pendenciaId: string | null
}

const motivoDaRecusa = (erro: unknown): string =>
  (erro instanceof Error && erro.message.trim()) || 'motivo não informado'

/**
 * Espera um pouco pelo servidor e devolve a tela a quem está na rua: sem sinal, a gravação fica no aparelho e sobe
 * depois. Com rótulo, o registro aparece no aviso do pé da página até o servidor responder.
 */
export async function gravarComPendencia(
  gravacao: Promise<unknown>,
  esperaMs = 2_500,
  rotulo?: string,
): Promise<DesfechoDaGravacao> {
  const pendenciaId = rotulo ? registrarPendencia(rotulo) : null
  let porque: string | undefined
  const desfecho = gravacao.then(
    () => {
      if (pendenciaId) concluirPendencia(pendenciaId)
      return 'aceita' as const
    },
    (erro: unknown) => {
      console.error('[offline] gravação pendente/falhou:', erro)
      if (pendenciaId) recusarComOErro(pendenciaId, erro, motivoDaRecusa(erro))
      if (classeDoErro(erro) === 'failed-precondition') porque = motivoDaRecusa(erro)
      return 'recusada' as const
    },
  )
  let relogio: ReturnType<typeof setTimeout> | undefined
  const demora = new Promise<'demora'>(pronto => {
    relogio = setTimeout(pronto, esperaMs, 'demora')
  })
  const primeiro = await Promise.race([desfecho, demora])
  clearTimeout(relogio)
  if (primeiro === 'demora') pedirParaFicar()
  return {
    sincronizado: primeiro === 'aceita',
    rejeitado: primeiro === 'recusada',
    pendenciaId,
    ...(porque && { porque }),
  }
}
