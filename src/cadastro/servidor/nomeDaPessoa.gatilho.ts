import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import type { Funcionario } from '../tipos'
import { passarONomeDaFicha } from './passarONome'

/**
 * Quem casa, se divorcia ou corrige o registro civil não pode ler o nome de antes no relógio, à frente dos colegas. As batidas, os
 * meses fechados e os papéis assinados ficam com o do seu dia.
 */
export default gatilho<Funcionario>({
  colecao: 'funcionarios',
  quando: ({ antes, depois }) => !!antes && !!depois?.nome && antes.nome !== depois.nome,
  executar: ({ ambiente, id, antes }, { banco }) => passarONomeDaFicha(banco, ambiente, id, antes!.nome),
})
