import type { Tom } from '@/data/ui/avisos/Selo'
import type { SituacaoNoPonto } from '../baseamento/pontoBase'

/** Onde está quem faz um ponto base, dito a quem o acompanha. */
export function dizerSituacaoDaBase({ situacao, pontoAtual, minutosFora, minutosSemSinal }: SituacaoNoPonto): {
  tom: Tom
  texto: string
} {
  if (situacao === 'no-ponto') return { tom: 'ok', texto: `No ponto: ${pontoAtual?.nome ?? ''}` }
  if (situacao === 'a-caminho') return { tom: 'atencao', texto: `Saiu do ponto há ${minutosFora} min` }
  if (situacao === 'fora') return { tom: 'grave', texto: `Fora do ponto há ${minutosFora} min` }
  if (situacao === 'livre') return { tom: 'neutro', texto: 'Fora das janelas de horário' }
  return {
    tom: 'grave',
    texto: minutosSemSinal === null ? 'Sem nenhuma posição ainda' : `Sem notícia do celular há ${minutosSemSinal} min`,
  }
}
