import { ErroDaNuvem } from '../../comum/erros'
import { avisoEspacado } from './avisoEspacado'

const avisar = avisoEspacado()

const SEM_DISCO: ReadonlySet<unknown> = new Set(['ENOSPC', 'EDQUOT', 'EROFS', 'EIO'])

/** Um disco cheio, só de leitura ou que não está montado diz, a quem lhe pede uma pasta nova, que ela não existe. */
export const ehPastaRecusada = ({ code, syscall }: NodeJS.ErrnoException): boolean =>
  code === 'ENOENT' && syscall === 'mkdir'

/** O que dizer a quem manda um arquivo, quando foi o disco que não o aceitou. */
export function paraQuemEnvia(erro: unknown): unknown {
  const doDisco =
    erro instanceof Error && (SEM_DISCO.has((erro as NodeJS.ErrnoException).code) || ehPastaRecusada(erro))
  return doDisco ? discoCheio(erro) : erro
}

/** "unavailable" é a resposta que a fila das páginas repete até passar; de um erro interno ela acaba desistindo. */
export function discoCheio(erro: unknown): ErroDaNuvem {
  avisar(`[armazém] o disco está cheio ou não aceita gravar: ${erro}`)
  return new ErroDaNuvem('unavailable', 'O servidor não consegue gravar agora. Tente de novo em instantes.')
}
