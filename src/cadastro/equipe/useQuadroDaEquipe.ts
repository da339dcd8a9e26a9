import type { RespostaDaColecao } from '@/data/leituras/colecoes'
import { useCollection } from '@/data/leituras/ganchos'
import { useAuth } from '@/sessao/contexto'
import { podeLerFichaCompleta } from '@/sessao/permissoes/direitos'
import type { Funcionario } from '../tipos'

export interface QuadroDaEquipe extends RespostaDaColecao<Funcionario> {
  /** As fichas vieram sem documentos, pagamento nem família. */
  ehOQuadro: boolean
}

/** Quem trabalha na empresa: as fichas inteiras para quem as pode ler, o quadro reduzido para os outros. */
export function useQuadroDaEquipe(): QuadroDaEquipe {
  const { role, permissoes, isSuperAdmin } = useAuth()
  const ehOQuadro = !podeLerFichaCompleta(role, permissoes, isSuperAdmin)
  return { ...useCollection(ehOQuadro ? 'funcionarios_quadro' : 'funcionarios'), ehOQuadro }
}
