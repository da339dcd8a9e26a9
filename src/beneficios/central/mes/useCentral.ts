/*
 * Gathers what the benefits screen shows for one competencia: the month's base, the orders, the
 * supplier choices, the clients and the lines of VT, VR and VA. The base feeds the lines, which
 * are worked out per person and then regrouped by benefit. Everything comes out in a single
 * central object that stays null until base, orders and suppliers have loaded, so its readers need
 * no loading checks of their own.
 */
import { useMemo } from 'react'
import { empresaNoMes } from '@/cadastro/contrato/empresaDeOrigem'
import type { Funcionario } from '@/cadastro/tipos'
import type { Mes } from '@/data/calendario/dias'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { useCollection } from '@/data/leituras/ganchos'
import { useAuth } from '@/sessao/contexto'
import { useEmpresa } from '@/sessao/empresa'
import { mensagemDeErro } from '@/sessao/erros/frases'
import type { Beneficio } from '../../compraDeBeneficio'
import { preparaPedidos } from '../../pedidos/quemPode'
import { usePedidos } from '../../pedidos/usePedidos'
import { useBaseDoPedido } from '../useBaseDoPedido'
import { useFornecedoras } from '../useFornecedoras'
import { type LinhasDaPessoa, type LinhasDoMes, linhasDaPessoa } from './linhas'

export function useCentral(competencia: Mes) {
  const { ator } = useAuth()
  const { pertenceEmpresa } = useEmpresa()
  const { base, erro } = useBaseDoPedido(competencia)
  const pedidos = usePedidos([['competencia', '==', competencia]])
  const { carregando: semFornecedoras, ...fornecedoras } = useFornecedoras()
  const clientes = useCollection('clientes').data
  const clientesPorId = useMemo(() => mapaPorId(clientes), [clientes])

  // biome-ignore lint/correctness/useExhaustiveDependencies: as escalas são outras sempre que muda algo além das fichas
  const jaFeitas = useMemo(() => new WeakMap<Funcionario, LinhasDaPessoa>(), [base?.escalas, competencia])
  const linhas = useMemo((): LinhasDoMes | null => {
    if (!base) return null
    const pessoas = base.funcionarios
      .filter(func => pertenceEmpresa(empresaNoMes(func, competencia)))
      .map(func => {
        // The key is the ficha object, not its id: a person whose object is unchanged keeps the
        // lines already worked out, and a new object gets fresh ones.
        if (!jaFeitas.has(func)) jaFeitas.set(func, linhasDaPessoa(func, base, competencia))
        return jaFeitas.get(func)!
      })
    // A person without lines for the benefit adds nothing to its list.
    const de = (beneficio: Beneficio) => pessoas.flatMap(pessoa => pessoa[beneficio] ?? [])
    return { VT: de('VT'), VR: de('VR'), VA: de('VA') }
  }, [base, competencia, jaFeitas, pertenceEmpresa])

  // An error from the base wins over one from the orders.
  return {
    erro: erro ?? (pedidos.erro && mensagemDeErro(pedidos.erro, 'ler os pedidos do mês')),
    central:
      base && linhas && !pedidos.carregando && !semFornecedoras
        ? {
            base,
            competencia,
            linhas,
            clientes,
            ...fornecedoras,
            pedidos: pedidos.data,
            podeMontar: !!ator && preparaPedidos(ator),
            // Gives undefined for an id that is not among the loaded clients.
            nomeDoCliente: (id: string) => clientesPorId.get(id)?.nome,
          }
        : null,
  }
}

export type Central = NonNullable<ReturnType<typeof useCentral>['central']>
