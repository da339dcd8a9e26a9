import { equipeNasVagas } from '../noite/contasDaNoite'
import type { Escalado, Evento } from '../tipos'
import type { TrocaNaPorta } from '../tiposDaNoite'
import { cabeNaVaga } from './lugarNaEquipe'

const jaEntrou = (escalados: readonly Escalado[], { prestadorId, em }: TrocaNaPorta): boolean =>
  escalados.some(e => e.prestadorId === prestadorId && e.autorizacao?.em === em)

/**
 * A equipe depois de uma troca na porta; a mesma, se ela já está nela. O tablet também a usa: sem rede, o servidor ainda não
 * pôs a pessoa na equipe.
 */
export function comATroca(
  escalados: readonly Escalado[],
  troca: TrocaNaPorta,
  diariaCentavos?: number,
): readonly Escalado[] {
  if (jaEntrou(escalados, troca)) return escalados
  const { prestadorId, prestadorNome, funcao, substituidoId, substituidoNome, autorizacao, em } = troca
  const novo: Escalado = {
    prestadorId,
    nome: prestadorNome,
    funcao,
    ...(diariaCentavos !== undefined && { diariaCentavos }),
    confirmacao: 'confirmado',
    convidadoEm: em,
    respondidoEm: em,
    ...(substituidoId
      ? { substituiuPrestadorId: substituidoId, substituiuNome: substituidoNome ?? '' }
      : { entrouPorVagaAberta: true }),
    autorizacao: { ...autorizacao, em },
  }
  return [
    // Quem tinha recusado, ou sido trocado, e veio: fica um registro só, o de agora.
    ...escalados
      .filter(e => e.prestadorId !== prestadorId)
      .map(e => (e.prestadorId === substituidoId ? { ...e, substituidoPorNome: prestadorNome, autorizacao } : e)),
    novo,
  ]
}

/** Se o servidor já a levou à equipe, ou viu que ela não cabe. */
export const trocaDecidida = ({ campoHistorico }: Pick<Evento, 'campoHistorico'>, troca: TrocaNaPorta): boolean =>
  !!troca.semLugar || !!campoHistorico?.some(h => h.em === troca.em && h.prestadorId === troca.prestadorId)

/** Se quem entrou ainda tem na equipe o lugar de quem faltou, ou uma vaga que ninguém ocupou. */
export function temLugarParaATroca(
  { vagas, escalados }: Pick<Evento, 'vagas' | 'escalados'>,
  { prestadorId, substituidoId, funcao }: TrocaNaPorta,
): boolean {
  const outros = escalados.filter(e => e.prestadorId !== prestadorId)
  // Quem já entrou por outra troca não larga o lugar que ela lhe deu.
  if (equipeNasVagas({ escalados }).some(e => e.prestadorId === prestadorId && e.autorizacao)) return false
  const faltou = outros.find(e => e.prestadorId === substituidoId)
  if (faltou?.substituidoPorNome) return false
  return (faltou?.funcao === funcao && faltou.confirmacao !== 'recusado') || cabeNaVaga(vagas, outros, funcao).pode
}

/** A equipe com as trocas que o servidor ainda não pôs nela. A que ele já pôs, e a central desfez, não volta. */
export const comAsTrocasPorVir = (
  evento: Pick<Evento, 'escalados' | 'campoHistorico'>,
  trocas: readonly TrocaNaPorta[],
): readonly Escalado[] =>
  trocas
    .filter(troca => !trocaDecidida(evento, troca))
    .reduce<readonly Escalado[]>((equipe, troca) => comATroca(equipe, troca), evento.escalados)
