/*
 * Supplies the companies, the configured policy between them and a name lookup that answers "outra
 * empresa" for unknown ids.
 */
import { useParametrosDP } from '@/cadastro/parametros'
import { useCollection } from '@/data/leituras/ganchos'

export function useEntreEmpresas() {
  const { data: empresas } = useCollection('empresas')
  return {
    empresas,
    politica: useParametrosDP().config.transferenciaEntreEmpresas,
    nomeDaEmpresa: (id: string | null | undefined) => empresas.find(uma => uma.id === id)?.nome ?? 'outra empresa',
  }
}
