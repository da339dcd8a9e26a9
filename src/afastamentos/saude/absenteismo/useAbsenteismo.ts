/*
 * Loads what the absence report needs and runs its calculation as long work, returning the result
 * together with the Bradford factor, the company's absences, the progress and any error. Several
 * collections are read, absences and adjustments are narrowed to the selected company, and once
 * every reading is in, an effect hands them to the calculation. The finished result is stored with
 * the period and company filter it was made for, so it is shown only while both still match. The
 * Bradford factor skips that path and is computed directly during render.
 */
import { onde } from '@nuvem/cliente/banco'
import { useEffect, useMemo, useState } from 'react'
import { AJUSTES } from '@/afastamentos/faltasAMao'
import type { Ocorrencia } from '@/afastamentos/tipos'
import { empresaNoMes } from '@/cadastro/contrato/empresaDeOrigem'
import { useOcorrencias } from '@/cadastro/equipe/useOcorrencias'
import { useParametrosDP } from '@/cadastro/parametros'
import type { Funcionario } from '@/cadastro/tipos'
import { type Periodo, somarDias } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { AUSENCIAS } from '@/data/gravacao/ausencias'
import { juntarLeituras } from '@/data/leituras/estado'
import { useCollection } from '@/data/leituras/ganchos'
import { useTrabalhoLongo } from '@/data/trabalho/useTrabalhoLongo'
import { MAXIMO_DE_DIAS_DA_AUSENCIA } from '@/escalas/jornada/ausenciasPorDia'
import type { AjusteDeFrequencia } from '@/ponto/tipos'
import { useEmpresa } from '@/sessao/empresa'
import { feriadosPorPosto } from '../feriadosPorPosto'
import { fatorDeBradford, inicioDoBradford } from './bradford'
import { type Absenteismo, calcularAbsenteismo } from './calcularAbsenteismo'

type ComNome = { id: string; nome: string }

/**
 * Indexes the records once and returns a lookup, so the calculation can ask for a name by id
 * without searching the list again. An unknown id gives undefined.
 */
const nomesDe = (registros: readonly ComNome[]) => {
  const porId = mapaPorId(registros)
  return (id: string) => porId.get(id)?.nome
}

export function useAbsenteismo({ de, ate }: Periodo, pessoas: ReadonlyMap<string, Funcionario>) {
  const dia = hoje()
  // The readings must cover both the chosen period and the Bradford window, so the earlier start
  // wins. Sorting as text works because the year comes first: with 2024-03-01 and 2023-06-10, the
  // reading starts at 2023-06-10.
  const desde = [de, inicioDoBradford(dia)].sort()[0]!
  // Um atestado que começou antes ainda pode alcançar o período.
  const ausencias = useOcorrencias(AUSENCIAS, onde('data', '>=', somarDias(desde, -MAXIMO_DE_DIAS_DA_AUSENCIA)))
  const { pertenceEmpresa } = useEmpresa()
  const ajustes = useCollection<AjusteDeFrequencia>(AJUSTES, onde('data', '>=', desde))
  const ferias = useCollection('ferias', onde('fim', '>=', desde))
  const registros = useMemo(() => {
    // The company is the one the person belonged to in the month of the record, not today's: a
    // record of 2024-03-15 is tested with 2024-03. Records of people absent from the map are
    // dropped.
    const daEmpresa = ({ funcionarioId, data }: Pick<Ocorrencia, 'funcionarioId' | 'data'>) => {
      const pessoa = pessoas.get(funcionarioId)
      return pessoa && pertenceEmpresa(empresaNoMes(pessoa, data.slice(0, 7)))
    }
    return {
      ausencias: ausencias.data.filter(daEmpresa),
      ajustes: ajustes.data.filter(daEmpresa),
      ferias: ferias.data,
    }
  }, [ausencias.data, ajustes.data, ferias.data, pessoas, pertenceEmpresa])
  const lotacoes = useCollection('escalas')
  const postos = useCollection('postos')
  const clientes = useCollection<ComNome>('clientes')
  const empresas = useCollection<ComNome>('empresas')
  const { config, carregando: lendoParametros, erro: erroDosParametros } = useParametrosDP()
  const leitura = juntarLeituras(ausencias, ajustes, ferias, lotacoes, postos, clientes, empresas)
  const [falha, setFalha] = useState<unknown>(null)
  const erro = leitura.erro ?? erroDosParametros ?? falha
  const lido = !erro && !lendoParametros && !leitura.carregando
  const { rodar, andamento } = useTrabalhoLongo()
  const [pronto, setPronto] = useState<{ chave: string; pertenceEmpresa: unknown; resultado: Absenteismo }>()

  useEffect(() => {
    if (!lido) return
    const entrada = {
      de,
      ate,
      hoje: dia,
      pessoas,
      pertence: pertenceEmpresa,
      ...registros,
      lotacoes: lotacoes.data,
      postos: mapaPorId(postos.data),
      feriadoDoPosto: feriadosPorPosto(postos.data, config),
      nomeDoCliente: nomesDe(clientes.data),
      nomeDaEmpresa: nomesDe(empresas.data),
    }
    rodar(acompanhamento => calcularAbsenteismo(entrada, acompanhamento)).then(
      resultado => resultado && setPronto({ chave: de + ate, pertenceEmpresa, resultado }),
      setFalha,
    )
  }, [
    lido,
    de,
    ate,
    dia,
    pessoas,
    pertenceEmpresa,
    registros,
    lotacoes.data,
    postos.data,
    clientes.data,
    empresas.data,
    config,
    rodar,
  ])

  const bradford = useMemo(() => fatorDeBradford(registros, pessoas, dia), [registros, pessoas, dia])
  // A result for another period or company stays hidden while the new one is being calculated.
  // When only the records change, the previous result can remain in view until its replacement
  // arrives.
  const resultado =
    lido && pronto?.chave === de + ate && pronto.pertenceEmpresa === pertenceEmpresa ? pronto.resultado : null
  return { resultado, bradford, ausencias: registros.ausencias, andamento, erro }
}
