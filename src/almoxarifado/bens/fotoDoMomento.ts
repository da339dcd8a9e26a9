import type { Ativo } from '../tipos'
import type { RegrasDaEntrega } from '../tiposDoMaterial'
import { normalizarTipo } from './nomesDeTipo'

/** Os bens de certos tipos só mudam de mão com uma foto de quem recebe ou devolve. */
export function pedeFotoDoMomento(
  { categoria }: Pick<Ativo, 'categoria'>,
  { fotoComprovacaoTipos }: Pick<RegrasDaEntrega, 'fotoComprovacaoTipos'>,
): boolean {
  const tipo = normalizarTipo(categoria)
  return fotoComprovacaoTipos.some(nome => normalizarTipo(nome) === tipo)
}
