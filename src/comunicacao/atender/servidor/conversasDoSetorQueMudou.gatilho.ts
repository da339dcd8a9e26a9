import { iguais } from '@nuvem/comum/consulta'
import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import type { Grupo } from '@/sessao/tipos'
import { reverAsAbertas } from './quemVeAConversa'

/** As empresas de que cada um cuida podem vir do setor. */
export default gatilho<Grupo>({
  colecao: 'grupos',
  quando: ({ antes, depois }) =>
    !!antes && !(iguais(antes.permissoes, depois?.permissoes) && iguais(antes.role, depois?.role)),
  executar: ({ ambiente }, meios) => reverAsAbertas(meios, ambiente),
})
