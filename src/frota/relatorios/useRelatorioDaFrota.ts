/*
 * Builds the fleet panel and the use by person for a chosen set of vehicles. The readings from
 * before the period come from a server function and those of the period from the collections; both
 * are joined, cut down to the chosen vehicles and handed to painelDaFrota and usoPorPessoa. The
 * report is null until the earlier readings arrive, while the loading and error state is returned
 * all the time.
 */
import { noServidor } from '@nuvem/cliente/funcoes'
import { useMemo } from 'react'
import type { Periodo } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { estadoDasLeituras, seTiverAcesso } from '@/data/leituras/estado'
import { useCollection } from '@/data/leituras/ganchos'
import { useLeitura } from '@/data/leituras/useLeitura'
import { useAbastecimentos } from '../abastecer/useAbastecimentos'
import { useManutencoes } from '../consertar/useManutencoes'
import { naSuaConta } from '../regras/frota'
import type { Veiculo } from '../tipos'
import type { Frota } from '../useFrota'
import { useVistoriasDoPeriodo } from '../usos/useVistoriasDoPeriodo'
import { painelDaFrota, veiculoDoUso } from './painelDaFrota'
import { usoPorPessoa } from './usoPorPessoa'

const lerDeAntes = noServidor<typeof import('../servidor/leiturasDeAntes.funcao')>('leiturasDeAntes')

/** O painel da frota e o uso de cada pessoa, só destes carros. */
export function useRelatorioDaFrota({ de, ate }: Periodo, veiculos: readonly Veiculo[], { config }: Frota) {
  const deAntes = useLeitura(de, () => lerDeAntes({ dia: de })).atual
  const doPeriodo = useVistoriasDoPeriodo({ de, ate })
  const abastecidos = useAbastecimentos({ de, ate })
  const oficina = useManutencoes({ de, ate })
  const estados = useCollection('frota_estados')
  const contas = useCollection('usuarios')
  // The server reading is added by hand as a last state: it counts as loading while there is no
  // answer, and its error joins those of the collections.
  const estado = estadoDasLeituras(doPeriodo, abastecidos, oficina, estados, seTiverAcesso(contas), {
    carregando: !deAntes,
    erro: deAntes?.erro,
  })

  const relatorio = useMemo(() => {
    // Also covers a failed server reading. Without the earlier records the first km and the open
    // fuel cycles would be missing, so no partial report is shown.
    if (!deAntes?.valor) return null
    const escolhidos = new Set(veiculos.map(({ id }) => id))
    const dosEscolhidos = ({ veiculoId }: { veiculoId: string }) => escolhidos.has(veiculoId)
    const naConta = naSuaConta(contas.data)
    const vistorias = [...deAntes.valor.vistorias, ...doPeriodo.vistorias].filter(dosEscolhidos).map(naConta)
    const abastecimentos = [...deAntes.valor.abastecimentos, ...abastecidos.abastecimentos]
      .filter(dosEscolhidos)
      .map(naConta)
    // Counts the parts recorded in the previous state of each car. A car with no previous state
    // counts zero here, and one with no document gets zero in avariasDe.
    const avarias = new Map(estados.data.map(({ id, anterior }) => [id, Object.keys(anterior?.partes ?? {}).length]))
    // This list holds only the refuellings of the period, whereas the one given to the panel and
    // to the use by person also has the earlier ones.
    return {
      abastecimentos: abastecidos.abastecimentos.filter(dosEscolhidos),
      painel: painelDaFrota({
        de,
        ate,
        vistorias,
        abastecimentos,
        manutencoes: oficina.manutencoes.filter(dosEscolhidos),
        veiculos,
        avariasDe: id => avarias.get(id) ?? 0,
        config,
        hoje: hoje(),
      }),
      uso: usoPorPessoa({ de, ate, vistorias, abastecimentos, veiculos: veiculos.map(veiculoDoUso) }),
    }
  }, [
    de,
    ate,
    veiculos,
    config,
    deAntes,
    doPeriodo.vistorias,
    abastecidos.abastecimentos,
    oficina.manutencoes,
    estados.data,
    contas.data,
  ])
  return { relatorio, ...estado }
}
