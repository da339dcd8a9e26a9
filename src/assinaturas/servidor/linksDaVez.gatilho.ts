import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import type { Envelope } from '../tipos'
import { entregarAQuemTemAVez, faltaEntregar } from './entregarLinks'

/** Quando um responde, o link vai a quem vem depois. */
export default gatilho<Envelope>({
  colecao: 'assinaturas',
  quando: ({ depois }) => depois?.situacao === 'em_curso' && faltaEntregar(depois).length > 0,
  executar: ({ ambiente, id }, meios) => entregarAQuemTemAVez(meios, ambiente, id),
})
