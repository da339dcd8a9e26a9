import { iguais } from '@nuvem/comum/consulta'
import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import type { PerfilDeUsuario } from '@/sessao/tipos'
import { reverAsAbertas } from './quemVeAConversa'

const DE_QUE_DEPENDE = ['permissoes', 'gruposIds', 'grupoId', 'role', 'ativo'] as const

/** Quem passa a cuidar só de algumas empresas deixa de ver as conversas com os colaboradores das outras. */
export default gatilho<PerfilDeUsuario>({
  colecao: 'usuarios',
  quando: ({ antes, depois }) => !!antes && DE_QUE_DEPENDE.some(campo => !iguais(antes[campo], depois?.[campo])),
  executar: ({ ambiente }, meios) => reverAsAbertas(meios, ambiente),
})
