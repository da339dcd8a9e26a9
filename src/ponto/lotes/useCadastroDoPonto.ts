/*
 * Gathers people, schedules, posts, clients, companies, contracts and parameters into one memoised
 * object. The given person id narrows only the people and schedule reads; the other collections
 * are read whole. What comes out is null until the reads settle, and the errors travel beside it.
 */
import { onde } from '@nuvem/cliente/banco'
import { CAMPO_ID } from '@nuvem/comum/consulta'
import { useMemo } from 'react'
import { useParametrosDP } from '@/cadastro/parametros'
import { juntarLeituras } from '@/data/leituras/estado'
import { useCollection } from '@/data/leituras/ganchos'
import { postosDasPessoas } from '@/escalas/jornada/lotacao'
import { useEmpresa } from '@/sessao/empresa'
import { type CadastroDoPonto, comAPrincipalNaFrente } from './grupo'

/** De uma pessoa, ou de todos os da empresa escolhida no alto. Nulo enquanto falta alguma leitura; sem os contratos ainda se trabalha. */
export function useCadastroDoPonto(funcionarioId?: string) {
  const { pertenceEmpresa } = useEmpresa()
  // Without an id the spread adds no condition, so the whole collection is read.
  const so = (campo: string) => (funcionarioId ? [onde(campo, '==', funcionarioId)] : [])
  const leituras = [
    useCollection('funcionarios', ...so(CAMPO_ID)),
    useCollection('escalas', ...so('funcionarioId')),
    useCollection('postos'),
    useCollection('clientes'),
    useCollection('empresas'),
  ] as const
  const [{ data: funcionarios }, { data: escalas }, { data: postos }, { data: clientes }, { data: empresas }] = leituras
  const { data: contratos, carregando: semContratos, erro: erroDosContratos } = useCollection('contratos')
  const { config, carregando: semParametros, erro: erroDosParametros } = useParametrosDP()
  const { carregando, erro: falha } = juntarLeituras(...leituras)
  const erro = falha ?? (erroDosParametros ? new Error(erroDosParametros) : null)
  // Contracts are waited for but may fail: their error stays out of `erro` and is returned apart.
  // A parameters error does block.
  const pronto = !erro && !semContratos && !semParametros && !carregando

  const cadastro = useMemo((): CadastroDoPonto | null => {
    if (!pronto) return null
    const postosDe = postosDasPessoas({ escalas, postos, clientes })
    // With one person asked for, the company chosen at the top hides nothing.
    const aVista = (empresaId?: string | null) => !!funcionarioId || pertenceEmpresa(empresaId)
    // A person stays in the list if the current company or any earlier one is in view, so someone
    // who moved from A to B is still found under A.
    return {
      postos,
      clientes,
      contratos,
      config,
      postosDe,
      aVista,
      funcionarios: funcionarios.filter(({ empresaId, empresasAnteriores = [] }) =>
        [empresaId, ...empresasAnteriores.map(anterior => anterior.empresaId)].some(aVista),
      ),
      empresas: empresas.filter(({ id }) => aVista(id)),
      escalas: comAPrincipalNaFrente(escalas),
    }
  }, [pronto, funcionarios, escalas, postos, clientes, empresas, contratos, config, funcionarioId, pertenceEmpresa])
  return { cadastro, erro, erroDosContratos }
}
