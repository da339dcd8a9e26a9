/*
 * Passes each newly created presence to anotarQueChegouDepois, which marks the night's closed
 * report when the presence came in after the closing.
 */
import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import type { PresencaDeEvento } from '../../tipos'
import { anotarQueChegouDepois } from './chegouDepoisDoRelatorio'

/** Um tablet sem rede conta tarde quem entrou. */
export default gatilho<PresencaDeEvento>({
  colecao: 'eventos_presencas',
  // Edits and deletions do not count as arrivals, so creation alone gets through.
  quando: ({ antes, depois }) => !antes && !!depois,
  executar: ({ ambiente, depois }, { banco }) => anotarQueChegouDepois(banco, ambiente, depois!),
})
