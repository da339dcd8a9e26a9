import { paraMs } from '@/data/calendario/fuso'
import type { ConversaWhatsApp, RoboNaConversa } from '../../tipos'
import { MINUTOS_DO_MENU } from './atendimento'
import type { AcaoDoRobo, EstadoDoRobo } from './decidirAtendimento'
import { contemPalavra, ehPedidoDeSaida, normalizarFala, PALAVRAS_DE_MENU } from './fala'

type Conversa = Pick<ConversaWhatsApp, 'status' | 'atribuidoA' | 'robo'>

/** Um fim de semana inteiro: quem pergunta na sexta é respondido na segunda. */
const HORAS_DE_QUEM_ATENDE = 72

/** A quem espera por gente, "voltar" e "início" no meio de uma frase não pedem o menu. */
const pedeOMenu = (texto: string): boolean =>
  contemPalavra(texto, ['menu']) || PALAVRAS_DE_MENU.some(palavra => normalizarFala(palavra) === normalizarFala(texto))

/** O que o contato escreve a quem o atende, ou a quem o robô chamou, é para essa pessoa, até ele pedir outro menu. */
function esperaAlguem({ status, robo }: Conversa, texto: string, agoraMs: number): boolean {
  if (status === 'resolvida' || ehPedidoDeSaida(texto) || pedeOMenu(texto)) return false
  const menuAbertoMs = paraMs(robo?.menuAbertoEm) ?? 0
  const espera = (desde: string | undefined, minutos: number) => {
    const desdeMs = paraMs(desde)
    return desdeMs !== null && menuAbertoMs <= desdeMs && agoraMs - desdeMs < minutos * 60_000
  }
  return espera(robo?.chamouHumanoEm, MINUTOS_DO_MENU) || espera(robo?.equipeAtendeuEm, HORAS_DE_QUEM_ATENDE * 60)
}

/** O que o robô sabe da conversa quando chega esta mensagem. */
export function estadoDoRobo(conversa: Conversa | null, texto: string, agoraMs: number): EstadoDoRobo {
  if (!conversa) return { existe: false }
  const { robo, atribuidoA, status } = conversa
  return {
    existe: true,
    temDono: !!atribuidoA?.uid || esperaAlguem(conversa, texto, agoraMs),
    naoPerturbe: robo?.naoPerturbe,
    automaticasSeguidas: status === 'resolvida' ? 0 : robo?.automaticasSeguidas,
    menuAbertoEm: robo?.menuAbertoEm,
  }
}

export const fez = (acoes: readonly AcaoDoRobo[], tipo: AcaoDoRobo['tipo']): boolean =>
  acoes.some(acao => acao.tipo === tipo)

/** Ninguém da equipe está mais com a conversa: ela volta inteira ao robô. */
export const semQuemAtendia = ({ equipeAtendeuEm: _, ...robo }: RoboNaConversa = {}): RoboNaConversa => robo

/** O que ele passa a lembrar depois de agir. */
export const roboDepois = (
  robo: RoboNaConversa | undefined,
  acoes: readonly AcaoDoRobo[],
  agora: string,
): RoboNaConversa => ({
  ...(acoes.some(({ tipo }) => tipo !== 'silenciar') ? semQuemAtendia(robo) : robo),
  ...(acoes.some(acao => 'texto' in acao) && { automaticasSeguidas: (robo?.automaticasSeguidas ?? 0) + 1 }),
  ...(fez(acoes, 'menu') && { menuAbertoEm: agora }),
  ...(fez(acoes, 'marcar-saida') && { naoPerturbe: true }),
  ...(fez(acoes, 'desmarcar-saida') && { naoPerturbe: false }),
  ...(fez(acoes, 'chamar-humano') && { chamouHumanoEm: agora }),
})
