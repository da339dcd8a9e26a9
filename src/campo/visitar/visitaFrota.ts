import { paraMs } from '@/data/calendario/fuso'
import { somaDe } from '@/data/empresa/somaDe'
import { kmDaTrilha, limparTrilha } from '@/data/mapa/rastro'
import { normalizarTexto } from '@/data/texto/basico'
import { estadoDoVeiculo } from '@/frota/regras/frota'
import { comCasas, formatarKm } from '@/frota/regras/valores'
import type { Veiculo } from '@/frota/tipos'
import { type ExecucaoVisita, type PainelDaRota, type VinculoDoVeiculo, visitaCompleta } from './visitaEstado'
import { kmEntrePaineis, lerPainelDaRota } from './visitaPainel'

// O GPS do telefone e o painel nunca dão o mesmo número: só se avisa quando a diferença não se explica por isso.
const FOLGA_DAS_ROTAS = { vezes: 1.2, km: 5 }
const FORA_DAS_ROTAS = { km: 15, parte: 0.3 }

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

// Os km das rotas e os do carro

/** Uma rota feita durante um uso do carro. */
export interface LinhaDaRotaNoUso {
  execId: string
  rotaNome: string
  data: string
  supervisorNome: string
  iniciadaEm: string
  finalizadaEm: string | null
  postos: number
  postosCompletos: number
  kmGps: number
  painelInicio: PainelDaRota | null
  painelFim: PainelDaRota | null
  kmPainel: number | null
}

export const kmDaRota = ({ trilha }: Pick<ExecucaoVisita, 'trilha'>): number =>
  comCasas(kmDaTrilha(limparTrilha(Array.isArray(trilha) ? trilha : []).linha), 1)

/** Quem trocou de carro a meio da rota andou o resto com outro. */
const comEsteCarro = ({ trilha, veiculo }: ExecucaoVisita): Pick<ExecucaoVisita, 'trilha'> => {
  const desde = paraMs(veiculo?.ligadoEm)
  return { trilha: Array.isArray(trilha) ? trilha.filter(({ em }) => (paraMs(em) ?? 0) >= (desde ?? 0)) : [] }
}

export const rotasDoUso = (execucoes: readonly ExecucaoVisita[]): LinhaDaRotaNoUso[] =>
  execucoes
    .map(execucao => {
      const visitas = execucao.visitas ?? []
      const painelInicio = lerPainelDaRota(execucao.painelInicio)
      const painelFim = lerPainelDaRota(execucao.painelFim)
      return {
        execId: execucao.id,
        rotaNome: execucao.rotaNome || 'Rota de visitas',
        data: execucao.data,
        supervisorNome: execucao.supervisorNome,
        iniciadaEm: execucao.iniciadaEm,
        finalizadaEm: execucao.finalizadaEm || null,
        postos: visitas.length,
        postosCompletos: visitas.filter(visitaCompleta).length,
        kmGps: kmDaRota(comEsteCarro(execucao)),
        painelInicio,
        painelFim,
        kmPainel: kmEntrePaineis(painelInicio, painelFim),
      }
    })
    .sort((a, b) => Number(a.iniciadaEm > b.iniciadaEm) - Number(a.iniciadaEm < b.iniciadaEm))

export interface ConferenciaDeKm {
  kmPainel: number | null
  kmRotas: number
  kmForaDasRotas: number | null
  aviso: string
  tom: 'neutro' | 'atencao' | 'ok'
}

const avisoDasRotas = (kmRotas: number, kmPainel: number): string =>
  `As rotas somam ${formatarKm(kmRotas)} pelo GPS, mais que os ${formatarKm(kmPainel)} do painel — confira o km digitado na volta.`

/** Os km do painel, da retirada à devolução, diante dos que as rotas andaram pelo GPS. */
export function conferirKmDoUso(
  kmPainel: number | null,
  linhas: readonly Pick<LinhaDaRotaNoUso, 'kmGps'>[],
): ConferenciaDeKm {
  const kmRotas = comCasas(
    somaDe(linhas, ({ kmGps }) => (Number.isFinite(kmGps) ? kmGps : 0)),
    1,
  )
  const semConta = { kmPainel, kmRotas, kmForaDasRotas: null, aviso: '', tom: 'neutro' as const }
  if (kmPainel === null || !Number.isFinite(kmPainel)) {
    const aviso = 'O carro ainda não voltou (ou a volta não tem km): a conferência sai na devolução.'
    return { ...semConta, kmPainel: null, aviso: linhas.length ? aviso : '' }
  }
  if (!linhas.length) return semConta
  if (kmRotas > kmPainel * FOLGA_DAS_ROTAS.vezes + FOLGA_DAS_ROTAS.km)
    return { ...semConta, kmForaDasRotas: 0, tom: 'atencao', aviso: avisoDasRotas(kmRotas, kmPainel) }
  const fora = Math.max(0, comCasas(kmPainel - kmRotas, 1))
  return fora > FORA_DAS_ROTAS.km && fora > kmPainel * FORA_DAS_ROTAS.parte
    ? {
        ...semConta,
        kmForaDasRotas: fora,
        tom: 'atencao',
        aviso: `${formatarKm(fora)} do painel não estão em rota de visita (ida e volta à base, abastecimento ou uso fora da rota).`,
      }
    : { ...semConta, kmForaDasRotas: fora, tom: 'ok' }
}
