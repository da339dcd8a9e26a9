import { limitar, onde, ordenarPor } from '@nuvem/cliente/banco'
import { useMemo } from 'react'
import { agruparPor } from '@/data/empresa/agruparPor'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { useCollection, useDoc } from '@/data/leituras/ganchos'
import { useTemServidor } from '@/data/offline/useTemServidor'
import { usePostosVisiveis } from '@/escalas/usePostosVisiveis'
import { useAuth } from '@/sessao/contexto'
import { lerCnhDoCondutor } from '../regras/cnh'
import { comAsVistorias } from '../regras/entradaDaVistoria'
import { estadoDepoisDe, lerEstadoConhecido } from '../regras/estadoConhecido'
import { naOrdemDoTempo } from '../regras/frota'
import { lerConfigDaFrota, lerVeiculo } from '../regras/veiculo'
import { lerVistoria } from '../regras/vistoria'
import type { EstadoConhecidoDoVeiculo, Vistoria } from '../tipos'
import type { CarroDaVistoria } from './preencher'

/** As que podem estar à espera de sinal cabem nestas com folga. */
const ULTIMAS = 40

/** O que o servidor já contava, mais as vistorias que ele ainda não viu. */
function anteriorDoCarro(estado: EstadoConhecidoDoVeiculo | null, minhas: readonly Vistoria[]) {
  const depois = minhas
    .filter(({ em, status }) => em > (estado?.anterior.em ?? '') && status !== 'Reprovada')
    .toSorted(naOrdemDoTempo)
  return depois.reduce<Omit<EstadoConhecidoDoVeiculo, 'id'> | null>(
    (sabido, vistoria) => estadoDepoisDe(vistoria, sabido),
    estado,
  )?.anterior
}

/**
 * Tudo o que uma vistoria pergunta, aberto de uma vez: numa garagem sem sinal, só responde o que este telefone já abriu.
 */
export function useCarrosDoTelefone() {
  const { user } = useAuth()
  const uid = user?.uid ?? ''
  const temServidor = useTemServidor()
  const veiculos = useCollection('veiculos')
  const estados = useCollection('frota_estados')
  const minhas = useCollection(
    'vistorias',
    onde('participantes', 'array-contains', uid),
    ordenarPor('em', 'desc'),
    limitar(ULTIMAS),
  )
  const config = useDoc('config', 'frota')
  const licenca = useDoc('frota_condutores', uid)
  const postos = usePostosVisiveis()

  const carros = useMemo<CarroDaVistoria[]>(() => {
    const estadoDe = mapaPorId(estados.data)
    const porCarro = agruparPor(
      minhas.data.map(dados => lerVistoria(dados, dados.id)),
      ({ veiculoId }) => veiculoId,
    )
    return veiculos.data
      .map(dados => {
        const { id } = dados
        const doCarro = porCarro.get(id) ?? []
        return {
          veiculo: comAsVistorias(lerVeiculo(dados, id), doCarro),
          anterior: anteriorDoCarro(lerEstadoConhecido(estadoDe.get(id), id), doCarro) ?? null,
        }
      })
      .sort((a, b) => a.veiculo.placa.localeCompare(b.veiculo.placa))
  }, [veiculos.data, estados.data, minhas.data])

  return {
    carros,
    registradas: useMemo(() => new Set(minhas.data.map(({ id }) => id)), [minhas.data]),
    postos: postos.data,
    config: useMemo(() => lerConfigDaFrota(config.data), [config.data]),
    /** Indefinida quando não se sabe: não a ter lido não quer dizer que não esteja cadastrada. */
    cnh: licenca.semCopia || licenca.erro ? undefined : licenca.data && lerCnhDoCondutor(licenca.data, uid),
    abrindo: veiculos.carregando || estados.carregando || minhas.carregando || config.carregando || licenca.carregando,
    // Sem as avarias que o carro já tinha, elas pareceriam novas a quem o recebe.
    erro: veiculos.erro ?? estados.erro ?? minhas.erro ?? config.erro,
    /** Sem sinal, e este telefone nunca abriu os carros: não é que a empresa não os tenha. */
    semCopia: !temServidor && !veiculos.data.length,
  }
}
