export type CodigoDeErro =
  | 'invalid-argument'
  | 'unauthenticated'
  | 'permission-denied'
  | 'not-found'
  | 'already-exists'
  | 'failed-precondition'
  | 'aborted'
  | 'resource-exhausted'
  | 'unavailable'
  | 'deadline-exceeded'
  | 'cancelled'
  | 'internal'
  | `auth/${string}`
  | `storage/${string}`

/** O erro da plataforma: atravessa a rede com o mesmo código, a mesma frase e os mesmos detalhes. */
export class ErroDaNuvem extends Error {
  override name = 'ErroDaNuvem'
  constructor(
    readonly code: CodigoDeErro,
    message: string,
    readonly details?: unknown,
  ) {
    super(message)
  }
}

/** Uma função do servidor recusa, com uma frase escrita para quem a lê: `mensagemDeErro` mostra-a inteira. */
export const recusa = (frase: string, detalhes?: unknown): ErroDaNuvem =>
  new ErroDaNuvem('failed-precondition', frase, detalhes)

export function recusarSe(frase: string | false | null | undefined): void {
  if (frase) throw recusa(frase)
}

export interface ErroEmTransito {
  code: CodigoDeErro
  message: string
  details?: unknown
}

export const paraTransito = (erro: unknown): ErroEmTransito =>
  erro instanceof ErroDaNuvem
    ? { code: erro.code, message: erro.message, ...(erro.details === undefined ? {} : { details: erro.details }) }
    : { code: 'internal', message: 'O servidor falhou ao atender este pedido. Tente de novo em instantes.' }

export const doTransito = ({ code, message, details }: ErroEmTransito): ErroDaNuvem =>
  new ErroDaNuvem(code, message, details)

/** Todo erro sobre um documento diz o caminho dele depois de "/documents/": é por ali que a tela reencontra o id. */
export const erroDoDocumento = (code: CodigoDeErro, frase: string, caminho: string): ErroDaNuvem =>
  new ErroDaNuvem(code, `${frase} (/documents/${caminho})`)
