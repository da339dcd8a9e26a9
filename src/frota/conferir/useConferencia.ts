import { idDoDocumento, limitar, onde, ordenarPor } from '@nuvem/cliente/banco'
import { useMemo } from 'react'
import type { Periodo } from '@/data/calendario/dias'
import { limitesDoPeriodo } from '@/data/calendario/fuso'
import { useAgora } from '@/data/calendario/useAgora'
import { agruparPor } from '@/data/empresa/agruparPor'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { estadoDasLeituras } from '@/data/leituras/estado'
import { useCollection, useDocumentosPorId } from '@/data/leituras/ganchos'
import { semColecao } from '@/data/leituras/referencias'
import { periodoDosUltimosDias } from '@/data/ui/listas/periodo'
import type { Ator } from '@/sessao/permissoes/ator'
import { leColecaoInteira } from '@/sessao/permissoes/dados'
import { lerAbastecimento } from '../abastecer/abastecimento'
import { comAsVistorias } from '../regras/entradaDaVistoria'
import { estadoDoVeiculo } from '../regras/frota'
import { lerVistoria } from '../regras/vistoria'
import { useFrota } from '../useFrota'
import { resumosDosUsos } from '../usos/resumo'
import { useVistoriasDoPeriodo } from '../usos/useVistoriasDoPeriodo'
import { montarUsos } from '../usos/usos'

const MAXIMO_DE_PENDENTES = 300
const MAXIMO_DE_DIAS_NA_RUA = 60

/**
 * O que espera uma resposta, por mais velho que seja; quem só lê as suas já as tem no período. Com a saída vem a volta dela,
 * que alguém pode já ter confirmado: sem ela, o carro pareceria nunca ter voltado.
 */
function usePendentes(leTodas: boolean, dePeriodo: string) {
  const leitura = useCollection(
    leTodas ? 'vistorias' : semColecao,
    onde('status', '==', 'Pendente'),
    ordenarPor('em', 'desc'),
    limitar(MAXIMO_DE_PENDENTES),
  )
  const voltas = leitura.data.flatMap(({ tipo, em, devolucaoId }) =>
    tipo === 'Retirada' && devolucaoId && em < dePeriodo ? devolucaoId : [],
  )
  const devolucoes = useCollection(voltas.length ? 'vistorias' : semColecao, onde(idDoDocumento(), 'in', voltas))
  const pendentes = useMemo(
    () => [...devolucoes.data, ...leitura.data].map(dados => lerVistoria(dados, dados.id)),
    [devolucoes.data, leitura.data],
  )
  return { pendentes, ...estadoDasLeituras(leitura) }
}

/** As vistorias do período e as que ainda estão por resolver, os usos que formam e a frota como elas a deixam. */
export function useConferencia(periodo: Periodo, ator: Ator) {
  const { frota, carregando, erro } = useFrota()
  const agora = useAgora(60_000)
  const leTodas = leColecaoInteira('vistorias', ator)
  const doPeriodo = useVistoriasDoPeriodo(periodo)
  const { de, ate } = limitesDoPeriodo(periodo)
  const { pendentes, ...dosPendentes } = usePendentes(leTodas, de)

  const abertasDoResumo = frota.veiculos.flatMap(veiculo => {
    const estado = estadoDoVeiculo(veiculo)
    return estado.estado === 'em-uso' && (leTodas || estado.comUid === ator.uid) ? estado.retiradaId : []
  })
  const abertas = useDocumentosPorId('vistorias', abertasDoResumo)
  const vistorias = useMemo(() => {
    const antigas = Object.values(abertas).map(dados => lerVistoria(dados, dados.id))
    return [...mapaPorId([...antigas, ...pendentes, ...doPeriodo.vistorias]).values()]
  }, [abertas, pendentes, doPeriodo.vistorias])

  // O resumo do carro vem do servidor, e o telefone sem sinal ainda tem as suas por enviar.
  const veiculos = useMemo(() => {
    const porCarro = agruparPor(vistorias, ({ veiculoId }) => veiculoId)
    return frota.veiculos.map(veiculo => comAsVistorias(veiculo, porCarro.get(veiculo.id) ?? []))
  }, [frota.veiculos, vistorias])

  // Um carro pode estar na rua desde antes do período; por um que ninguém devolveu há meses, não se lê tudo.
  const maisAntiga = limitesDoPeriodo(periodoDosUltimosDias(MAXIMO_DE_DIAS_NA_RUA)).de
  const saidas = Object.values(abertas).flatMap(({ em }) => (em >= maisAntiga ? em : []))
  const desde = [de, ...saidas].sort()[0]!
  const abastecidos = useCollection('abastecimentos', onde('em', '>=', desde), onde('em', '<=', ate))
  const abastecimentos = useMemo(
    () =>
      abastecidos.carregando || abastecidos.erro || abastecidos.semAcesso
        ? null
        : abastecidos.data.map(dados => lerAbastecimento(dados, dados.id)),
    [abastecidos],
  )

  const resumos = useMemo(() => {
    const naRua = veiculos.flatMap(veiculo => {
      const estado = estadoDoVeiculo(veiculo)
      return estado.estado === 'em-uso' ? estado.retiradaId : []
    })
    return resumosDosUsos(montarUsos(vistorias, naRua), abastecimentos, agora, desde)
  }, [veiculos, vistorias, abastecimentos, agora, desde])

  return {
    frota: { ...frota, veiculos },
    vistorias,
    resumos,
    leTodas,
    carregando: carregando || doPeriodo.carregando || dosPendentes.carregando,
    erro: erro ?? doPeriodo.erro ?? dosPendentes.erro,
  }
}
