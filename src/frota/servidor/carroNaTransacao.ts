import type { Filtro } from '@nuvem/comum/consulta'
import type { Busca, Transacao } from '@nuvem/servidor/banco'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { consertosFeitos, normalizarManutencao } from '../consertar/manutencao'
import type { Conserto } from '../regras/estadoConhecido'
import { naOrdemDoTempo } from '../regras/frota'
import { lerVeiculo } from '../regras/veiculo'
import { lerVistoria } from '../regras/vistoria'
import type { TipoDeVistoria, Veiculo, Vistoria } from '../tipos'

export async function lerVeiculoGuardado(t: Transacao, ambiente: string, id: string): Promise<Veiculo | null> {
  const dados = id ? await t.ler(`orgs/${ambiente}/veiculos/${id}`) : null
  return dados && lerVeiculo(dados, id)
}

export async function consertosDoCarro(t: Transacao, ambiente: string, veiculoId: string): Promise<Conserto[]> {
  const concluidas = await t.buscar(`orgs/${ambiente}/frota_manutencoes`, {
    filtros: [
      ['veiculoId', '==', veiculoId],
      ['status', '==', 'concluida'],
    ],
  })
  return consertosFeitos(concluidas.map(dados => normalizarManutencao(dados, dados.id)))
}

async function buscarVistorias(t: Transacao, ambiente: string, busca: Busca): Promise<Vistoria[]> {
  return (await t.buscar(`orgs/${ambiente}/vistorias`, busca)).map(dados => lerVistoria(dados, dados.id))
}

const semRepetir = (vistorias: readonly Vistoria[], menosEsta: string): Vistoria[] =>
  [...mapaPorId(vistorias).values()].filter(({ id }) => id !== menosEsta)

/** As vistorias mais novas do carro, da mais nova para a mais velha. */
export const ultimasVistorias = (
  t: Transacao,
  ambiente: string,
  veiculoId: string,
  filtros: readonly Filtro[] = [],
): Promise<Vistoria[]> =>
  buscarVistorias(t, ambiente, {
    filtros: [['veiculoId', '==', veiculoId], ...filtros],
    ordem: [['em', 'desc']],
    limite: 20,
  })

/** As últimas até à hora desta, da mais nova para a mais velha. */
export const vistoriasAntesDe = async (
  t: Transacao,
  ambiente: string,
  { id, em, veiculoId }: Vistoria,
): Promise<Vistoria[]> => semRepetir(await ultimasVistorias(t, ambiente, veiculoId, [['em', '<=', em]]), id)

/** As primeiras desde a hora desta, sem saltar nenhuma. */
export async function vistoriasDepoisDe(t: Transacao, ambiente: string, vistoria: Vistoria): Promise<Vistoria[]> {
  const desde = await buscarVistorias(t, ambiente, {
    filtros: [
      ['veiculoId', '==', vistoria.veiculoId],
      ['em', '>=', vistoria.em],
    ],
    ordem: [['em', 'asc']],
    limite: 20,
  })
  return desde.filter(outra => naOrdemDoTempo(outra, vistoria) > 0)
}

/** O que se lê da história do carro para o deixar como estava antes desta vistoria: as últimas dele, e as de antes dela. */
export async function outrasDoCarro(t: Transacao, ambiente: string, vistoria: Vistoria) {
  const { id, veiculoId } = vistoria
  const [ultimas, deAntes, mensais] = await Promise.all([
    ultimasVistorias(t, ambiente, veiculoId),
    vistoriasAntesDe(t, ambiente, vistoria),
    ultimasVistorias(t, ambiente, veiculoId, [['tipo', '==', 'Mensal']]),
  ])
  return {
    outras: semRepetir([...ultimas, ...deAntes, ...mensais], id),
    /** Sem as mensais antigas: entre elas faltam as que já disseram outra coisa das mesmas partes. */
    seguidas: semRepetir([...ultimas, ...deAntes], id),
  }
}

const VIZINHAS = 2

/**
 * As duas trocas de mãos de antes e as duas de depois. Uma vistoria só muda o par da que vem logo antes e o da que vem
 * logo depois: a história inteira do carro não é lida.
 */
export async function trocasVizinhas(
  t: Transacao,
  ambiente: string,
  vistoria: Vistoria,
): Promise<{ antes: Vistoria[]; depois: Vistoria[] }> {
  const { id, em, veiculoId } = vistoria
  const buscar = (tipo: TipoDeVistoria, sentido: 'asc' | 'desc') =>
    buscarVistorias(t, ambiente, {
      filtros: [
        ['veiculoId', '==', veiculoId],
        ['tipo', '==', tipo],
        ['em', sentido === 'asc' ? '>=' : '<=', em],
      ],
      ordem: [['em', sentido]],
      limite: VIZINHAS + 1,
    })
  const achadas = await Promise.all([
    buscar('Retirada', 'desc'),
    buscar('Devolução', 'desc'),
    buscar('Retirada', 'asc'),
    buscar('Devolução', 'asc'),
  ])
  const outras = semRepetir(achadas.flat(), id).sort(naOrdemDoTempo)
  return {
    antes: outras.filter(outra => naOrdemDoTempo(outra, vistoria) < 0).slice(-VIZINHAS),
    depois: outras.filter(outra => naOrdemDoTempo(outra, vistoria) > 0).slice(0, VIZINHAS),
  }
}
