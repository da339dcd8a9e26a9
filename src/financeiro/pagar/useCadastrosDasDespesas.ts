import { useMemo } from 'react'
import type { Empresa } from '@/cadastro/tipos'
import { useCollection } from '@/data/leituras/ganchos'
import { compararTexto } from '@/data/texto/basico'
import type { Posto } from '@/escalas/tipos'
import type { Despesa } from '../despesa'
import { rotuloDoCentro } from '../plano/centrosDeCusto'
import { useCentrosDeCusto } from '../plano/useCentrosDeCusto'
import { usePlanoDeContas } from '../plano/usePlanoDeContas'
import { valorDoDestino } from './destinos'

/** Os nomes por trás dos ids de uma conta, e as listas em que se escolhem. */
export function useCadastrosDasDespesas() {
  const { categorias } = usePlanoDeContas()
  const { centros, paraEscolha } = useCentrosDeCusto()
  const { data: postos } = useCollection<Posto>('postos')
  const { data: empresas } = useCollection<Empresa>('empresas')
  return useMemo(() => {
    const dosPostos = postos
      .map(({ id, nome }) => ({ id: valorDoDestino({ postoId: id }), nome }))
      .sort((a, b) => compararTexto(a.nome, b.nome))
    const doSetor = (id: string) => ({
      id: valorDoDestino({ centroCustoId: id }),
      nome: rotuloDoCentro(id, centros) ?? id,
    })
    const destinos = new Map([...dosPostos, ...centros.map(({ id }) => doSetor(id))].map(um => [um.id, um.nome]))
    const nomesDasCategorias = new Map(categorias.map(({ id, nome }) => [id, nome]))
    return {
      ...{ categorias, centros, postos, empresas },
      opcoesDeDestino: { postos: dosPostos, setores: paraEscolha.map(({ id }) => doSetor(id)) },
      nomeDoDestino: (valor: string) => destinos.get(valor),
      nomeDaEmpresa: (id: string) => empresas.find(empresa => empresa.id === id)?.nome,
      categoriaDe: (conta: Pick<Despesa, 'categoriaId' | 'categoria' | 'categoriaLegado'>): string =>
        conta.categoriaId
          ? (nomesDasCategorias.get(conta.categoriaId) ?? conta.categoriaId)
          : conta.categoria || conta.categoriaLegado || '',
    }
  }, [categorias, centros, paraEscolha, postos, empresas])
}

export type CadastrosDasDespesas = ReturnType<typeof useCadastrosDasDespesas>
export type NomesDasDespesas = Pick<CadastrosDasDespesas, 'nomeDoDestino' | 'nomeDaEmpresa' | 'categoriaDe'>
