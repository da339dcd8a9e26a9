/*
 * Turns the joined records into what the schedule list shows: lines, alerts, the day's summary and
 * the legal-limit plan. The schedules are first narrowed to the chosen company, and that narrowed
 * list feeds the lines, from which the alerts and summary are then built. The set of contracted
 * schedules is the exception, as it is computed over all of them.
 */
import { useMemo } from 'react'
import { useParametrosDP } from '@/cadastro/parametros'
import type { Dia } from '@/data/calendario/dias'
import { useConhecedorDosPostos } from '@/data/empresa/useConhecedorDosPostos'
import { useRecorteDaOperacao } from '@/data/empresa/useRecorteDaOperacao'
import { useCollection } from '@/data/leituras/ganchos'
import { lotacaoEmVigor } from '../jornada/lotacao'
import { expedientesDosPostos } from '../valendo/expedientes'
import { alertasDasEscalas } from './alertas'
import type { Cadastros } from './cadastros'
import { planoDoLimiteLegal } from './limiteLegal'
import { linhasDeEscala, resumoDoDia } from './listaDeEscalas'
import { postosCobertosPorContrato } from './postosCobertosPorContrato'

/** Tudo o que a tela diz das lotações da empresa escolhida no cabeçalho. */
export function usePanoramaDasEscalas(cadastros: Cadastros, hoje: Dia, podeZerar: boolean) {
  const { data: contratos } = useCollection('contratos')
  const { config } = useParametrosDP()
  const recorte = useRecorteDaOperacao(cadastros.postos, contratos)
  const conhece = useConhecedorDosPostos(contratos)
  const daEmpresa = useMemo(
    () => (recorte.recortando ? cadastros.escalas.filter(({ postoId }) => recorte.passa(postoId)) : cadastros.escalas),
    [cadastros, recorte],
  )
  // Counted only while a company is selected, and only over schedules in force; the result goes
  // into the alerts.
  const semDono = recorte.recortando ? recorte.semDono(daEmpresa.filter(lotacaoEmVigor), ({ postoId }) => postoId) : 0
  const contratadas = useMemo(() => {
    const postos = postosCobertosPorContrato(cadastros.postos, contratos)
    // Holds schedule ids, not post ids. The empty array makes flatMap drop a schedule whose post
    // is not covered, so three schedules with two at covered posts leave two ids.
    return new Set(cadastros.escalas.flatMap(({ id, postoId }) => (postos.has(postoId) ? id : [])))
  }, [cadastros, contratos])
  const contas = useMemo(() => {
    const expedientes = expedientesDosPostos({ postos: cadastros.postos, config })
    // Lines receive the full records; only the alerts get the shortened list of posts.
    const linhas = linhasDeEscala(daEmpresa, cadastros, hoje, expedientes)
    // Ao posto de outra empresa não falta gente só porque quem olha não a vê.
    const conhecidos = { ...cadastros, postos: cadastros.postos.filter(conhece) }
    const alertas = alertasDasEscalas({ linhas, cadastros: conhecidos, expedientes, hoje, podeZerar, semDono })
    return { linhas, alertas, resumo: resumoDoDia(linhas), limiteLegal: planoDoLimiteLegal(daEmpresa, hoje) }
  }, [daEmpresa, cadastros, conhece, config, hoje, podeZerar, semDono])
  return { ...contas, escalas: daEmpresa, contratadas }
}
