import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import type { Funcionario } from '@/cadastro/tipos'

/** Quem se transfere leva consigo o uniforme e o equipamento: quem cuida da empresa nova passa a vê-los e a recebê-los de volta. */
export default gatilho<Funcionario>({
  colecao: 'funcionarios',
  quando: ({ antes, depois }) => !!antes && !!depois && (antes.empresaId || '') !== (depois.empresaId || ''),
  async executar({ ambiente, id }, { banco }) {
    const { refazerPosse } = await import('./refazerPosse')
    await refazerPosse(banco, ambiente, { tipo: 'pessoa', id })
  },
})
