/*
 * Gathers what the record of one vehicle needs for a period and returns it with the joint state of
 * the readings. Inspections and refuellings come from two places, the last few before the period
 * and those within it, and are put together, oldest group first, before fichaDoVeiculo works on
 * them. The uses that come out of it feed a second step, which adds routes, posts and clients. The
 * routes query waits on another one: it searches by the ids of the withdrawals found in the
 * period.
 */
import { limitar, onde, ordenarPor } from '@nuvem/cliente/banco'
import { MAXIMO_DE_VALORES } from '@nuvem/comum/consulta'
import { useMemo } from 'react'
import type { Periodo } from '@/data/calendario/dias'
import { limitesDoPeriodo } from '@/data/calendario/fuso'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { estadoDasLeituras, seTiverAcesso } from '@/data/leituras/estado'
import { useCollection } from '@/data/leituras/ganchos'
import { semColecao } from '@/data/leituras/referencias'
import { usePostosVisiveis } from '@/escalas/usePostosVisiveis'
import { lerAbastecimento } from '../abastecer/abastecimento'
import { ABASTECIMENTOS_DE_ANTES, desdeOTanqueCheio } from '../abastecer/consumo'
import { useAbastecimentos } from '../abastecer/useAbastecimentos'
import { useManutencoes } from '../consertar/useManutencoes'
import { estadoDoVeiculo, naSuaConta } from '../regras/frota'
import { lerVistoria } from '../regras/vistoria'
import type { Veiculo } from '../tipos'
import { useVistoriasDoPeriodo } from '../usos/useVistoriasDoPeriodo'
import { fichaDoVeiculo } from './fichaDoVeiculo'
import { finalidadesDosUsos, type RotaComOCarro } from './finalidades'

/** As de antes do período: dão o km de partida e, num período sem vistorias, as avarias. */
const VISTORIAS_DE_ANTES = 10

export function useFichaDoVeiculo(veiculo: Veiculo, { de, ate }: Periodo) {
  const doCarro = onde('veiculoId', '==', veiculo.id)
  // Newest first, so that the limit keeps the records closest to the start of the period. The
  // comparison is strict: a record exactly at the start does not come from here.
  const deAntes = [doCarro, onde('em', '<', limitesDoPeriodo({ de, ate }).de), ordenarPor('em', 'desc')]
  const vistoriasDeAntes = useCollection('vistorias', ...deAntes, limitar(VISTORIAS_DE_ANTES))
  const abastecidosDeAntes = useCollection('abastecimentos', ...deAntes, limitar(ABASTECIMENTOS_DE_ANTES))
  const doPeriodo = useVistoriasDoPeriodo({ de, ate }, veiculo.id)
  const abastecidos = useAbastecimentos({ de, ate }, veiculo.id)
  const oficina = useManutencoes({ de, ate })
  // Cada rota traz a trilha inteira dela: só as que se fizeram com este carro.
  const retiradas = doPeriodo.vistorias.flatMap(({ id, tipo }) => (tipo === 'Retirada' ? id : []))
  // With no withdrawal in the period there is nothing to search by, so the hook is still called,
  // as React requires, but on semColecao. The "in" filter takes at most MAXIMO_DE_VALORES ids; the
  // routes of withdrawals past that number are not loaded.
  const rotas = useCollection<RotaComOCarro & { id: string }>(
    retiradas.length ? 'visitas_execucoes' : semColecao,
    onde('retiradaId', 'in', retiradas.slice(0, MAXIMO_DE_VALORES)),
  )
  const dosPostos = usePostosVisiveis()
  const dosClientes = useCollection('clientes')
  const contas = useCollection('usuarios')
  // Quem não pode ler um destes vê a ficha sem os nomes.
  const dosNomes = [rotas, dosPostos, dosClientes, contas].map(seTiverAcesso)

  const ficha = useMemo(() => {
    // The open withdrawal comes from the vehicle's own state and not from the inspections, so it
    // is passed on even when it is not among those loaded here.
    const estado = estadoDoVeiculo(veiculo)
    return fichaDoVeiculo({
      veiculoId: veiculo.id,
      de,
      ate,
      vistorias: [...vistoriasDeAntes.data.map(dados => lerVistoria(dados, dados.id)), ...doPeriodo.vistorias].map(
        naSuaConta(contas.data),
      ),
      abastecimentos: [
        // Os mesmos que o relatório da frota lê: os dois têm de partir do mesmo km.
        ...desdeOTanqueCheio(abastecidosDeAntes.data.map(dados => lerAbastecimento(dados, dados.id))),
        ...abastecidos.abastecimentos,
      ],
      manutencoes: oficina.manutencoes,
      retiradasAbertas: estado.estado === 'em-uso' ? [estado.retiradaId] : [],
    })
  }, [
    veiculo,
    de,
    ate,
    vistoriasDeAntes.data,
    doPeriodo.vistorias,
    abastecidosDeAntes.data,
    abastecidos.abastecimentos,
    oficina.manutencoes,
    contas.data,
  ])
  // Kept apart from the record so that a change in routes, posts or clients repeats only this step
  // and not the whole calculation above.
  const finalidades = useMemo(() => {
    const nomes = mapaPorId(dosClientes.data)
    return finalidadesDosUsos(ficha.usos, {
      rotas: rotas.data,
      postos: mapaPorId(dosPostos.data),
      // A client that was not loaded gives undefined instead of an error.
      nomeDoCliente: id => nomes.get(id)?.nome,
    })
  }, [ficha.usos, rotas.data, dosPostos.data, dosClientes.data])
  return {
    ficha,
    finalidades,
    ...estadoDasLeituras(vistoriasDeAntes, abastecidosDeAntes, doPeriodo, abastecidos, oficina, ...dosNomes),
  }
}
