/*
 * Gathers what is needed to judge a change in one person's days: their record, lotações, shifts,
 * vacations and absences, and the opening of the posts. The days asked for set a window, the
 * window limits the shifts read, and these then pass through turnosValendo together with the
 * lotações. Without a person or without days the hooks still run, but the reads that depend on
 * them turn to semColecao.
 */
import { useMemo } from 'react'
import type { Ferias } from '@/afastamentos/tipos'
import { useParametrosDP } from '@/cadastro/parametros'
import type { Dia } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { juntarLeituras } from '@/data/leituras/estado'
import { useCollection, useDoc } from '@/data/leituras/ganchos'
import { semColecao } from '@/data/leituras/referencias'
import { useAusencias } from '../agenda/useAusencias'
import { daPessoa, entreOsDias } from '../conferir/historicoDaEscala'
import { diasDaConta } from '../conferir/semana'
import type { Lotacao, Turno } from '../tipos'
import { expedientesDosPostos } from '../valendo/expedientes'
import { turnosValendo } from '../valendo/turnosValendo'
import { useRemanejosForaDaVista } from './useRemanejosForaDaVista'

/** Ao vivo, com os turnos que entram na soma das semanas destes dias. */
export function useDadosDaPessoa(funcionarioId: string, dias: readonly Dia[]) {
  const janela = diasDaConta(dias)
  // Hooks have to be called on each render in the same order, so with no person the collection is
  // exchanged for semColecao instead of skipping the call.
  const lendo = (colecao: string) => (funcionarioId ? colecao : semColecao)
  const dela = daPessoa(funcionarioId)
  const ficha = useDoc('funcionarios_quadro', funcionarioId)
  const escalas = useCollection<Lotacao>(lendo('escalas'), dela)
  const noPeriodo = janela ? entreOsDias(janela.deISO, janela.ateISO) : []
  const turnos = useCollection<Turno>(janela ? lendo('turnos') : semColecao, dela, ...noPeriodo)
  const foraDaVista = useRemanejosForaDaVista(janela?.deISO ?? hoje())
  const ferias = useCollection<Ferias>(lendo('ferias'), dela)
  const ocorrencias = useAusencias(funcionarioId ? [dela] : null)
  const postos = useCollection('postos')
  const { config, carregando: semParametros } = useParametrosDP()
  const expedientes = useMemo(() => expedientesDosPostos({ postos: postos.data, config }), [postos.data, config])
  const leituras = juntarLeituras(ficha, escalas, turnos, foraDaVista, ferias, ocorrencias, postos)
  // The rebuilt shifts can belong to anyone who was moved, so they are cut down to this person;
  // the ones from the query already are.
  const publicados = [...turnos.data, ...foraDaVista.data.filter(turno => turno.funcionarioId === funcionarioId)]
  const pessoas = ficha.data ? [ficha.data] : []
  // carregando has to come after the spread, or the loading of the parameters, which is not among
  // leituras, would be lost.
  return {
    ficha: ficha.data,
    escalas: escalas.data,
    turnos: turnosValendo(publicados, { lotacoes: escalas.data, pessoas, expedientes }),
    ferias: ferias.data,
    ocorrencias: ocorrencias.data,
    expedientes,
    ...leituras,
    carregando: leituras.carregando || semParametros,
  }
}
