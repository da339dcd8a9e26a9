import type { RespostaDaColecao } from '@/data/leituras/colecoes'
import { useCollection } from '@/data/leituras/ganchos'
import { useAuth } from '@/sessao/contexto'
import { podeLerFichaCompleta } from '@/sessao/permissoes/direitos'
import type { Funcionario } from '../tipos'

export interface FichasDaEquipe extends RespostaDaColecao<Funcionario> {
  /** As fichas vieram sem documentos, pagamento nem família. */
  ehOQuadro: boolean
}

/** Quem trabalha na empresa, sem documentos, pagamento nem família: é o que basta a quase toda tela. */
export const useQuadroDaEquipe = (): RespostaDaColecao<Funcionario> => useCollection('funcionarios_quadro')

/** As fichas inteiras para quem as pode ler, o quadro para os outros. */
export function useFichasDaEquipe(): FichasDaEquipe {
  const { role, permissoes, isSuperAdmin } = useAuth()
  const ehOQuadro = !podeLerFichaCompleta(role, permissoes, isSuperAdmin)
  return { ...useCollection(ehOQuadro ? 'funcionarios_quadro' : 'funcionarios'), ehOQuadro }
}
