import { noServidor } from '@nuvem/cliente/funcoes'
import { estadoDasLeituras } from '@/data/leituras/estado'
import { useArea } from '../entrar/area'
import { useDadosDaEmpresa } from '../pecas/leituras'
import { useValoresPublicados } from '../publicar/leiturasDaEmpresa'
import { ATUALIZACOES, type AtualizacaoDaLei, esperaDecisao } from './atualizacao'

export const manterValor = noServidor<typeof import('./servidor/contabilManterValor.funcao')>('contabilManterValor')

/** As mudanças da lei desta empresa, da última para a primeira, e os valores que o contador publicou nela. */
export function useAtualizacoesDaLei() {
  const { orgId, empresaId } = useArea()
  const todas = useDadosDaEmpresa<AtualizacaoDaLei>(ATUALIZACOES, orgId, empresaId)
  const valores = useValoresPublicados()
  return {
    ...estadoDasLeituras(todas, valores),
    valores: valores.dados,
    esperando: todas.dados
      .filter(uma => esperaDecisao(uma, valores.dados))
      .sort((a, b) => b.criadaEm.localeCompare(a.criadaEm)),
  }
}
