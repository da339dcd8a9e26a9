/*
 * Gathers all that the rubricas screen needs about one company into a single object: its rows
 * sorted by code, the board of links, the settings, and what the user may do. Four reads feed it,
 * and they are joined into one loading flag and one error.
 */
import { onde } from '@nuvem/cliente/banco'
import { useMemo } from 'react'
import { ambienteDoEsocial } from '@/cadastro/esocial/ambiente'
import { cuidaDoEsocial } from '@/cadastro/esocial/direitos'
import { useParametrosDP } from '@/cadastro/parametros'
import { useColecaoConferida, useDoc } from '@/data/leituras/ganchos'
import { compararTexto } from '@/data/texto/basico'
import { useAuth } from '@/sessao/contexto'
import { atorPode } from '@/sessao/permissoes/ator'
import { quadroDasLigacoes } from '../ligacoes/quadroDasLigacoes'
import { type RubricaDaEmpresa, soRubricas } from '../rubricaDaEmpresa'

export function useRubricasDaEmpresa(empresaId: string) {
  const { ator } = useAuth()
  const dp = useParametrosDP()
  const tabela = useColecaoConferida<RubricaDaEmpresa>('esocial_tabelas', onde('empresaId', '==', empresaId))
  const config = useDoc('esocial_config', empresaId)
  const empresa = useDoc('empresas', empresaId)
  // Memoized so that the array keeps its identity between renders; the board below depends on it
  // and would otherwise be rebuilt each time.
  const linhas = useMemo(() => soRubricas(tabela.data).sort((a, b) => compararTexto(a.codigo, b.codigo)), [tabela.data])
  const quadro = useMemo(
    () => quadroDasLigacoes(linhas, ambienteDoEsocial(config.data), config.data?.decisoesDasVerbas),
    [linhas, config.data],
  )
  // Loading lasts until the slowest of the four reads ends, and the first error in the order
  // table, config, company, settings is the one reported. Without a signed-in actor both
  // permissions are false.
  return {
    empresaId,
    linhas,
    quadro,
    dp,
    empresa: empresa.data,
    podeLigar: !!ator && cuidaDoEsocial(ator),
    podeLiberar: !!ator && atorPode(ator, 'dpParametros'),
    lendo: [tabela, config, empresa, dp].some(({ carregando }) => carregando),
    erro: tabela.erro ?? config.erro ?? empresa.erro ?? dp.erro,
  }
}

export type RubricasNaTela = ReturnType<typeof useRubricasDaEmpresa>
