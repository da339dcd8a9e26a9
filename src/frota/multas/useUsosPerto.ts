/*
 * Gathers what is needed to tell who had a car at a given instant, through a few bounded reads.
 * Two queries take the vistorias on each side of the instant, and a lookup by id then fetches
 * returns that their withdrawals point to but the window missed. The merged records become usos,
 * which leave together with the repairs and the combined state of the readings.
 */
import { limitar, onde, ordenarPor } from '@nuvem/cliente/banco'
import { useMemo } from 'react'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { estadoDasLeituras } from '@/data/leituras/estado'
import { useCollection, useDocumentosPorId } from '@/data/leituras/ganchos'
import { semColecao } from '@/data/leituras/referencias'
import { normalizarManutencao } from '../consertar/manutencao'
import { estadoDoVeiculo } from '../regras/frota'
import { lerVistoria } from '../regras/vistoria'
import type { UsoDoVeiculo, Veiculo } from '../tipos'
import { montarUsos } from '../usos/usos'
import type { HistoriaDoCarro } from './multa'

const ANTES = 20
const DEPOIS = 10

/**
 * Os usos do carro à volta de um instante, sem ler a história inteira dele, e os consertos. O que já se apagou da frota não tem
 * `veiculo`, e a história continua.
 */
export function useUsosPerto(veiculoId: string, veiculo: Veiculo | null, instante: string) {
  // Hooks have to run in the same order on each render, so an empty id or instant switches the
  // collection instead of skipping the calls.
  const colecao = veiculoId && instante ? 'vistorias' : semColecao
  const doCarro = onde('veiculoId', '==', veiculoId)
  // `<=` here and `>` below split the time line without overlap: a vistoria exactly at the instant
  // is read once, on this side.
  const antes = useCollection(colecao, doCarro, onde('em', '<=', instante), ordenarPor('em', 'desc'), limitar(ANTES))
  const depois = useCollection(colecao, doCarro, onde('em', '>', instante), ordenarPor('em', 'asc'), limitar(DEPOIS))
  const consertos = useCollection(veiculoId && instante ? 'frota_manutencoes' : semColecao, doCarro)
  const lidas = useMemo(() => [...antes.data, ...depois.data], [antes.data, depois.data])
  // A withdrawal among the 20 earlier ones may have been returned after the 10 later ones. Without
  // its return, that use would look unfinished.
  const queFaltam = useMemo(() => {
    const vieram = new Set(lidas.map(({ id }) => id))
    return lidas.flatMap(({ devolucaoId }) => (devolucaoId && !vieram.has(devolucaoId) ? devolucaoId : []))
  }, [lidas])
  const devolucoes = useDocumentosPorId('vistorias', queFaltam)
  const usos = useMemo<UsoDoVeiculo[]>(() => {
    const vistorias = [...mapaPorId([...lidas, ...Object.values(devolucoes)]).values()]
    const estado = veiculo && estadoDoVeiculo(veiculo)
    return montarUsos(
      vistorias.map(dados => lerVistoria(dados, dados.id)),
      estado?.estado === 'em-uso' ? [estado.retiradaId] : [],
    )
  }, [lidas, devolucoes, veiculo])
  // With `veiculo` null, `situacao` is undefined and `foraDeUso` comes out true, as for an
  // inactive car.
  const historia: HistoriaDoCarro = {
    usos,
    manutencoes: consertos.data.map(dados => normalizarManutencao(dados, dados.id)),
    foraDeUso: veiculo?.situacao !== 'ativo',
  }
  // Kept apart because estadoDasLeituras receives only the three queries and knows nothing of the
  // returns fetched by id.
  const esperando = queFaltam.some(id => !devolucoes[id])
  return { historia, esperando, ...estadoDasLeituras(antes, depois, consertos) }
}
