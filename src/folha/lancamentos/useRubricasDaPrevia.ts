/*
 * Finds which rubricas each company of the prévia offers for launching, with a single query on
 * esocial_tabelas. The companies are first cut down to those that appear in rubricasLancaveis, and
 * only if the user may read the whole table; the options are then worked out company by company
 * into a map that daEmpresa consults. A company left out, or a reading that has not arrived or has
 * failed, gives empty options.
 */
import { onde } from '@nuvem/cliente/banco'
import { useMemo } from 'react'
import { useParametrosDP } from '@/cadastro/parametros'
import type { RubricaDaEmpresa } from '@/convencoes/rubricas/rubricaDaEmpresa'
import { type OpcoesDaEmpresa, opcoesDeLancamento } from '@/convencoes/rubricas/rubricasLancaveis'
import type { Mes } from '@/data/calendario/dias'
import { useCollection } from '@/data/leituras/ganchos'
import { semColecao } from '@/data/leituras/referencias'
import { useAuth } from '@/sessao/contexto'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { leColecaoInteira } from '@/sessao/permissoes/dados'

const MAXIMO_DE_EMPRESAS = 30
const NENHUMA: OpcoesDaEmpresa = { opcoes: [], paradas: [] }

export interface RubricasDaPrevia {
  daEmpresa: (empresaId: string | undefined) => OpcoesDaEmpresa
  empresasComRubrica: string[]
  /** Sem a tabela, as rubricas da empresa não aparecem entre os tipos. */
  erro: string
}

export function useRubricasDaPrevia(empresaIds: readonly string[], competencia: Mes): RubricasDaPrevia {
  const { ator } = useAuth()
  const liberadas = useParametrosDP().config.rubricasLancaveis
  const leATabela = !!ator && leColecaoInteira('esocial_tabelas', ator)
  // Sorted, so that the same companies in another order make the same query; blank and repeated
  // ids drop out.
  const empresas = useMemo(
    () =>
      [...new Set(leATabela ? empresaIds : [])]
        .filter(id => id && liberadas?.some(({ empresaId }) => empresaId === id))
        .sort()
        .slice(0, MAXIMO_DE_EMPRESAS),
    [empresaIds, liberadas, leATabela],
  )
  const {
    data: tabelas,
    carregando,
    erro,
  } = useCollection<RubricaDaEmpresa>(
    empresas.length ? 'esocial_tabelas' : semColecao,
    ...(empresas.length ? [onde('empresaId', 'in', empresas)] : []),
  )
  return useMemo(() => {
    // The map stays empty until the reading ends well, so daEmpresa answers NENHUMA meanwhile.
    const porEmpresa = new Map(
      (carregando || erro ? [] : empresas).map(id => [id, opcoesDeLancamento(tabelas, liberadas, id, competencia)]),
    )
    return {
      daEmpresa: id => porEmpresa.get(id ?? '') ?? NENHUMA,
      empresasComRubrica: empresas,
      erro: erro ? mensagemDeErro(erro, 'ler as rubricas da empresa') : '',
    }
  }, [empresas, tabelas, liberadas, competencia, carregando, erro])
}
