import { useMemo } from 'react'
import { agruparPor } from '@/data/empresa/agruparPor'
import { useCollection } from '@/data/leituras/ganchos'
import { semColecao } from '@/data/leituras/referencias'
import { useAuth } from '@/sessao/contexto'
import { useEmpresa } from '@/sessao/empresa'
import type { Despesa } from '../despesa'
import { ehDoFinanceiro } from '../direitos'
import { nomesSoltos, resumoDosLancamentos } from './listaDeFornecedores'

/** Quem só cuida de compras não vê as contas a pagar. */
export function useLancamentosDosFornecedores() {
  const { ator } = useAuth()
  const { pertenceEmpresa } = useEmpresa()
  const veContas = !!ator && ehDoFinanceiro(ator)
  const { data, loading, error } = useCollection<Despesa>(veContas ? 'despesas' : semColecao)
  const lidos = useMemo(() => {
    const despesas = data.filter(({ empresaId }) => pertenceEmpresa(empresaId))
    const porFornecedor = [...agruparPor(despesas, ({ fornecedorId }) => fornecedorId ?? '')]
    return {
      resumos: new Map(porFornecedor.map(([id, suas]) => [id, resumoDosLancamentos(suas)])),
      soltos: nomesSoltos(despesas),
    }
  }, [data, pertenceEmpresa])
  return { ...lidos, veContas, carregando: veContas && loading, erro: error }
}
