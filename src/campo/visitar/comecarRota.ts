import { agoraEmISO, hoje } from '@/data/calendario/fuso'
import { enviarFotosPendentes, guardarFotosNaFila } from '@/data/fotos/filaDeFotos'
import { idNoAparelho } from '@/data/gravacao/idNoAparelho'
import { gravarComPendencia } from '@/data/offline/gravarComPendencia'
import type { Veiculo } from '@/frota/tipos'
import type { PainelDaRota } from '@/frota/usos/kmDasRotas'
import type { LeituraDoPainel } from './CampoDoPainel'
import { caminhoDaFotoDaVisita, comecarExecucao, mudarExecucao } from './gravarRota'
import { type ExecucaoVisita, type ModoDeslocamento, montarVisitasDaRota, type RotaDeVisita } from './visitaEstado'
import { vinculoDoVeiculo } from './visitaFrota'

const ESPERA_DA_GRAVACAO_MS = 2_500

/** Como o supervisor vai, e o que o painel marcava ao sair. */
export interface EscolhaDoCaminho {
  modoDeslocamento: ModoDeslocamento
  carro: Veiculo | null
  /** A retirada feita agora mesmo, que o carro pode ainda não mostrar. */
  retiradaId: string | null
  veiculoProprio: boolean
  /** Digitado agora, ou o que a vistoria de retirada já disse. */
  painel: LeituraDoPainel | PainelDaRota | null
}

/** A foto vai para a fila antes de a rota a citar. */
export async function guardarPainel(
  orgId: string,
  execId: string,
  momento: 'inicio' | 'fim',
  leitura: LeituraDoPainel | PainelDaRota | null,
): Promise<PainelDaRota | null> {
  if (!leitura || 'fonte' in leitura) return leitura
  const { km, foto: dataUrl } = leitura
  if (km === null || !dataUrl) return null
  const foto = caminhoDaFotoDaVisita({ orgId, execId, postoId: null, passo: momento })
  await guardarFotosNaFila([{ caminho: foto, dataUrl }])
  return { km, foto, em: agoraEmISO(), fonte: 'foto', vistoriaId: null }
}

function doCaminho({ modoDeslocamento, carro, retiradaId, veiculoProprio }: EscolhaDoCaminho) {
  const vinculo = carro && vinculoDoVeiculo(carro, agoraEmISO())
  const veiculo = vinculo && { ...vinculo, retiradaId: vinculo.retiradaId ?? retiradaId }
  return { modoDeslocamento, veiculo, retiradaId: veiculo?.retiradaId ?? null, veiculoProprio }
}

/** Espera um pouco pelo servidor; sem sinal, a rota fica no aparelho. Lança quando ele recusa. */
async function esperarUmPouco(gravacao: Promise<void>, rotulo?: string): Promise<void> {
  const { rejeitado } = await gravarComPendencia(gravacao, ESPERA_DA_GRAVACAO_MS, rotulo)
  if (rejeitado) await gravacao
  void enviarFotosPendentes()
}

/** Devolve o id da rota que começou. */
export async function comecarRota(orgId: string, rota: RotaDeVisita, escolha: EscolhaDoCaminho): Promise<string> {
  const id = idNoAparelho('vis')
  const painelInicio = await guardarPainel(orgId, id, 'inicio', escolha.painel)
  const gravacao = comecarExecucao(id, {
    rotaId: rota.id,
    rotaNome: rota.nome || null,
    supervisorId: rota.supervisorId,
    supervisorNome: rota.supervisorNome,
    data: hoje(),
    iniciadaEm: agoraEmISO(),
    finalizadaEm: null,
    visitas: montarVisitasDaRota(rota),
    paradas: rota.paradas,
    permanenciaMinMin: rota.permanenciaMinMin,
    clientesIds: [...new Set(rota.paradas.flatMap(({ clienteId }) => clienteId ?? []))],
    trilha: [],
    ...doCaminho(escolha),
    painelInicio,
    painelFim: null,
    status: 'em_andamento',
  })
  await esperarUmPouco(gravacao)
  return id
}

export async function vincularCarro(orgId: string, execucao: ExecucaoVisita, escolha: EscolhaDoCaminho): Promise<void> {
  const painelInicio =
    (await guardarPainel(orgId, execucao.id, 'inicio', escolha.painel)) ?? execucao.painelInicio ?? null
  await esperarUmPouco(mudarExecucao(execucao.id, { ...doCaminho(escolha), painelInicio }), 'O carro da rota')
}
