/*
 * Builds the live board of postos by day that the agenda shows, along with the lookups its screens
 * need. Collections are read separately and joined into one state; once all are ready,
 * `criarQuadro` prepares the board from the lotações and absences, and the turnos are applied to
 * it. The rows are then cut to the company's postos and, for the list, to those that are known or
 * have someone in them. A ref shared between renders keeps the last rows on screen while the same
 * period is read again.
 */
import { useMemo, useRef } from 'react'
import { useQuadroDaEquipe } from '@/cadastro/equipe/useQuadroDaEquipe'
import { useParametrosDP } from '@/cadastro/parametros'
import { type Dia, somarDias } from '@/data/calendario/dias'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { useConhecedorDosPostos } from '@/data/empresa/useConhecedorDosPostos'
import { useRecorteDaOperacao } from '@/data/empresa/useRecorteDaOperacao'
import { juntarLeituras } from '@/data/leituras/estado'
import { useCollection } from '@/data/leituras/ganchos'
import { useRemanejosForaDaVista } from '../trocar/useRemanejosForaDaVista'
import { expedientesDosPostos } from '../valendo/expedientes'
import { criarQuadro, diasSeguidos, type LinhaDoQuadro } from './quadro'
import { useAusenciasDoPeriodo } from './useAusencias'
import { useTurnosDoQuadro } from './useTurnosDoQuadro'

const temGente = ({ celulas }: LinhaDoQuadro) => celulas.some(({ pessoas }) => pessoas.length > 0)

/** O quadro do período, ao vivo. Sem linhas enquanto falta alguma leitura: meio quadro mostraria vagas que não há. */
export function useAgenda(inicio: Dia, periodo: number, hoje: Dia) {
  // Both ends count, hence the minus one: 7 days from 2026-12-28 end on 2027-01-03.
  const intervalo = { de: inicio, ate: somarDias(inicio, periodo - 1) }
  const lidos = {
    postos: useCollection('postos'),
    escalas: useCollection('escalas'),
    funcionarios: useQuadroDaEquipe(),
    clientes: useCollection('clientes'),
    contratos: useCollection('contratos'),
    ausencias: useAusenciasDoPeriodo(intervalo),
    turnos: useTurnosDoQuadro(intervalo),
    foraDaVista: useRemanejosForaDaVista(inicio),
  }
  const { config, carregando: semParametros } = useParametrosDP()
  // Taken from the whole object, so a reading added to `lidos` also holds the board back until it
  // arrives.
  const leituras = Object.values(lidos)
  const { carregando, erro, porAtualizar } = juntarLeituras(...leituras)
  const pronto = !erro && !semParametros && !carregando && !porAtualizar

  const postos = lidos.postos.data
  const escalas = lidos.escalas.data
  const funcionarios = lidos.funcionarios.data
  const contratos = lidos.contratos.data
  const { ocorrencias, ferias } = lidos.ausencias
  const { passa: postoNaEmpresa } = useRecorteDaOperacao(postos, contratos)
  const conhece = useConhecedorDosPostos(contratos)
  const dias = useMemo(() => diasSeguidos(inicio, periodo), [inicio, periodo])
  // Gives a function that still waits for the turnos. When only turnos change, this costly part is
  // reused and just the next step runs again.
  const quadro = useMemo(
    () =>
      pronto
        ? criarQuadro({ postos, contratos, conhece, escalas, funcionarios, ocorrencias, ferias, config, dias })
        : null,
    [pronto, postos, contratos, conhece, escalas, funcionarios, ocorrencias, ferias, config, dias],
  )
  const expedientes = useMemo(() => expedientesDosPostos({ postos, config }), [postos, config])
  const vistos = lidos.turnos.data
  const foraDaVista = lidos.foraDaVista.data
  const remanejos = useMemo(() => [...vistos.remanejos, ...foraDaVista], [vistos.remanejos, foraDaVista])
  const lidas = useMemo(
    () => quadro?.({ ...vistos, remanejos }).filter(({ posto }) => postoNaEmpresa(posto.id)) ?? null,
    [quadro, vistos, remanejos, postoNaEmpresa],
  )
  // Quem passa a cuidar de outros postos tem mais para ler: o painel aberto, com o que lá se digitou, não espera por isso.
  const mostradas = useRef({ inicio, periodo, linhas: lidas })
  // Old rows serve only the same start and length, and never after an error: there the ref is
  // overwritten with null, and the stale board doesn't come back.
  const releem = !erro && mostradas.current.inicio === inicio && mostradas.current.periodo === periodo
  const antes = releem ? mostradas.current.linhas : null
  const postoDe = useMemo(() => mapaPorId(postos), [postos])
  const aindaVe = ({ posto }: { posto: { id: string } }) => postoDe.has(posto.id)
  // Fresh rows win. Failing those, the old ones stay, minus postos no longer readable; when none
  // was lost the very same array is kept, so `linhas` isn't recomputed.
  const todas = lidas ?? (antes?.every(aindaVe) ? antes : (antes?.filter(aindaVe) ?? null))
  // Stores what is shown, not what was read, so the old rows survive however many renders the new
  // reading takes.
  mostradas.current = { inicio, periodo, linhas: todas }
  // Hides empty postos outside the user's knowledge, where an apparent vacancy may be filled by
  // someone they can't see.
  const linhas = useMemo(
    () => todas?.filter(linha => conhece(linha.posto) || temGente(linha)) ?? null,
    [todas, conhece],
  )
  const pessoaDe = useMemo(() => mapaPorId(funcionarios), [funcionarios])
  const clienteDe = useMemo(() => mapaPorId(lidos.clientes.data), [lidos.clientes.data])
  return {
    linhas,
    /** O dia de um posto abre-se também depois de sair dele a única pessoa que se via, que ainda pode voltar. */
    linhaDoPosto: (postoId: string) => todas?.find(({ posto }) => posto.id === postoId),
    erro,
    dias,
    hoje,
    config,
    escalas,
    expedientes,
    funcionarios,
    ocorrencias,
    postoDe,
    pessoaDe,
    clienteDe,
  }
}

export type Agenda = ReturnType<typeof useAgenda>
