import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import { apagarPasta } from '@/data/servidor/apagarPasta'
import type { Envelope } from '../tipos'
import { pastaDoEnvelope } from './caminhos'

/** Um gatilho, porque se repete até dar certo: numa queda entre os dois, ficariam as fotos e as assinaturas sem dono. */
export default gatilho<Envelope>({
  colecao: 'assinaturas',
  quando: ({ depois }) => !depois,
  executar: ({ ambiente, id }, meios) => apagarPasta(meios, pastaDoEnvelope(ambiente, id)),
})
