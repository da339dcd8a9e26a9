import { ErroDaNuvem } from '../../comum/erros'
import { avisoEspacado } from './avisoEspacado'

const avisar = avisoEspacado()

const SEM_DISCO: ReadonlySet<unknown> = new Set(['ENOSPC', 'EDQUOT', 'EROFS', 'EIO'])

/** O que dizer a quem manda um arquivo, quando foi o disco que não o aceitou. */
export const paraQuemEnvia = (erro: unknown): unknown =>
  erro instanceof Error && 'code' in erro && SEM_DISCO.has(erro.code) ? discoCheio(erro) : erro

/** "unavailable" é a resposta que a fila das páginas repete até passar; de um erro interno ela acaba desistindo. */
export function discoCheio(erro: unknown): ErroDaNuvem {
  avisar(`[armazém] o disco está cheio ou não aceita gravar: ${erro}`)
  return new ErroDaNuvem('unavailable', 'O servidor não consegue gravar agora. Tente de novo em instantes.')
}
