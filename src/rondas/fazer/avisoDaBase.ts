import type { SituacaoNoPonto } from '../baseamento/pontoBase'

export interface AvisoDaBase {
  gesto: 'saiu' | 'trocou' | 'chegou'
  texto: string
  falado: string
}

/** Em que ponto se fica para comparar com a leitura seguinte: quando não se sabe, naquele em que se estava. */
export const pontoEmQueFica = (
  antes: string | null | undefined,
  { situacao, pontoAtual }: Pick<SituacaoNoPonto, 'situacao' | 'pontoAtual'>,
): string | null => (situacao === 'sem-sinal' ? antes : pontoAtual?.id) ?? null

/** O que ouve quem mudou de ponto. `antes` é o ponto em que estava; indefinido, quando ainda não se sabia. */
export function avisoDaBase(
  antes: string | null | undefined,
  { situacao, pontoAtual, permitidos }: Pick<SituacaoNoPonto, 'situacao' | 'pontoAtual' | 'permitidos'>,
): AvisoDaBase | null {
  if (antes === undefined || antes === (pontoAtual?.id ?? null)) return null
  if (!pontoAtual) {
    // Não se saber onde está não é ter saído.
    if (situacao === 'livre' || situacao === 'sem-sinal') return null
    const onde = permitidos.length ? ` em ${permitidos.map(({ nome }) => nome).join(' ou ')}` : ''
    return {
      gesto: 'saiu',
      texto: `⚠️ Saiu do ponto — o tempo só volta a contar${onde}.`,
      falado: `Atenção. Saiu do ponto. O tempo só volta a contar${onde}.`,
    }
  }
  const { nome } = pontoAtual
  return antes
    ? {
        gesto: 'trocou',
        texto: `📍 Trocou de ponto: agora no ${nome} — a contagem do baseamento CONTINUA.`,
        falado: `Trocou de ponto. Agora no ${nome}. A contagem continua.`,
      }
    : {
        gesto: 'chegou',
        texto: `📍 Chegou no ${nome} — o tempo de baseamento está contando.`,
        falado: `Chegou no ${nome}. O tempo de baseamento está contando.`,
      }
}
