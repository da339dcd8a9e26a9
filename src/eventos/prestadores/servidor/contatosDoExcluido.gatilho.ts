import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import type { Prestador } from '@/cadastro/prestador'
import { sairDosEnvios } from '@/comunicacao/avisar/servidor/esquecer'

/** O e-mail e o telefone de quem se excluiu saem também das listas do que se mandou. */
export default gatilho<Prestador>({
  colecao: 'prestadores',
  quando: ({ depois }) => !depois,
  executar: ({ ambiente, id, antes }, meios) => sairDosEnvios(meios, ambiente, { ...antes, id }),
})
