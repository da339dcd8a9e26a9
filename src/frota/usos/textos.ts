import { dataHoraBr } from '@/data/calendario/textos'
import { textoDoTanque } from '../regras/nivelDoTanque'
import { comMilhares } from '../regras/valores'
import type { EntregaDoVeiculo, Ponto, UsoDoVeiculo, Vistoria } from '../tipos'

/** O que se diz ao telefone: o fim do id. */
export const codigoCurto = (id: string): string =>
  id
    .replace(/[^a-z\d]/gi, '')
    .slice(-6)
    .toUpperCase()

export const kmEmTexto = (km: number | null): string => (km === null ? '' : `${comMilhares(km)} km`)

/** Com quem, ou onde, o carro foi pego ou deixado. */
export function textoDaEntrega(entrega: EntregaDoVeiculo | null): string {
  if (!entrega) return ''
  if (entrega.modo === 'pessoa') return entrega.nome
  return entrega.lugar ? `Base (${entrega.lugar})` : 'Base'
}

const coordenada = (valor: number): string => valor.toFixed(5).replace('.', ',')

export const textoDaPosicao = (posicao: Ponto | null): string | null =>
  posicao && `${coordenada(posicao.lat)}, ${coordenada(posicao.lng)}`

/** "3/4 → 1/2", ou "" quando voltou como saiu. */
export function mudancaDoTanque({ retirada, devolucao }: UsoDoVeiculo): string {
  const [saida, volta] = [retirada, devolucao].map(vistoria => textoDoTanque(vistoria?.combustivelPct ?? null))
  return saida && volta && saida !== volta ? `${saida} → ${volta}` : ''
}

/** A resposta de quem estava do outro lado, em partes: cada papel a arruma a seu modo. */
export function confirmacaoEmTexto(vistoria: Vistoria): { recusada: boolean; texto: string; detalhe: string } {
  const { status, tipo, aprovadorNome, aprovadaEm, confirmacaoPropria, motivoReprovacao } = vistoria
  if (status === 'Pendente') return { recusada: false, texto: 'Aguardando', detalhe: '' }
  if (status === 'Reprovada')
    return {
      recusada: true,
      texto: 'Recusada',
      detalhe: `${aprovadorNome ? ` por ${aprovadorNome}` : ''}${motivoReprovacao && `: ${motivoReprovacao}`}`,
    }
  return {
    recusada: false,
    texto: tipo === 'Devolução' ? 'Baixa dada' : 'Confirmada',
    detalhe: ` por ${aprovadorNome || '—'}${aprovadaEm ? ` em ${dataHoraBr(aprovadaEm)}` : ''}${confirmacaoPropria ? ' (própria)' : ''}`,
  }
}
