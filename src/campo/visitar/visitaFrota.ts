import { resumoDoRastro } from '@/data/mapa/rastro'
import { normalizarTexto } from '@/data/texto/basico'
import { estadoDoVeiculo } from '@/frota/regras/frota'
import { comCasas } from '@/frota/regras/valores'
import type { Veiculo } from '@/frota/tipos'

import type { ExecucaoVisita, VinculoDoVeiculo } from './visitaEstado'
import { lerPainelDaRota } from './visitaPainel'

const porPlaca = (a: Veiculo, b: Veiculo): number => Number(a.placa > b.placa) - Number(a.placa < b.placa)

export function vinculoDoVeiculo(veiculo: Veiculo, agoraISO: string): VinculoDoVeiculo {
  const estado = estadoDoVeiculo(veiculo)
  const emUso = estado.estado === 'em-uso' ? estado : null
  const { id: veiculoId, placa, modelo } = veiculo
  return {
    veiculoId,
    placa,
    modelo,
    retiradaId: emUso?.retiradaId || null,
    kmSaida: Number.isFinite(emUso?.km) ? emUso!.km : null,
    ligadoEm: agoraISO,
  }
}

export const modoDoVeiculo = ({ tipo }: Pick<Veiculo, 'tipo'>): 'moto' | 'carro' =>
  normalizarTexto(tipo).includes('moto') ? 'moto' : 'carro'

export function carrosParaARota(veiculos: readonly Veiculo[], meuUid: string) {
  const comigo: Veiculo[] = []
  const disponiveis: Veiculo[] = []
  const ocupados: { v: Veiculo; com: string }[] = []
  for (const veiculo of veiculos.toSorted(porPlaca)) {
    const estado = estadoDoVeiculo(veiculo)
    if (estado.estado === 'disponivel') disponiveis.push(veiculo)
    if (estado.estado !== 'em-uso') continue
    if (estado.comUid === meuUid) comigo.push(veiculo)
    else ocupados.push({ v: veiculo, com: estado.comNome || 'outra pessoa' })
  }
  return { comigo, disponiveis, ocupados }
}

/**
 * O carro da rota continua com quem o retirou para ela. O que foi de reboque para a oficina já lá não está, e ninguém o devolveu.
 * Sem os carros lidos (nulo), não se sabe que tenha voltado.
 */
export function carroAindaNaRota(
  { veiculo }: Pick<ExecucaoVisita, 'veiculo'>,
  veiculos: readonly Veiculo[] | null,
): boolean {
  if (!veiculos) return !!veiculo?.veiculoId
  const carro = veiculo?.veiculoId && veiculos.find(({ id }) => id === veiculo.veiculoId)
  if (!carro || carro.manutencao.abertas) return false
  const estado = estadoDoVeiculo(carro)
  return estado.estado === 'em-uso' && (!veiculo?.retiradaId || estado.retiradaId === veiculo.retiradaId)
}

/** Quem foi de carro mostra o painel antes de fechar a rota. O carro já devolvido deixou o km na vistoria. */
export const faltaOPainelFinal = (
  execucao: Pick<ExecucaoVisita, 'veiculo' | 'veiculoProprio' | 'painelFim'>,
  veiculos: readonly Veiculo[] | null,
): boolean =>
  !lerPainelDaRota(execucao.painelFim) && (!!execucao.veiculoProprio || carroAindaNaRota(execucao, veiculos))

export const kmDaRota = ({ trilha }: Pick<ExecucaoVisita, 'trilha'>): number =>
  comCasas(resumoDoRastro(Array.isArray(trilha) ? trilha : []).distanciaM / 1000, 1)
