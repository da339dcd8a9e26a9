import { useMemo } from 'react'
import type { Despesa } from '@/data/lancamentos/despesa'
import { estadoDasLeituras } from '@/data/leituras/estado'
import { useCollection } from '@/data/leituras/ganchos'
import { compararTexto } from '@/data/texto/basico'
import { useCentrosDeCusto } from '../plano/useCentrosDeCusto'
import { usePlanoDeContas } from '../plano/usePlanoDeContas'
import { valorDoDestino } from './destinos'

/** Os nomes por trás dos ids de uma conta, e as listas em que se escolhem. */
export function useCadastrosDasDespesas() {
  const { categorias, ...doPlano } = usePlanoDeContas()
  const { centros, paraEscolha, ...dosCentros } = useCentrosDeCusto()
  const { data: postos, ...dosPostos } = useCollection('postos')
  const { data: empresas, ...dasEmpresas } = useCollection('empresas')
  const { carregando, erro } = estadoDasLeituras(doPlano, dosCentros, dosPostos, dasEmpresas)
  return useMemo(() => {
    const dosPostos = postos
      .map(({ id, nome }) => ({ id: valorDoDestino({ postoId: id }), nome }))
      .sort((a, b) => compararTexto(a.nome, b.nome))
    const setores = paraEscolha.map(({ id, rotulo }) => ({ id: valorDoDestino({ centroCustoId: id }), nome: rotulo }))
    const destinos = new Map([
      ...dosPostos.map(({ id, nome }) => [id, nome] as const),
      ...centros.map(({ id, nome }) => [valorDoDestino({ centroCustoId: id }), nome] as const),
    ])
    const nomesDasCategorias = new Map(categorias.map(({ id, nome }) => [id, nome]))
    return {
      categorias,
      centros,
      postos,
      empresas,
      opcoesDeDestino: { postos: dosPostos, setores },
      nomeDoDestino: (valor: string) => destinos.get(valor),
      nomeDaEmpresa: (id: string) => empresas.find(empresa => empresa.id === id)?.nome,
      categoriaDe: (conta: Pick<Despesa, 'categoriaId' | 'categoria' | 'categoriaLegado'>): string =>
        conta.categoriaId
          ? (nomesDasCategorias.get(conta.categoriaId) ?? conta.categoriaId)
          : conta.categoria || conta.categoriaLegado || '',
      leitura: { carregando, erro },
    }
  }, [categorias, centros, paraEscolha, postos, empresas, carregando, erro])
}

export type CadastrosDasDespesas = ReturnType<typeof useCadastrosDasDespesas>
export type NomesDasDespesas = Pick<CadastrosDasDespesas, 'nomeDoDestino' | 'nomeDaEmpresa' | 'categoriaDe'>
